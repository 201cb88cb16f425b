// The fixed events that the core raises in the scripts. One that nobody answers gives null, false or nothing.
#pragma once

#include "engine/base/Geometry.h"
#include "engine/script/ScriptValue.h"

#include <string>
#include <string_view>

namespace engine {
class Node;
}

namespace varn {

class LuaFuncList {
public:
    // "socketMsg": every received frame except custom ones, after its native handler. False when nobody listens, or when the
    // scripts answer false: they have no use for it.
    static bool sendSocketMsg2Lua(int msgId, std::string_view body);
    // "normalMsg": events of the bus above 970099. The text may be null.
    static void sendCustomMsg2Lua(int eventId, const char* text);
    static void onBack();
    // Whether a worn super weapon would be used up, which must be confirmed first.
    static bool superWeaponNeedCheck();
    // The module that the scripts made. Those that they build in place of a native one answer nothing.
    static engine::ScriptObject* sendShowModuleHOOK(int moduleType);
    // The unit that the scripts made for a building record, or for a kind of building at a place.
    static engine::ScriptObject* sendCreateBuildingUnitHOOK(engine::ScriptObject* city, engine::ScriptObject* building);
    static engine::ScriptObject* sendCreateBuildingUnitHOOK(engine::ScriptObject* city, int buildingId, const engine::Vec2& position);
    // What a guide step points at.
    static engine::ScriptObject* getGuideTarget(const std::string& guideId);
    static void demoPay(int sn, const std::string& extraInfo);
    static engine::Node* sendRichText(const std::string& text);
    // "{}" without an answer.
    static std::string getLoginExtraStr(const std::string& loginJson);
};

// Carries a building record to the scripts; nil there once the record is gone.
class LuaVarnBuildingData : public engine::Object {
public:
    ENGINE_CREATE(LuaVarnBuildingData)
    bool init(engine::ScriptObject* building)
    {
        m_building = building;
        return true;
    }
    engine::ScriptObject* getData() const { return m_building; }

private:
    engine::WeakPtr<engine::ScriptObject> m_building;
};

} // namespace varn
