#include "game/net/Request.h"

#include "engine/base/Log.h"
#include "game/core/base/ByteArray.h"
#include "game/net/MsgManager.h"
#include "game/net/MsgSchema.h"

#include <google/protobuf/message.h>

namespace varn {

void sendRequest(const google::protobuf::Message& request)
{
    if (MsgManager::Instance()->deeds().isRepeated(request))
        engine::log("%s is asked for again before it is answered: its button should rest", request.GetDescriptor()->name());
    const auto size = static_cast<int>(request.ByteSizeLong());
    ByteArray frame(static_cast<uint32_t>(size + MsgManager::kHeaderSize));
    frame.writeBigEndianInt(size + MsgManager::kHeaderSize);
    frame.writeBigEndianInt(idOfMessage(request));
    request.SerializePartialToArray(frame.getWritePtr(), size);
    MsgManager::Instance()->sendMsg(frame);
}

} // namespace varn
