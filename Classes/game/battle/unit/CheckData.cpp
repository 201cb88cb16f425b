/*
 * Sums up a unit's hit point changes and counts equal shots under one hash, in totals that only
 * grow.
 */
#include "game/battle/unit/CheckData.h"

#include "game/model/Types.h"

#include <cstdlib>

namespace varn {

// Widened to 64 bits before abs, since the lowest int32_t has no positive counterpart.
static void addAmount(int32_t& total, int32_t amount) { total = saturated(total + std::abs(int64_t{amount})); }

void FightUnitHpCheckData::chgHpData(int32_t change, int32_t over)
{
    addAmount(change > 0 ? m_addHp : m_subHp, change);
    addAmount(m_overHp, over);
}

void FightUnitBulletCheckData::insertBulletCheckData(const BulletCheckData::Values& values)
{
    ++m_shots.try_emplace(getHash(values), BulletCheckData{values}).first->second.fireCount;
}

uint32_t FightUnitBulletCheckData::getHash(const BulletCheckData::Values& values)
{
    constexpr uint32_t kPrimes[] = {2, 3, 5, 7, 11, 13, 17, 19, 23, 29, 31, 37, 41, 43, 47, 53, 59, 61, 67, 71, 73, 79, 83, 89, 97};
    uint32_t hash = 0;
    // Each position has its own prime, so swapped values usually hash differently; the sum wraps.
    for (size_t i = 0; i < values.size(); ++i) hash += (static_cast<uint32_t>(values[i]) + 1) * kPrimes[i];
    return hash;
}

} // namespace varn
