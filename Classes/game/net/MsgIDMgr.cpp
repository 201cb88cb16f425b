#include "game/net/MsgIDMgr.h"

#include "game/core/app/Managers.h"
#include "game/core/script/LuaFuncList.h"
#include "game/net/MsgSchema.h"

#include <google/protobuf/message.h>

#include <utility>

namespace varn {

MANAGER(MsgIDMgr)

void MsgIDMgr::registerGCMessages()
{
    if (!std::exchange(m_registered, true)) collectObservers();
}

void MsgIDMgr::addGCCallback(int id, MsgHandler handler)
{
    if (const google::protobuf::Message* prototype = messageOfId(id)) m_handlers.try_emplace(id, Entry{prototype, handler});
}

bool MsgIDMgr::doMsg(int id, std::string_view body)
{
    const auto it = m_handlers.find(id);
    if (it == m_handlers.end()) return false;
    const Entry entry = it->second;
    entry.handler(readMessage(*entry.prototype, body).get());
    return true;
}

void MsgIDMgr::doMsg(int id, google::protobuf::Message& message)
{
    if (const auto it = m_handlers.find(id); it != m_handlers.end()) it->second.handler(&message);
}

bool MsgIDMgr::doByteMsgToLua(int id, std::string_view body) { return LuaFuncList::sendSocketMsg2Lua(id, body); }

} // namespace varn
