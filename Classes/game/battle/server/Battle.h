// For FightServer's own files: what it holds for one battle.
#pragma once

#include "game/battle/hero/HeroSkillManager.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/input/SkinManager.h"
#include "game/battle/server/FightDataManager.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/server/PlayerSkills.h"
#include "game/battle/server/UnitSpawner.h"
#include "game/battle/trigger/TriggerGroup.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/battle/units/FightUnitManager.h"

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

namespace varn {

// It ends from the last member to the first: the units before the records that they borrow.
struct FightServer::Battle {
    using EffectChanges = std::vector<std::pair<int32_t, int32_t>>; // effect sn and points

    Battle(FightServer& server, const BattleInfo& input, const msg::SCBattleInfo& message)
        : info(input), castArea(message), spawner(server, message), skills(server)
    {}

    BattleInfo info;
    BattleCastAreaInfo castArea;
    std::unique_ptr<FightDataManager> world;
    std::unique_ptr<BAPathFinding> pathFinder;
    SkinManager skins;
    HeroSkillManager heroSkills;
    TriggerManager triggers;
    TriggerGroup triggerGroup;
    std::unique_ptr<FightUnitManager> units;
    UnitSpawner spawner;
    PlayerSkills skills;

    float duration = 0; // battle time without the frames that were too long
    std::optional<BattleRealTimeData> reported;
    std::map<std::string, std::map<int32_t, EffectChanges>> triggerCommandChanges; // by unit and trigger
};

// A battle that is removed meanwhile lives until its last call has been unwound.
template <class Work>
void FightServer::run(Work&& work)
{
    const std::shared_ptr<Battle> battle = m_battle;
    if (!battle) return;
    ++m_callsFromOutside;
    try {
        work(*battle);
    } catch (const Removed&) {
    }
    --m_callsFromOutside;
}

} // namespace varn
