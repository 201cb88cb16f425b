/*
 * Fills and reads the tables that a battle keeps by cell index. Lists of indexes are ORed into the
 * cells, so one cell can carry several bits and marking never clears any. Regions are bit masks
 * too: a merged mask stands for each region whose bit it holds.
 */
#include "game/battle/map/GridTables.h"

#include "game/battle/input/BattleUtils.h"
#include "game/battle/map/BattleMapManager.h"

#include <battle.pb.h>

#include <algorithm>

namespace varn {

namespace {

template <class Indexes>
void mark(std::vector<uint8_t>& cells, const Indexes& indexes, uint8_t bit)
{
    for (const int32_t index : indexes)
        if (index >= 0 && index < std::ssize(cells)) cells[static_cast<size_t>(index)] |= bit;
}

} // namespace

int32_t AreaConnectedInfo::getAreaOfSubArea(int32_t area) const
{
    if (area & kSpecialBits) return area;
    for (const int32_t merged : mergedAreas)
        if (merged & area) return merged;
    return area;
}

// Swallows each mask that shares a bit with the growing one. With 12 and 48 in the list, joining 8
// and 16 starts at 24, grows to 28 and then 60, and 60 alone remains.
void AreaConnectedInfo::connectAreas(int32_t a, int32_t b)
{
    if (a == b) return;
    int32_t joined = a | b;
    std::erase_if(mergedAreas, [&joined](int32_t merged) {
        const bool touches = merged & joined;
        if (touches) joined |= merged;
        return touches;
    });
    mergedAreas.push_back(joined);
}

void PathFindingInfo::initBlockArea(const std::vector<int32_t>& indexes) { mark(cells, indexes, CellBit::Blocked); }

BattleCastAreaInfo::BattleCastAreaInfo() : cells(static_cast<size_t>(BattleMapManager::Instance()->getGridCount())) {}

BattleCastAreaInfo::BattleCastAreaInfo(const msg::SCBattleInfo& battle) : BattleCastAreaInfo()
{
    mark(cells, battle.airarea(), AreaBit::Air);
    mark(cells, battle.groundarea(), AreaBit::Ground);
    // One filled list is enough: the map's areas are worked out only when both are empty.
    if (!battle.airarea().empty() || !battle.groundarea().empty()) return;

    BattleUtils::CastAreas areas;
    BattleUtils::CalcCastAreaInfo(battle, areas);
    for (const auto& [bit, indexes] : areas) mark(cells, indexes, bit);
}

void BattleCastAreaInfo::reset() { std::ranges::fill(cells, 0); }

bool BattleCastAreaInfo::allows(int x, int y, uint8_t areaBits) const
{
    const BattleMapManager& map = *BattleMapManager::Instance();
    if (!map.isGridValid(x, y)) return false;
    const auto index = static_cast<size_t>(map.getIndexOfXY(x, y));
    // The table keeps the size it was made with, while the map manager may have been given another
    // map since.
    return index < cells.size() && (cells[index] & areaBits);
}

} // namespace varn
