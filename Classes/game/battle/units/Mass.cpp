// Orders to the attacking troops: to gather, and to retreat. A unit keeps the order that it was handed; those stored
// here are for the units that come later.
#include "game/battle/units/Targets.h"

#include "game/battle/input/BattleInfo.h"
#include "game/battle/map/Grid.h"
#include "game/battle/server/FightDataManager.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/config/ConfTriggerEffect.h"

#include <limits>

namespace varn {

namespace {

void aim(BattleMassInfo& order, const FightUnit* target, const engine::Vec2& position)
{
    order.toUnit = target;
    order.target = target;
    order.position = position;
    order.init();
}

bool appliesTo(const BattleMassInfo& order, const FightUnit& unit)
{
    if (order.kind == BattleMassInfo::Kind::Taunt) return order.toUnit && order.target.get();
    return order.groupId == UnitGroup::All || order.groupId == unit.data->groupId;
}

} // namespace

void FightUnitManager::addMassInfo(BattleMassInfo order)
{
    const auto older = std::ranges::find_if(m_massOrders, [&](const BattleMassInfo& stored) {
        return stored.sourceId == order.sourceId && stored.groupId == order.groupId;
    });
    if (older != m_massOrders.end()) m_massOrders.erase(older);
    checkMassInfo(order);
    m_massOrders.push_back(order);
    startMassForAttackers(order);
}

// Nobody can gather at a building that cannot be aimed at: then beside it, or else where the nearest attacker stands.
void FightUnitManager::checkMassInfo(BattleMassInfo& order) const
{
    const FightUnit* building = order.target.get();
    if (!building || !building->isBuilding() || !building->buffData->isUnusableTarget()) return;
    const FightUnitData& record = *building->data;
    for (const BALocation& cell : FightDataManager::getAreaAroundGrids(record.xgrid, record.ygrid, record.width, record.height))
        if (world().getPassableAreaOfGrid(cell.x, cell.y) != 0) return aim(order, nullptr, centreOf(cell));

    const FightUnit* near = getNearestMovableTargetsInSight(*building);
    aim(order, nullptr, near ? centreOf({near->data->xgrid, near->data->ygrid}) : order.position);
}

void FightUnitManager::startMassForAttackers(const BattleMassInfo& order)
{
    if (order.toUnit && !order.target.get()) return;
    constexpr int32_t kTroops = TargetMask::Infantry | TargetMask::Vehicles | TargetMask::Air | TargetMask::Sea;
    const BALocation cell = cellOf(order.position);
    const int32_t area = world().getAreaOfGrid(cell.x, cell.y);
    for (FightUnit* unit : getTargets(false, kTroops, Standing::Nothing).all([](const FightUnit&) { return true; }))
        checkMassForAttackers(order, *unit, cell.x, cell.y, area);
}

bool FightUnitManager::checkMassForAttackers(const BattleMassInfo& order, FightUnit& unit, int32_t x, int32_t y, int32_t area)
{
    if (!appliesTo(order, unit)) return false;
    if (isAirType(unit.data->type)) {
        unit.startMass(order);
        return true;
    }
    const int32_t reach = world().getPassableAreaOfGrid(unit.data->xgrid, unit.data->ygrid);
    if (reach & AreaConnectedInfo::kSpecialBits) return false;
    const bool reachable = m_server.getBattleInfo().checkInAreaRect(x, y, unit.data->areaValue) && (area & reach);
    unit.startMass(reachable ? order : redirected(order, unit, reach));
    return true;
}

// To the building that the unit can reach and that lies best, the order's place counting five times as much as its own.
// Without one, as far as its own area goes.
BattleMassInfo FightUnitManager::redirected(const BattleMassInfo& order, const FightUnit& unit, int32_t reach) const
{
    constexpr float kAnywhere = std::numeric_limits<float>::infinity();
    const AreaRects& rects = m_server.getBattleInfo().getAreaRectArray(unit.data->areaValue);
    const Targets buildings = getTargets(true, TargetMask::Buildings, Standing::Buildings);
    const auto score = [&](const FightUnit& building) {
        return building.position().distance(unit.position()) + 5 * building.position().distance(order.position);
    };
    const FightUnit* inside = buildings.best(kAnywhere, score, [&](const FightUnit& building) {
        const FightUnitData& record = *building.data;
        return isTargetAllowed(building) && (record.areaId & reach) && AreaRect::CheckInAreaRect(record.xgrid, record.ygrid, rects);
    });

    BattleMassInfo other = order;
    if (inside) {
        aim(other, inside, inside->position());
        return other;
    }
    const FightUnit* best = buildings.best(kAnywhere, score, isTargetAllowed);
    const BALocation from = cellOf(unit.position());
    const BALocation to = best ? BALocation{best->data->xgrid, best->data->ygrid} : cellOf(order.position);
    BALocation edge;
    AreaRect::CorrectingGridPosByAreaRect(from.x, from.y, to.x, to.y, rects, edge.x, edge.y);
    aim(other, nullptr, centreOf(edge));
    return other;
}

void FightUnitManager::processMassInfo(float time)
{
    std::erase_if(m_massOrders, [time](const BattleMassInfo& order) { return order.duration < time - order.startTime; });
}

// The trees lead the units home; the effect is what the tables give them for the way.
void FightUnitManager::doRetreat()
{
    constexpr int32_t kRetreatEffect = 999999;
    const auto* effect = rowOf<ConfTriggerEffect>(kRetreatEffect);
    if (!effect) return;
    for (FightUnit* unit : Units(m_attackers.fighters)) unit->buffData->insertTriggerEffect(*effect, m_server.getTime());
}

} // namespace varn
