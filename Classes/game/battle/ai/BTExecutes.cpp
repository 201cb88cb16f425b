// The decisions that behaviour trees take while they are evaluated: targets, walls in the way, the retreat. What they
// decide is stored in the unit, and stays in force when the branch fails afterwards.
#include "game/battle/ai/BTLeaves.h"

#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/units/FightUnitManager.h"

namespace varn::ai::execute {

namespace {

using Search = FightUnit* (FightUnitManager::*)(const FightUnit&) const;

// The target of its order, else troops, else a building of the class that it prefers, else any.
const FightUnit* bestTarget(BTRun& run, Search nearestMovable)
{
    const FightUnit& unit = run.unit;
    if (unit.isInTargetMass()) {
        const FightUnit* ordered = unit.getMassTargetId().get();
        if (ordered && !ordered->buffData->isUnusableTarget()) return ordered;
    }
    if (const FightUnit* movable = (run.units.*nearestMovable)(unit)) return movable;
    if (unit.isAtker() && unit.data->targetBuildingClass != 0)
        if (const FightUnit* preferred = run.units.getPriorUnmovableTargetsInSight(unit)) return preferred;
    return run.units.getOneOfNearestUnmovableTargets(unit);
}

bool aimAt(FightUnit& unit, const FightUnit* target)
{
    unit.setAttackTarget(target);
    return target;
}

bool care(FightUnit& unit, const FightUnit* patient)
{
    unit.setCureTarget(patient);
    return patient;
}

bool shootFirstAt(FightUnit& unit, const FightUnit* wall)
{
    unit.setPreAttackTargetId(wall);
    return wall;
}

const FightUnit* wallInLineOfFire(BTRun& run)
{
    const FightUnit* target = run.unit.attackTarget();
    return target && !run.unit.acrossWall ? run.units.getWallBetween(run.unit, *target) : nullptr;
}

// A diagonal step does not squeeze past a wall on either side of it.
const FightUnit* wallOnNextStep(BTRun& run)
{
    int32_t nextX = 0, nextY = 0;
    if (!run.unit.getNextMoveGrid(nextX, nextY)) return nullptr;
    if (const FightUnit* wall = run.units.getWallOfGrid(nextX, nextY)) return wall;
    const int32_t x = run.unit.data->xgrid, y = run.unit.data->ygrid;
    if (x == nextX || y == nextY) return nullptr;
    if (const FightUnit* wall = run.units.getWallOfGrid(x, nextY)) return wall;
    return run.units.getWallOfGrid(nextX, y);
}

bool stands(const FightUnit* unit) { return unit && unit->data->hasHp(); }

// A wall is in the way only as long as the target behind it is the same and alive.
bool keepsPreAttackTarget(FightUnit& unit)
{
    if (stands(unit.preAttackTarget()) && unit.previousAttackTargetId == unit.attackTargetId && stands(unit.attackTarget())) return true;
    return shootFirstAt(unit, nullptr);
}

bool followsRetreat(FightUnit& unit)
{
    if (!unit.server.isRetreating()) return false;
    unit.setInRetreat(true);
    return true;
}

bool hasSeenEnemy(BTRun& run)
{
    if (!run.unit.hadTargetInSight) run.unit.hadTargetInSight = run.units.hasEnemyInSight(run.unit);
    return run.unit.hadTargetInSight;
}

#define EXECUTE(Class, work)                                          \
    struct Class final : BTExecuteNode {                              \
        explicit Class(const LeafOptions&) : BTExecuteNode(#Class) {} \
        bool evaluate(BTRun& run) const override                      \
        {                                                             \
            [[maybe_unused]] FightUnit& unit = run.unit;              \
            return retEvaluate(work, run);                            \
        }                                                             \
    };                                                                \
    BT_LEAF(Class)

// clang-format off
EXECUTE(BTExeChooseAttackTarget,               aimAt(unit, bestTarget(run, &FightUnitManager::getNearestMovableTargetsInSight)))
EXECUTE(BTExeChooseAttackTargetWithArea,       aimAt(unit, bestTarget(run, &FightUnitManager::getNearestMovableTargetsInSightAndArea)))
EXECUTE(BTExeChooseNearestAttackTargetInSight, aimAt(unit, run.units.getNearestTargetsInSight(unit)))
EXECUTE(BTExeChooseCureTarget,                 care(unit, run.units.getCureTarget(unit)))
EXECUTE(BTExeCheckWallOfStopAttack,            (shootFirstAt(unit, wallInLineOfFire(run)), true))
EXECUTE(BTExeCheckWallOfStopMove,              shootFirstAt(unit, wallOnNextStep(run)))
EXECUTE(BTExeCheckPreAttackTarget,             keepsPreAttackTarget(unit))
EXECUTE(BTExeCheckRetreatState,                followsRetreat(unit))
EXECUTE(BTExeCheckSecondWeapon,                (unit.processSecondWeapon(), false))
EXECUTE(BTExeHadTargetInSight,                 hasSeenEnemy(run))
// clang-format on

} // namespace

} // namespace varn::ai::execute
