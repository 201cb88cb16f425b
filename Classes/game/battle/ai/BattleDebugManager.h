// Lets a developer watch the behaviour trees of chosen units: "fdebug on" at the console, pick the units on the battle's
// debug board, and a watched unit's tree is logged in every frame in which it takes another path.
#pragma once

#include "game/battle/ai/BTNode.h"
#include "game/core/base/Singleton.h"

#include <map>
#include <set>

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

namespace varn {

namespace ai {
class BehaviorTree;
}

class BattleDebugManager : public Singleton<BattleDebugManager> {
public:
    using UnitList = std::vector<std::pair<int32_t, std::string>>; // configuration sn and unit id

    BattleDebugManager();
    ~BattleDebugManager() override;

    // Counts the battle's frames.
    void process(float dt);

    void setIsDebug(bool on) { m_isDebug = on; }
    bool isDebug() const { return m_isDebug; }

    // Both raise BattleUnitWatched.
    void insertId(const std::string& id);
    void deleteId(const std::string& id);
    void cleanIds() { m_debuggedIds.clear(); }
    void setIdList(std::set<std::string> ids) { m_debuggedIds = std::move(ids); }
    bool isDebugging(const std::string& id) const { return m_debuggedIds.contains(id); }

    // The soldiers and the defences, by ascending sn.
    void setAllUnits(const msg::SCBattleInfo& info);
    const UnitList& getAllUnits() const { return m_units; }

    // After the unit's tree has run.
    void printBehaviorInfo(FightUnit& unit)
    {
        if (m_isDebug) printIfChanged(unit);
    }

private:
    void initCommands();
    void printIfChanged(FightUnit& unit);
    bool checkPrint(const FightUnit& unit) const;
    bool checkChangeBT(const std::string& id, ai::BehaviorTree& tree);
    static std::vector<ai::EBEvaluateVal> walkBT(ai::BehaviorTree& tree);
    static void printBT(ai::BehaviorTree& tree, const ai::BTNode& node, int depth);
    static void clearNodeVal(ai::BehaviorTree& tree);

    int32_t m_frame = 0;
    bool m_isDebug = false;
    UnitList m_units;
    std::set<std::string> m_debuggedIds;
    std::map<std::string, std::vector<ai::EBEvaluateVal>> m_lastWalks;
};

} // namespace varn
