#include "game/core/script/LuaFuncList.h"

#include "engine/node/Node.h"
#include "game/core/script/ScriptEventManager.h"

namespace varn {

void LuaFuncList::sendSocketMsg2Lua(int msgId, std::string_view body)
{
    engine::ScriptEngine* engine = engine::ScriptEngine::current();
    const int handler = ScriptEventManager::Instance()->getEventHandler("socketMsg");
    if (!engine || !handler) return;
    engine->stack()->pushInt(msgId);
    engine->stack()->pushText(body);
    engine->stack()->callFunction(handler, 2);
}

void LuaFuncList::sendCustomMsg2Lua(int eventId, const char* text)
{
    engine::ScriptDict payload{{"msgid", eventId}};
    if (text) payload["data"] = text;
    ScriptEventManager::Instance()->dispatchEvent("normalMsg", payload);
}

void LuaFuncList::onBack() { ScriptEventManager::Instance()->dispatchEvent("onBack"); }

engine::ScriptObject* LuaFuncList::sendShowModuleHOOK(int moduleType)
{
    return ScriptEventManager::Instance()->dispatchEventCallback("showModuleHOOK", {{"moduleId", moduleType}});
}

} // namespace varn
