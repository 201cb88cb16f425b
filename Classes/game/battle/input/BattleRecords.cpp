/*
 * Keeps the running loot counts of a battle and the price of a skill's next use. Sums are made in
 * 64 bits and then pass through saturated, so that they do not wrap round in int32_t.
 */
#include "game/battle/input/BattleRecords.h"

#include "game/battle/input/BattleTypes.h"
#include "game/config/ConfSkill.h"
#include "game/model/Types.h"

namespace varn {

namespace {

BattleBaseInfo::Loot* collectable(BattleBaseInfo& base, int32_t type)
{
    switch (type) {
    case LootType::Gold: return &base.gold;
    case LootType::Oil: return &base.oil;
    case LootType::Steel: return &base.steel;
    case LootType::Crystal: return &base.crystal;
    }
    return nullptr;
}

} // namespace

void BattleBaseInfo::addResource(int32_t type, int64_t amount)
{
    // Ore is picked here and not in collectable, so that onResourceGet finds no counter for it.
    if (Loot* loot = type == LootType::Ore ? &ore : collectable(*this, type))
        loot->left = saturated(int64_t{loot->left} + saturated(amount));
}

void BattleBaseInfo::onResourceGet(int32_t type, int32_t amount, int32_t& collected, int32_t& left)
{
    Loot* loot = type == LootType::CrystalReward ? &crystal : collectable(*this, type);
    if (!loot) return;
    left = loot->left = saturated(int64_t{loot->left} - amount);
    collected = loot->collected = saturated(int64_t{loot->collected} + amount);
}

int32_t BattleSkillInfo::nextCostPoint()
{
    ++useCount;
    // With a costPoint of 3, a nextCost of 3 becomes 6, then 9.
    return nextCost = saturated(int64_t{nextCost} + conf->costPoint.getVal());
}

} // namespace varn
