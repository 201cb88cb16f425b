/*
 * Fills a battle's input through BattleInfoReader and answers look-ups in it by id, sn or index.
 * The pointers returned lead into the vectors of this very copy, so they hold only until those
 * change in size. What is used up is noted in the records, which stay in place.
 */
#include "game/battle/input/BattleInfo.h"

#include "game/battle/input/BattleInfoReader.h"
#include "game/battle/input/BattleUtils.h"

#include <algorithm>

namespace varn {

namespace {

template <class Troops>
auto* troopOf(Troops& troops, const std::string& id)
{
    const auto found = std::ranges::find(troops, id, &BattleTroopInfo::id);
    return found == troops.end() ? nullptr : &*found;
}

void useUp(std::vector<BattleTroopInfo>& troops, const std::string& id)
{
    // Does not stop at the first match: every troop with that id becomes unavailable.
    for (BattleTroopInfo& troop : troops)
        if (troop.id == id) troop.available = false;
}

} // namespace

BattleInfo::BattleInfo(const msg::SCBattleInfo& message) { BattleInfoReader(message, *this).read(); }

bool BattleInfo::isInSeaBattle() const { return BattleUtils::IsSeaFightType(battleType); }

BattleTroopInfo* BattleInfo::getAtkTroopInfo(const std::string& id) { return troopOf(atkTroops, id); }
const BattleTroopInfo* BattleInfo::getAtkTroopInfo(const std::string& id) const { return troopOf(atkTroops, id); }
void BattleInfo::onAtkTroopUse(const std::string& id) { useUp(atkTroops, id); }
void BattleInfo::onDefTroopUse(const std::string& id) { useUp(defTroops, id); }

int64_t BattleInfo::getTroopBuildingId(const std::string& id) const
{
    // Attackers are searched first, so they win if both sides have the id; an unknown id gives 0.
    const BattleTroopInfo* troop = troopOf(atkTroops, id);
    if (!troop) troop = troopOf(defTroops, id);
    return troop ? troop->buildingId : 0;
}

BattleNpcWaveTroopInfo* BattleInfo::getNpcWaveTroopInfo(int index)
{
    // An index out of range gives null, which lets a caller count up until the waves end.
    return index >= 0 && index < std::ssize(npcWaveTroops) ? &npcWaveTroops[static_cast<size_t>(index)] : nullptr;
}

BattleSkillInfo* BattleInfo::getAtkSkillInfo(int32_t sn)
{
    const auto found = std::ranges::find(skills, sn, &BattleSkillInfo::sn);
    return found == skills.end() ? nullptr : &*found;
}

} // namespace varn
