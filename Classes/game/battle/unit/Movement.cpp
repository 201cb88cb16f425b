// A unit's paths, targets and mass orders. It plans no route itself: it notes what it wants, and the registry
// answers in this frame or a later one.
#include "game/battle/unit/FightUnit.h"

#include "game/battle/hero/HeroSkillManager.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/map/Grid.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ServerConfig.h"

#include <algorithm>

namespace varn {

using engine::Vec2;
using Effect = TriggerEffectType;

// There is room for one request only, so a new one replaces whatever was asked for before.
void FightUnit::requestPath(PathKind kind, const FightUnit* target)
{
    needNewPath = false;
    pathKind = kind;
    pathTargetId = target;
}

void FightUnit::beginFindPathToAttackTarget()
{
    const FightUnit* target = attackTarget();
    if (!target) return;
    requestPath(PathKind::AttackTarget, target);
    // planeAttackPathFinding takes this as the end of its straight line.
    attackTargetPos = target->position();
}

void FightUnit::beginFindPathToCureTarget()
{
    const FightUnit* target = cureTarget();
    if (!target) return;
    requestPath(PathKind::CureTarget, target);
    cureTargetPos = target->position();
}

void FightUnit::beginFindPathToPatrolPoint()
{
    if (patrolPoints.empty()) return;
    requestPath(PathKind::Patrol, nullptr);
    // The index moves on before it is used, so -1 leads to the first point. With three points, 2
    // is followed by 0.
    if (++patrolIndex >= std::ssize(patrolPoints)) patrolIndex = 0;
    pathDestination = patrolPoints[static_cast<size_t>(patrolIndex)];
}

void FightUnit::beginFindPathToRetreat()
{
    requestPath(PathKind::Retreat, nullptr);
    pathDestination = {data->bornX, data->bornY};
}

void FightUnit::beginFindPathToMassPosition()
{
    requestPath(PathKind::Mass, nullptr);
    pathDestination = mass.position;
}

void FightUnit::beginFindPathToUnit()
{
    const FightUnit* target = unitTargetId.get();
    if (!target) return;
    requestPath(PathKind::Unit, target);
    pathDestination = target->position();
}

bool FightUnit::isPathFindingEnd() const
{
    // Frozen comes first: such a unit counts as finished even while it waits for a path or is
    // being pushed.
    if (buffData->getEffectState(Effect::FROZEN)) return true;
    return !isWaitingForPath() && !buffData->getEffectState(Effect::FORCE_PUSH);
}

void FightUnit::endPathFinding(const Path& path)
{
    // The path may end beside the place that was ordered, and its end then becomes the place. The
    // path must not be empty here. An order to a unit keeps its position.
    if (pathKind == PathKind::Mass && !mass.toUnit) mass.position = path.back();
    // NoRequest throws the path away, though the blocks below are still lifted. None passes, which
    // is how forcePath gets its path through.
    if (pathKind != PathKind::NoRequest) {
        cleanPathFinding();
        positionSynchro.addMove(path);
        move();
        server.doFightUnitMove(id(), path);
    }
    blockedByUnit = false;
    clearIgnoreUnits();
}

// The answer when no path was found. A defender gives up the patrol point and pauses before the
// next search; an attacker books a miss against the target.
void FightUnit::endPathFinding()
{
    cleanPathFinding();
    if (massActive) stopMass();
    if (!isMover()) return;
    if (!isAtker()) {
        if (data->isPatrolArmy) dropPatrolPoint();
        pathFindingCD = ConstantsModel::Instance()->geConstantFloat("MOVE_DEFER_PATH_FINDING_CD", 5);
    } else if (const FightUnit* target = pathTargetId.get()) {
        missTarget(*target);
    }
}

void FightUnit::missTarget(const FightUnit& target)
{
    blockedByUnit = true;
    blockPosition = target.position();
    pathTargetId = attackTargetId = {};
    if (ServerConfig::Instance()->getSwitchBool("ignore_fight_unit", true)) addIgnoreUnit(&target);
    // Another target than last time starts the count afresh, so only misses in a row add up.
    if (std::exchange(missedTarget, &target) != &target) misses = 0;
    // The test is for equality, so the target is given up at one exact miss: with a kPatience of
    // 3, at the sixth.
    if (++misses == 2 * kPatience && !hasGivenUp(&target)) givenUp.emplace_back(&target);
}

void FightUnit::dropPatrolPoint()
{
    if (patrolIndex < 0) return;
    // Stepping back makes up for the advance in beginFindPathToPatrolPoint. With points A, B, C
    // and index 1, B goes, the index becomes 0, and the next request leads to C.
    patrolPoints.erase(patrolPoints.begin() + patrolIndex--);
    data->isPatrolArmy = !patrolPoints.empty();
}

void FightUnit::forcePath(const Path& path)
{
    // stopMass may keep a target that is in range, so dropTargets still has to follow.
    stopMass();
    pathKind = PathKind::None;
    dropTargets();
    endPathFinding(path);
}

void FightUnit::planeAttackPathFinding()
{
    if (!isPathFindingEnd()) return;
    beginFindPathToAttackTarget();
    // Request and answer fall into the same call: a plane flies a straight line of two points and
    // does not wait for the registry.
    endPathFinding({position(), attackTargetPos});
}

bool FightUnit::getNextMoveGrid(int32_t& x, int32_t& y) const
{
    if (!positionSynchro.isMoving() || positionSynchro.waypoints().empty()) return false;
    const BALocation node = cellOf(positionSynchro.waypoints().front());
    if (node.x == data->xgrid && node.y == data->ygrid) return false;
    // One step of -1, 0 or 1 on each axis: from cell (4, 7) towards (9, 7) gives (5, 7). When the
    // method returns false, x and y stay untouched.
    const auto towards = [](int32_t from, int32_t to) { return from + (to > from) - (to < from); };
    x = towards(data->xgrid, node.x);
    y = towards(data->ygrid, node.y);
    return true;
}

void FightUnit::chgMoveSpeed()
{
    // The effect's value is a speed, not a factor, so it is divided by the unit's own: 200 at a
    // moveSpeed of 80 gives 2.5, and the multiplication below turns that back into 200. Values up
    // to 0.1 change nothing.
    const auto forced = [this](Effect effect) {
        const double speed = buffData->getEffectVal(effect);
        return speed > 0.1 && isMover() ? speed / data->moveSpeed : 1.0;
    };
    double factor = 0;
    // A push goes before a forced mass, and either one displaces all the usual boosts.
    if (buffData->getEffectState(Effect::FORCE_PUSH)) factor = forced(Effect::FORCE_PUSH);
    else if (buffData->getEffectState(Effect::FORCE_MASS)) factor = forced(Effect::FORCE_MASS);
    else
        factor = (moveSpeedUp.value + 1) * buffData->getEffectVal(Effect::SPEED) *
                 HeroSkillManager::Instance()->getSkillVal(id(), BuffPerType::MoveSpeed);
    positionSynchro.setSpeed(static_cast<float>(data->moveSpeed * factor));
    server.doFightUnitMoveSpeedChange(id(), data->moveSpeed, static_cast<float>(factor - 1));
}

void FightUnit::setAttackTarget(const FightUnit* target)
{
    if (attackTargetId == target) return;
    attackTargetId = target;
    // Only a new target asks for a new path. Clearing the target leaves the current path and the
    // noted position as they are.
    if (target) {
        needNewPath = true;
        setPreAttackTargetId({});
        cleanPathFinding();
        attackTargetPos = target->position();
        attackTargetTime = server.getTime();
    }
    server.doTargetChanged(id(), attackTargetId.id(), TargetKind::Attack);
}

void FightUnit::setPreAttackTargetId(UnitRef target)
{
    preAttackTargetId = target;
    // Keeps the target of the moment when a next one is noted; an empty argument clears both.
    previousAttackTargetId = target.empty() ? UnitRef() : attackTargetId;
}

void FightUnit::setCureTarget(const FightUnit* target)
{
    if (cureTargetId == target) return;
    cureTargetId = target;
    if (target) {
        needNewPath = true;
        cleanPathFinding();
        cureTargetPos = target->position();
        cureTargetTime = server.getTime();
    }
    server.doTargetChanged(id(), cureTargetId.id(), TargetKind::Cure);
}

void FightUnit::setUnitTarget(const FightUnit* target)
{
    if (!target) return;
    // Stands before the comparison, so that repeated calls for the same unit keep its place up to
    // date without asking for a new path.
    unitTargetPos = target->position();
    if (unitTargetId == target) return;
    unitTargetId = target;
    needNewPath = true;
    setPreAttackTargetId({});
    cleanPathFinding();
}

void FightUnit::dropTargets()
{
    preAttackTargetId = {};
    setAttackTarget(nullptr);
}

void FightUnit::setInRetreat(bool on)
{
    inRetreat = on;
    if (on) needNewPath = true;
    setAttackTarget(nullptr);
}

bool FightUnit::isTargetInSight(UnitRef target) const
{
    const FightUnit* unit = target.get();
    return unit && position().distance(unit->position()) < getSight() + unit->bodyRadius;
}

bool FightUnit::isTargetInRange(UnitRef target)
{
    const FightUnit* unit = target.living();
    if (!unit) return false;
    // Measured to the target's edge, not its centre.
    const float distance = position().distance(unit->position()) - unit->bodyRadius;
    if (!isMover()) return (data->minAttackRange <= 0 || data->minAttackRange <= distance) && distance < getMaxRange();
    if (actionStatus != Status::Move) return distance < getMaxRange();
    // On the move the range is tested only once per interval, and in between the answer is no,
    // even for a target that is close. Asking also uses up the test, so a second question right
    // after the first gets false.
    if (!(now - rangeCheckTime > server.settings().rangeCheckTime)) return false;
    rangeCheckTime = now;
    return distance < getRange();
}

float FightUnit::ranged(float range) const { return static_cast<float>(range * buffData->getCommonEffectVal(Effect::ATT_RANGE)); }
float FightUnit::getRange() const { return ranged(data->approachRange); }
float FightUnit::getMaxRange() const { return ranged(data->maxAttackRange); }

Vec2 FightUnit::getGridPosAsTarget() const
{
    if (isMover()) return position();
    // Two calls can give different cells, so a caller that needs one fixed point has to keep it.
    const int32_t x = data->xgrid + CalculateUtil::RandomInt(0, data->width);
    const int32_t y = data->ygrid + CalculateUtil::RandomInt(0, data->height);
    return centreOf({x, y});
}

Vec2 FightUnit::getGridCenterPlane() const
{
    const Vec2 point = Vec2(centerX, centerY) + server.settings().planeOffset * kCellSize;
    return {std::clamp(point.x, 0.0f, static_cast<float>(battleMap().getGridXCount()) * kCellSize),
            std::clamp(point.y, 0.0f, static_cast<float>(battleMap().getGridYCount()) * kCellSize)};
}

void FightUnit::addIgnoreUnit(const FightUnit* unit)
{
    if (unit && !isIgnoreUnit(unit)) ignoredUnits.emplace_back(unit);
}

bool FightUnit::isIgnoreUnit(UnitRef unit) const { return std::ranges::find(ignoredUnits, unit) != ignoredUnits.end(); }

bool FightUnit::hasGivenUp(UnitRef unit) const { return std::ranges::find(givenUp, unit) != givenUp.end(); }

void FightUnit::tryAgain()
{
    // With this empty, the next miss starts counting from the beginning.
    missedTarget = {};
    const auto maybeOpen = [this](UnitRef target) {
        const FightUnit* unit = target.get();
        return unit && server.getBattleInfo().checkInAreaRect(unit->data->xgrid, unit->data->ygrid, data->areaValue);
    };
    // Targets are dropped only if one was really taken off the list, so that the choice can start
    // anew. Units that no longer exist stay on it.
    if (std::erase_if(givenUp, maybeOpen) > 0) dropTargets();
}

void FightUnit::startMass(const BattleMassInfo& order)
{
    // Must come before the new order is stored, since it clears start time, duration and target.
    // It also means that an order refused below still ends the old one.
    stopMass();
    if (buffData->getEffectState(Effect::FORCE_PUSH) || buffData->getEffectState(Effect::FEAR)) return;
    if (data->isDoctor) {
        setCureTarget(nullptr);
        // A doctor lets go of his patient for any order, but follows only those to a place.
        if (order.toUnit) return;
    }
    if (isInTransformAndEnableBreak(Status::Move)) doTransformOver(Status::Move, true);
    massActive = true;
    mass = order;
    needNewPath = true;
    dropTargets();
    cleanPathFinding();
}

void FightUnit::stopMass()
{
    massActive = false;
    // The attack target survives only an order to a unit, and only while it is in range.
    if (!mass.toUnit || !isTargetInRange(attackTargetId)) dropTargets();
    mass.startTime = mass.duration = 0;
    mass.target = {};
}

void FightUnit::processMass()
{
    const BALocation cell = cellOf(position());
    const bool arrived = cell.x == mass.gridX && cell.y == mass.gridY;
    // Time, a lost target or arrival in the ordered cell ends the order. Started at 10 with a
    // duration of 5, it runs out once now is past 15.
    if (now - mass.startTime > mass.duration || (mass.toUnit && !mass.target.living()) || arrived) stopMass();
}

bool FightUnit::isInPositionMass() const
{
    // Fear and a push count as well, though no order was given; an order to a unit does not.
    return (massActive && !mass.toUnit) || buffData->getCommonEffectState(Effect::FEAR) ||
           buffData->getCommonEffectState(Effect::FORCE_PUSH);
}

} // namespace varn
