/*
 * Turns a protobuf message into one frame, with length and id ahead of the body, and gives it to
 * MsgManager.
 */
#include "game/net/Request.h"

#include "game/core/base/ByteArray.h"
#include "game/net/MsgManager.h"
#include "game/net/MsgSchema.h"

#include <google/protobuf/message.h>

namespace varn {

void sendRequest(const google::protobuf::Message& request)
{
    const auto size = static_cast<int>(request.ByteSizeLong());
    ByteArray frame(static_cast<uint32_t>(size + MsgManager::kHeaderSize));
    // The length counts the header too: a body of 10 bytes gives 18.
    frame.writeBigEndianInt(size + MsgManager::kHeaderSize);
    frame.writeBigEndianInt(idOfMessage(request));
    request.SerializePartialToArray(frame.getWritePtr(), size);
    MsgManager::Instance()->sendMsg(frame);
}

} // namespace varn
