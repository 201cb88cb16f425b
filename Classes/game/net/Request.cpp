#include "game/net/Request.h"

#include "game/net/MsgManager.h"
#include "game/net/MsgSchema.h"

#include <google/protobuf/message.h>

namespace varn {

void sendRequest(const google::protobuf::Message& request)
{
    std::string frame = MsgManager::frameHeader(idOfMessage(request), request.ByteSizeLong());
    request.AppendPartialToString(&frame);
    MsgManager::Instance()->sendMsg(frame);
}

} // namespace varn
