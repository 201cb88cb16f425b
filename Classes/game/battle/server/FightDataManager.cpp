/*
 * Keeps the state of a running battle and answers from it how far the attack has come.
 * addFightUnit creates a record, marks its cells and sorts it into the lists;
 * generateAreaConnectedInfo then splits the map into regions, which needs the buildings to be in
 * place already. Removing a unit frees cells and joins regions but leaves the record in the army
 * and building lists, because the progress figures are worked out from the dead as well as the
 * living. Changes to the cells are passed on to the server's path finding, and the opening of the
 * beach is told through the server.
 */
#include "game/battle/server/FightDataManager.h"

#include "engine/base/Log.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/map/Grid.h"
#include "game/battle/server/FightServer.h"
#include "game/config/ConstantsModel.h"
#include "game/model/Types.h"

#include <algorithm>
#include <queue>

namespace varn {

namespace {

// Regions are numbered 4, 8, 16 and so on, so 1 and 2 are never given to one.
constexpr int32_t kFirstArea = 4;
constexpr int32_t kHalf = 50, kAll = 100, kAllStars = 3;

// Does no range check of its own: callers clip to the map or test the cell first.
size_t indexOf(int32_t x, int32_t y) { return static_cast<size_t>(battleMap().getIndexOfXY(x, y)); }

// The indexes of those of its cells that lie on the map.
template <class Visit>
void forEachCell(const FightUnitData& unit, Visit&& visit)
{
    // Only the far edges are clipped, as addFightUnit has already refused a unit whose own cell is
    // off the map. On a map 100 columns wide, a unit at 98 with width 4 visits columns 98 and 99.
    const int32_t right = std::min(unit.xgrid + unit.width, battleMap().getGridXCount());
    const int32_t top = std::min(unit.ygrid + unit.height, battleMap().getGridYCount());
    for (int32_t x = unit.xgrid; x < right; ++x)
        for (int32_t y = unit.ygrid; y < top; ++y) visit(indexOf(x, y));
}

bool isBossPart(const FightUnitData& unit) { return unit.type == UnitType::BossBody || unit.type == UnitType::BossWeapon; }

FightUnitData* refuse(const SFUAddData& request, const char* why)
{
    engine::log("battle: unit %s (%d) left out: %s", request.id, request.sn, why);
    return nullptr;
}

} // namespace

FightDataManager::FightDataManager(FightServer& server)
    : m_server(server),
      m_beachBuildingType(ConstantsModel::Instance()->getConstantInt("BATTLE_BEACH_BUILDING_TYPE", BuildingType::BeachGuard)),
      m_occupancy(battleMap().getGridCount()), m_areas(battleMap().getGridCount())
{
    // Only the blocked cells are known at this point. Regions stay unassigned until
    // generateAreaConnectedInfo runs.
    m_occupancy.initBlockArea(server.getBattleInfo().blockArea);
}

FightDataManager::~FightDataManager() = default;

void FightDataManager::addFightTroop(const std::string& troopId, const engine::Vec2& position, bool isAtker)
{
    m_troops.try_emplace(troopId, FightTroop{isAtker, position});
}

size_t FightDataManager::removeFromTroop(const std::string& troopId, const std::string& unitId)
{
    // A result of 0 means either that the last member has gone or that the troop is not known.
    const auto troop = m_troops.find(troopId);
    if (troop == m_troops.end()) return 0;
    std::erase(troop->second.members, unitId);
    return troop->second.members.size();
}

FightUnitData* FightDataManager::addFightUnit(const SFUAddData& request)
{
    // An empty id is refused for the same reason as a duplicate, since the records are found by
    // id.
    if (request.id.empty() || m_records.contains(request.id)) return refuse(request, "its id is taken");
    if (!battleMap().isGridValid(request.xgrid, request.ygrid)) return refuse(request, "it is not on the map");
    std::unique_ptr<FightUnitData> record = FightUnitData::create(request);
    if (!record) return refuse(request, "a row is missing");
    // A defender without hit points is left out with no line in the log, as that is an ordinary
    // case. Boss parts are kept even then, so that the body can still be found as the boss.
    if (record->canDefend && record->hp <= 0 && !isBossPart(*record)) return nullptr;

    // The map owns the record and the lists hold plain pointers to it. Records are not erased on
    // removal, so these pointers stay good for as long as the manager lives.
    FightUnitData& unit = *(m_records[request.id] = std::move(record));
    // Boss parts take up cells even if they are not marked as blocking.
    if (unit.canBlock || isBossPart(unit)) changePlaceData(unit, true);
    m_present.push_back(&unit);
    // The troop must have been added before its units; otherwise the unit joins the battle without
    // being counted as a member.
    if (const auto troop = m_troops.find(unit.troopId); troop != m_troops.end()) troop->second.members.push_back(unit.id);
    sort(unit);
    return &unit;
}

void FightDataManager::sort(FightUnitData& unit)
{
    // The order of the tests decides: what is left after the phantoms, boss weapons, attackers,
    // troops and planes is treated as a building or the boss. Units that return early without a
    // list are still in m_present and can be found by id.
    if (isPhantomType(unit.type) || unit.type == UnitType::BossWeapon) return;
    if (unit.isAtker) return m_atkArmies.push_back(&unit);
    if (isTroopType(unit.type)) return m_defArmies.push_back(&unit);
    if (unit.type == UnitType::CarrierPlane) return;
    if (unit.type == UnitType::BossBody) m_boss = &unit;
    else if (unit.buildingType == m_beachBuildingType) m_beachBuildings.push_back(&unit);
    // m_boss has to be set by now, as the boss counts for the destruction even when it is no
    // report target. A beach building can stand in both lists.
    if (unit.isReportTarget || m_boss == &unit) m_defBuildings.push_back(&unit);
}

void FightDataManager::removeFightUnit(const FightUnitData& unit)
{
    // A second removal of the same unit ends here, so its cells are not freed twice. The regions
    // are joined before changePlaceData runs, because that call refreshes the path finding. A lost
    // boss weapon clears its bit from a cell the boss may still cover, so a living boss is marked
    // again at the end.
    if (std::erase(m_present, &unit) == 0) return;
    if (unit.type == UnitType::Building) updateAreaWhenTowerRemove(unit);
    if (unit.canBlock) changePlaceData(unit, false);
    // A gun stands on the cells of its boss.
    if (unit.type == UnitType::BossWeapon && m_boss->hasHp()) changePlaceData(*m_boss, true);
}

FightUnitData* FightDataManager::getRecord(const std::string& id) const
{
    const auto found = m_records.find(id);
    return found == m_records.end() ? nullptr : found->second.get();
}

void FightDataManager::changePlaceData(const FightUnitData& unit, bool taken)
{
    // Only the bits of the unit's own kind are set or cleared, so other marks on the cell survive.
    // The bits are not counted: where two units of one kind share a cell, removing either clears
    // it for both.
    const auto change = [&](size_t index) {
        uint8_t& cell = m_occupancy.cells[index];
        cell = static_cast<uint8_t>(taken ? cell | unit.placeKind : cell & ~unit.placeKind);
    };
    // A boss weapon marks just the cell it is placed on, whatever its size, and none if its width
    // or height is 0.
    if (unit.type != UnitType::BossWeapon) forEachCell(unit, change);
    else if (unit.width > 0 && unit.height > 0) change(indexOf(unit.xgrid, unit.ygrid));
    m_server.updatePathFinding();
}

uint8_t FightDataManager::getPlaceData(int32_t x, int32_t y) const
{
    return battleMap().isGridValid(x, y) ? m_occupancy.cells[indexOf(x, y)] : uint8_t{CellBit::Blocked};
}

bool FightDataManager::isPixPosPassable(const engine::Vec2& position) const
{
    // Stricter than isOpen: any mark at all on the cell makes it impassable.
    const BALocation cell = cellOf(position);
    return getPlaceData(cell.x, cell.y) == CellBit::Free;
}

// Marks other than these two leave a cell open, so regions run through it. Cells outside the map
// come back as blocked and are therefore never open.
bool FightDataManager::isOpen(int32_t x, int32_t y) const { return !(getPlaceData(x, y) & (CellBit::Blocked | CellBit::Building)); }

int32_t FightDataManager::getAreaOfGrid(int32_t x, int32_t y) const
{
    return battleMap().isGridValid(x, y) ? m_areas.getAreaOfGrid(battleMap().getIndexOfXY(x, y)) : 0;
}

int32_t FightDataManager::getPassableAreaOfGrid(int32_t x, int32_t y) const
{
    // A built-on cell has no free ground of its own, so the regions of the up to eight open cells
    // around it are combined instead.
    return isOpen(x, y) ? getAreaOfGrid(x, y) : areasAround(x, y, 1, 1);
}

int32_t FightDataManager::areasAround(int32_t x, int32_t y, int32_t width, int32_t height) const
{
    // The masks are combined by or: a building between regions 4 and 16 gets 20. The result is 0
    // when no cell around is open.
    int32_t areas = 0;
    for (const BALocation& cell : getAreaAroundGrids(x, y, width, height))
        if (isOpen(cell.x, cell.y)) areas |= getAreaOfGrid(cell.x, cell.y);
    return areas;
}

// The two columns, the two rows, then the corners.
std::vector<BALocation> FightDataManager::getAreaAroundGrids(int32_t x, int32_t y, int32_t width, int32_t height)
{
    // A footprint of 2 by 3 has 6 cells beside it, 4 above and below and 4 at the corners, 14 in
    // all; those off the map are dropped.
    std::vector<BALocation> cells;
    const auto take = [&cells](int32_t column, int32_t row) {
        if (battleMap().isGridValid(column, row)) cells.push_back({column, row});
    };
    for (const int32_t column : {x - 1, x + width})
        for (int32_t row = y; row < y + height; ++row) take(column, row);
    for (const int32_t row : {y - 1, y + height})
        for (int32_t column = x; column < x + width; ++column) take(column, row);
    for (const int32_t row : {y - 1, y + height})
        for (const int32_t column : {x - 1, x + width}) take(column, row);
    return cells;
}

FightDataManager::Records FightDataManager::getAroundTowers(const FightUnitData& unit) const
{
    // Below 0 where two stretches overlap, 0 where they meet.
    const auto gap = [](int32_t a, int32_t aLength, int32_t b, int32_t bLength) {
        // The span of both stretches less their lengths. For 0 to 3, a stretch of 2 starting at 3
        // gives 5 - 0 - 3 - 2 = 0, one starting at 2 gives -1, and one starting at 5 gives 2.
        return std::max(a + aLength, b + bLength) - std::min(a, b) - aLength - bLength;
    };
    Records touching;
    for (FightUnitData* other : m_present) {
        if (other == &unit || other->type != UnitType::Building) continue;
        const int32_t gapX = gap(unit.xgrid, unit.width, other->xgrid, other->width),
                      gapY = gap(unit.ygrid, unit.height, other->ygrid, other->height);
        // Neither axis may have a gap, and the two may not both be 0, since that is the case where
        // only the corners touch.
        if (gapX <= 0 && gapY <= 0 && gapX + gapY != 0) touching.push_back(other);
    }
    return touching;
}

// When the bits run out, all further regions share the last.
int32_t FightDataManager::newArea()
{
    // The value doubles from 4 up to the sign bit, which makes it negative; from then on the test
    // fails and the same value is handed out again. That gives 30 distinct regions.
    const int32_t area = m_nextArea;
    if (area > 0) m_nextArea = area << 1;
    m_areas.mergedAreas.push_back(area);
    return area;
}

void FightDataManager::generateAreaConnectedInfo()
{
    // Open stretches are filled first, since the buildings then take their regions from the open
    // cells around them. Closed cells get a mark in place of a region.
    m_nextArea = kFirstArea;
    std::vector<bool> visited(m_areas.cellAreas.size());
    for (int32_t x = 0; x < battleMap().getGridXCount(); ++x)
        for (int32_t y = 0; y < battleMap().getGridYCount(); ++y) {
            if (visited[indexOf(x, y)]) continue;
            if (isOpen(x, y)) fillArea(x, y, visited);
            else m_areas.cellAreas[indexOf(x, y)] |= getPlaceData(x, y) & CellBit::Building ? CellBit::Building : CellBit::Blocked;
        }

    // A switch from the constants: with it on, the boss body gets regions in the same way as a
    // building.
    const bool withBoss = ConstantsModel::Instance()->getConstantBool("BUG_PATH_FINDING_BOSS", true);
    for (FightUnitData* unit : m_present) {
        if (unit->type != UnitType::Building && !(withBoss && unit->type == UnitType::BossBody)) continue;
        unit->areaId = areasAround(unit->xgrid, unit->ygrid, unit->width, unit->height);
        // A building shut in on all sides touches no open cell and would have no region at all, so
        // it gets one of its own, which can be joined to others as its neighbours fall.
        if (unit->areaId == 0) unit->areaId = newArea();
        forEachCell(*unit, [&](size_t index) { m_areas.cellAreas[index] |= unit->areaId; });
    }
}

void FightDataManager::fillArea(int32_t x, int32_t y, std::vector<bool>& visited)
{
    // A new region is used up at once, so the caller must pass an open cell that has not been
    // visited.
    const int32_t area = newArea();
    std::queue<BALocation> front;
    const auto reach = [&](int32_t column, int32_t row) {
        if (!isOpen(column, row) || visited[indexOf(column, row)]) return;
        // Marked when queued and not when taken out, so a cell enters the queue only once. The
        // openness test before it also keeps indexOf from being called for a cell off the map.
        visited[indexOf(column, row)] = true;
        m_areas.cellAreas[indexOf(column, row)] |= area;
        front.push({column, row});
    };
    // All eight directions count, so two stretches that touch only at a corner are one region. The
    // step of 0, 0 finds a visited cell and does nothing.
    for (reach(x, y); !front.empty(); front.pop())
        for (const int32_t dx : {-1, 0, 1})
            for (const int32_t dy : {-1, 0, 1}) reach(front.front().x + dx, front.front().y + dy);
}

void FightDataManager::updateAreaWhenTowerRemove(const FightUnitData& unit)
{
    // Assigned and not combined, so the mark of a closed cell goes and only the building's regions
    // remain.
    forEachCell(unit, [&](size_t index) { m_areas.cellAreas[index] = unit.areaId; });
    for (const BALocation& cell : getAreaAroundGrids(unit.xgrid, unit.ygrid, unit.width, unit.height))
        if (isOpen(cell.x, cell.y)) m_areas.connectAreas(getAreaOfGrid(cell.x, cell.y), unit.areaId);
    // Neighbours that still stand take over the regions, so that they join them in turn when they
    // fall: one with 8 next to a fallen one with 4 now has 12.
    for (FightUnitData* neighbour : getAroundTowers(unit)) neighbour->areaId |= unit.areaId;
}

void FightDataManager::checkLockBeach()
{
    // With no beach buildings the first call opens the beach. The lock is cleared before the
    // server is told, so a call that comes back here during the message does nothing.
    if (!m_beachLocked || std::ranges::any_of(m_beachBuildings, &FightUnitData::hasHp)) return;
    m_beachLocked = false;
    m_server.doUnlockBeach();
}

BattleRealTimeData FightDataManager::destruction() const
{
    BattleRealTimeData data;
    // Weighted by full hit points, and a building counts only once it has fallen. Of 300, 500 and
    // 200 the loss of the second gives 50 percent, while damage to the others adds nothing.
    int64_t total = 0, fallen = 0;
    for (const FightUnitData* building : m_defBuildings) {
        total += building->maxHp;
        if (building->hp > 0) continue;
        fallen += building->maxHp;
        if (BuildingSpecialType::isCommand(building->buildingClass)) ++data.stars;
    }
    // The division rounds down, so 999 of 1000 gives 99 and 100 is reached only when everything
    // has fallen. Without any hit points to count the result is 0.
    data.percent = total > 0 ? saturated(fallen * kAll / total) : 0;
    return data;
}

bool FightDataManager::isAttackOver() const
{
    // Either nobody is left and nobody can come, or a retreat was ordered and all attackers are
    // home or dead.
    return (isAtkersAllDead() && isAtkerTroopAllUsed() && !m_server.isHelpComing()) ||
           (m_server.isRetreating() && isAtkersAllRetreatedOrDead());
}

BattleRealTimeData FightDataManager::getRealTimeCliData() const
{
    BattleRealTimeData data = destruction();
    // One star from half on and one more for everything, on top of the command buildings. With one
    // of those down and 60 percent that makes 2.
    data.stars += (data.percent >= kHalf) + (data.percent == kAll);
    // At sea nobody waits for the ships to get home.
    const bool givenUp = m_server.getBattleInfo().isInSeaBattle() ? m_server.isRetreating() : isAttackOver();
    data.ended = data.percent == kAll || givenUp || m_server.isTimeUp();
    return data;
}

BattleRealTimeData FightDataManager::getRealTimeBossAttData() const
{
    // The percentage plays no part against a boss and keeps its default. A battle without a boss
    // counts as ended.
    return {.stars = kAllStars, .ended = isAttackOver() || m_server.isTimeUp() || !m_boss || !m_boss->hasHp()};
}

BattleRealTimeData FightDataManager::getRealTimeNPCAttData() const
{
    const BattleRealTimeData lost = destruction();
    // Both are needed: between two waves all attackers may be dead while more are still to be
    // sent.
    const bool beatenOff = isNPCDeployAll() && isAtkersAllDead();
    return {lost.percent, kAllStars, lost.percent >= kHalf || lost.stars > 0 || beatenOff || m_server.isTimeUp()};
}

// Also true while nobody has landed, so it says nothing about the end of a battle by itself;
// isAttackOver and getRealTimeNPCAttData combine it with what is still to come.
bool FightDataManager::isAtkersAllDead() const { return std::ranges::none_of(m_atkArmies, &FightUnitData::hasHp); }

bool FightDataManager::isAtkersAllRetreatedOrDead() const
{
    return std::ranges::all_of(m_atkArmies, [](const FightUnitData* unit) { return unit->retreated || !unit->hasHp(); });
}

bool FightDataManager::isAtkerTroopAllUsed() const
{
    const BattleInfo& info = m_server.getBattleInfo();
    // A troop that can land only on the locked beach does not keep the battle going, though it was
    // never used. A super weapon does until it has been fired.
    const auto canCome = [this](const BattleTroopInfo& troop) { return troop.available && !isShutOut(troop); };
    return std::ranges::none_of(info.atkTroops, canCome) && (!info.getAtkSuperWeapon().isExist() || info.getAtkSuperWeapon().isUsed());
}

// Compared for equality, so a troop that may also land elsewhere is not shut out.
bool FightDataManager::isShutOut(const BattleTroopInfo& troop) const { return m_beachLocked && troop.dropAreaMask == AreaBit::Beach; }

bool FightDataManager::isNPCDeployAll() const
{
    // True as well when there are no waves at all.
    return std::ranges::all_of(m_server.getBattleInfo().npcWaveTroops, &BattleNpcWaveTroopInfo::sent);
}

} // namespace varn
