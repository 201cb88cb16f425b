// The queue of those who wait for a path. A frame serves them in turn until its budget is spent; a search that has
// begun always runs to its end.
#include "game/battle/units/FightUnitManager.h"

#include "game/battle/input/BattleInfo.h"
#include "game/battle/map/BAPathFinding.h"
#include "game/battle/map/Grid.h"
#include "game/battle/server/FightServer.h"

namespace varn {

namespace {

// In cells that a search looks at. One that fails takes all of it.
constexpr int32_t kBudget = 200;

bool leadsToUnit(PathKind kind) { return kind == PathKind::AttackTarget || kind == PathKind::CureTarget || kind == PathKind::Unit; }

engine::Vec2 goalOf(const FightUnit& unit, const FightUnit* target)
{
    if (target) return unit.pathKind == PathKind::AttackTarget ? target->getGridPosAsTarget() : target->position();
    return unit.pathDestination;
}

BAAvoidArea areaToEnter(const FightUnit* target, const BALocation& goal)
{
    if (!target || !target->data->canBlock) return {goal.x, goal.y, 1, 1};
    return {target->data->xgrid, target->data->ygrid, target->data->width, target->data->height};
}

BALocation nearestWithin(const AreaRects& rects, const BALocation& goal)
{
    const auto away = [&goal](const BALocation& cell) { return centreOf(cell).distance(centreOf(goal)); };
    std::optional<BALocation> nearest;
    for (const AreaRect& rect : rects) {
        const BALocation cell{std::max(std::min(goal.x, rect.getX() + rect.getW() - 1), rect.getX()),
                              std::max(std::min(goal.y, rect.getY() + rect.getH() - 1), rect.getY())};
        if (!nearest || away(cell) < away(*nearest)) nearest = cell;
    }
    return nearest.value_or(goal);
}

// A ship heads straight for its target on land, as far as the water goes. When that has got it nowhere, it sails along
// the shore to where the target is nearest.
BALocation withinReach(const FightUnit& unit, const FightUnit& target, const BALocation& goal, const AreaRects& rects)
{
    if (unit.keepsMissing(&target) && !AreaRect::CheckInAreaRect(goal.x, goal.y, rects))
        return nearestWithin(rects, cellOf(target.position()));
    const BALocation start = cellOf(unit.position());
    BALocation shore;
    return AreaRect::CorrectingGridPosByAreaRect(start.x, start.y, goal.x, goal.y, rects, shore.x, shore.y) ? shore : goal;
}

// The first cell is where the unit stands.
void handOver(FightUnit& unit, const BAPathFinding::Path& cells)
{
    if (cells.size() < 2) return unit.endPathFinding();
    const int placement = unit.placeSpread ? BattleMapManager::kSharedPlace : 0;
    FightUnit::Path points{unit.position()};
    for (size_t i = 1; i < cells.size(); ++i)
        points.push_back(BattleMapManager::getGridPosForPlace(cells[i].x, cells[i].y, placement, unit.placeSlot));
    unit.endPathFinding(points);
}

} // namespace

void FightUnitManager::addToPathFinding(FightUnit& unit, bool wallsPassable)
{
    const auto waiting = std::ranges::find(m_pathQueue, UnitRef(&unit), &PathRequest::unit);
    if (waiting == m_pathQueue.end()) m_pathQueue.push_back({&unit, wallsPassable});
    else waiting->wallsPassable = wallsPassable;
}

void FightUnitManager::processPathFinding()
{
    for (int32_t spent = 0; spent < kBudget && !m_pathQueue.empty();) {
        const PathRequest request = m_pathQueue.front();
        m_pathQueue.pop_front();
        FightUnit* unit = request.unit.get();
        if (!unit || !unit->isWaitingForPath()) continue;
        // A unit that has frozen meanwhile loses its place, and must know: it would wait for good once it has thawed.
        if (unit->isPathFindingEnd()) unit->cleanPathFinding();
        else spent += servePath(*unit, request.wallsPassable);
    }
}

// Gives what it has cost.
int32_t FightUnitManager::servePath(FightUnit& unit, bool wallsPassable)
{
    const FightUnit* target = leadsToUnit(unit.pathKind) ? unit.pathTargetId.get() : nullptr;
    if (leadsToUnit(unit.pathKind) && !target) {
        unit.endPathFinding();
        return 0;
    }
    const BALocation start = cellOf(unit.position());
    BALocation goal = cellOf(goalOf(unit, target));
    const BAAvoidArea enterable = areaToEnter(target, goal);
    const AreaRects& rects = m_server.getBattleInfo().getAreaRectArray(unit.data->areaValue);
    if (unit.pathKind == PathKind::AttackTarget) goal = withinReach(unit, *target, goal, rects);

    BAPathFinding::Path cells;
    int32_t cost = 1;
    if (start != goal && !m_server.getBAPathFinding()->findOptimizedPath(start, goal, enterable, rects, cells, wallsPassable, cost))
        cost = kBudget;
    handOver(unit, cells);
    return cost;
}

} // namespace varn
