/*
 * Turns native questions and notices into script events and the scripts' answers back into native
 * types. Events that need an answer go through ask to dispatchEventCallback, and the result is
 * narrowed by a cast; plain notices go through dispatchEvent. Only sendSocketMsg2Lua works the
 * script stack itself, since it passes two bare values instead of one table and wants a boolean
 * back.
 */
#include "game/core/script/LuaFuncList.h"

#include "engine/node/Node.h"
#include "engine/script/Binder.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/core/script/ScriptManager.h"

namespace varn {

namespace {

engine::ScriptObject* ask(const char* event, const engine::ScriptDict& payload)
{
    return ScriptEventManager::Instance()->dispatchEventCallback(event, payload);
}

// Only a string object counts as a text.
const engine::StringObject* askForText(const char* event, const engine::ScriptDict& payload)
{
    return dynamic_cast<engine::StringObject*>(ask(event, payload));
}

} // namespace

bool LuaFuncList::sendSocketMsg2Lua(int msgId, std::string_view body)
{
    engine::ScriptEngine* engine = engine::ScriptEngine::current();
    const int handler = ScriptEventManager::Instance()->getEventHandler("socketMsg");
    // Checked before anything is pushed, so that an early return leaves no arguments behind on the
    // stack.
    if (!engine || !handler) return false;
    engine->stack()->pushInt(msgId);
    engine->stack()->pushText(body);
    bool heard = true;
    // Only an explicit false counts as "no use for it". A handler that returns nothing gives nil,
    // which is no boolean, and so the message counts as heard; the same holds for a number or a
    // text.
    engine->stack()->callFunction(handler, 2, 1, [&heard](lua_State* L, int) { heard = !lua_isboolean(L, -1) || lua_toboolean(L, -1); });
    return heard;
}

void LuaFuncList::sendCustomMsg2Lua(int eventId, const char* text)
{
    engine::ScriptDict payload{{"msgid", eventId}};
    // Without a text the key "data" is absent, so the scripts read nil there and not an empty
    // text.
    if (text) payload["data"] = text;
    ScriptEventManager::Instance()->dispatchEvent("normalMsg", payload);
}

void LuaFuncList::onBack() { ScriptEventManager::Instance()->dispatchEvent("onBack"); }

bool LuaFuncList::superWeaponNeedCheck()
{
    const engine::StringObject* answer = askForText("superWeaponNeedCheck", {});
    return answer && answer->boolValue();
}

engine::ScriptObject* LuaFuncList::sendShowModuleHOOK(int moduleType)
{
    const engine::ScriptDict payload{{"moduleId", moduleType}};
    // A null result is therefore ambiguous to the caller: either nobody answered, or the module is
    // one that the scripts show themselves. In the second case the event is still raised, but its
    // result is not asked for.
    if (!ScriptManager::Instance()->isReplaceModule(moduleType)) return ask("showModuleHOOK", payload);
    ScriptEventManager::Instance()->dispatchEvent("showModuleHOOK", payload);
    return nullptr;
}

engine::ScriptObject* LuaFuncList::sendCreateBuildingUnitHOOK(engine::ScriptObject* city, engine::ScriptObject* building)
{
    // Both overloads raise the same event. The scripts tell them apart by the keys:
    // "LuaBuildingData" here, "id" with "posX" and "posY" in the other.
    return ask("sendCreateBuildingUnitHOOK",
               {
                   {"city", {city, "varn.BaseCity"}},
                   {"LuaBuildingData", {LuaVarnBuildingData::create(building), "varn.LuaVarnBuildingData"}},
               });
}

engine::ScriptObject* LuaFuncList::sendCreateBuildingUnitHOOK(engine::ScriptObject* city, int buildingId, const engine::Vec2& position)
{
    return ask("sendCreateBuildingUnitHOOK",
               {{"city", {city, "varn.BaseCity"}}, {"id", buildingId}, {"posX", position.x}, {"posY", position.y}});
}

engine::ScriptObject* LuaFuncList::getGuideTarget(const std::string& guideId) { return ask("getGuideTarget", {{"guideid", guideId}}); }

void LuaFuncList::demoPay(int sn, const std::string& extraInfo)
{
    ScriptEventManager::Instance()->dispatchEvent("payCharge", {{"sn", sn}, {"extraInfo", extraInfo}});
}

engine::Node* LuaFuncList::sendRichText(const std::string& text)
{
    return dynamic_cast<engine::Node*>(ask("sendRichText", {{"text", text}}));
}

std::string LuaFuncList::getLoginExtraStr(const std::string& loginJson)
{
    const engine::StringObject* answer = askForText("LOGIN_EXTRA", {{"loginJson", loginJson}});
    // An answer of another type than a string object also gives "{}". An empty text is an answer
    // and is returned as it is.
    return answer ? answer->text() : "{}";
}

static const auto buildingDataBinding =
    engine::ScriptClass<LuaVarnBuildingData>("varnmanual", "varn.LuaVarnBuildingData").fn<&LuaVarnBuildingData::getData>("getData");

} // namespace varn
