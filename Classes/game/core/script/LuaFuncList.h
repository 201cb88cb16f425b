// The fixed events that the core raises in the scripts.
#pragma once

#include "engine/script/ScriptValue.h"

#include <string>
#include <string_view>

namespace engine { class Node; }

namespace varn {

class BaseCity;
class BuildingData;

class LuaFuncList {
public:
    static void sendSocketMsg2Lua(int msgId, std::string_view body);
    static void sendCustomMsg2Lua(int eventId, const char* text);
    static void onBack();
    static bool superWeaponNeedCheck();
    static engine::ScriptObject* sendShowModuleHOOK(int moduleType);
    static engine::ScriptObject* sendCreateBuildingUnitHOOK(engine::ScriptObject* city, BuildingData* building);
    static engine::ScriptObject* sendCreateBuildingUnitHOOK(engine::ScriptObject* city, int buildingId, float x, float y);
    static engine::ScriptObject* getGuideTarget(const std::string& guideId);
    static void demoPay(int sn, const std::string& extraInfo);
    static engine::Node* sendRichText(const std::string& text);
    static std::string getLoginExtraStr(const std::string& loginJson);
};

} // namespace varn
