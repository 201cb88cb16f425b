// Notices from many screens to the scripts, all through the one event "CPP_2_LUA".
#pragma once

#include "engine/script/ScriptValue.h"
#include "game/core/base/Singleton.h"

#include <map>
#include <string>

namespace varn {

enum Cpp2LuaType : int {
    ResourceOffer = 1,   // resources or diamonds are missing for a purchase
    BuildingButtons = 2, // the building panel lays out its buttons
    ItemsChanged = 20,
    TechPanelClosed = 30,
    RankTipCopied = 18000,
    WorldCityEscape = 19000,
    BattleTriggersStart = 20000,
};

class Cpp2LuaManager : public Singleton<Cpp2LuaManager> {
public:
    // Made on first use; it lives as long as the process.
    static Cpp2LuaManager* Instance();

    // The handler runs before this returns. Objects go with their script type: {node, "varn.FuncRef"}.
    void send2Lua(int type, const std::map<std::string, std::string>& parameters = {}, const engine::ScriptArray& objects = {});
};

} // namespace varn
