// The questions that behaviour trees ask about their unit, its targets and the battle.
#include "game/battle/ai/BTLeaves.h"

#include "game/battle/map/BattleMapManager.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/units/FightUnitManager.h"
#include "game/core/base/StringUtil.h"

#include <algorithm>
#include <optional>

namespace varn::ai::cond {

namespace {

// A target that has come so far from where the path leads needs a new path.
constexpr float kMovedTooMuch = 80;
// In the unit of the server's clock. The test is strict, so a patient chosen at 10 may be changed
// just after 10.5, not at it.
constexpr float kCureTargetChangeTime = 0.5f;

// Takes null, so callers can pass the result of a target lookup straight in. A missing target
// counts as one without hit points.
bool hasHp(const FightUnit* target) { return target && target->data->hasHp(); }
// Stricter than hasHp: a target that has retreated is gone for an attacker even with hit points
// left. The condition for the cure target uses hasHp alone, so a retreated patient still counts
// there.
bool isThere(const FightUnit* target) { return hasHp(target) && !target->data->retreated; }
// A missing target gives false, so this alone does not tell that a target is still there. With the
// place at (100, 100), a target at (180, 100) is exactly 80 away and has not left; at (181, 100)
// it has.
bool hasLeft(const FightUnit* target, const engine::Vec2& place) { return target && target->position().distance(place) > kMovedTooMuch; }

// Being less than one grid cell away is enough, as a unit need not stop on the exact spot. The
// distance is measured in a straight line, so the area is a circle around the point.
bool isAtBornPoint(const FightUnit& unit)
{
    return unit.position().distance({unit.data->bornX, unit.data->bornY}) < BattleMapManager::getGridSize();
}

// Defines a leaf from one expression, which may use unit and run and becomes the returned value.
// Negation is not part of the test: options.negate goes to the base, so the expression states the
// plain question. doEvaluate is static because such a leaf holds nothing of its own. A test that
// follows a target must check it for null first, as BTCondIsAttackTargetMovable does with &&.
#define NAMED_CONDITION(Class, name, test)                                                    \
    struct Class final : BTConditionNode<Class> {                                             \
        explicit Class(const LeafOptions& options) : BTConditionNode(name, options.negate) {} \
        static bool doEvaluate(BTRun& run)                                                    \
        {                                                                                     \
            [[maybe_unused]] FightUnit& unit = run.unit;                                      \
            return test;                                                                      \
        }                                                                                     \
    };                                                                                        \
    BT_LEAF(Class)
// Names the node after its class. Where the two differ, NAMED_CONDITION gives the name:
// BTCondIsAllowTakeOff is called "BTCondIsTakeOff", and BTCondIsAllowLanding "BTCondIsLanding".
#define CONDITION(Class, test) NAMED_CONDITION(Class, #Class, test)

// clang-format off
CONDITION(BTConditionFalse,                       false)
CONDITION(BTCondIsFightEnd,                       unit.server.getState() == FightServer::State::Ended)
CONDITION(BTCondIsDead,                           unit.data->hp < 1)
CONDITION(BTCondIsParentDead,                     unit.isParentDie())
CONDITION(BTCondIsInUpgrade,                      unit.data->status != 0)
CONDITION(BTCondIsInHidden,                       unit.data->hide)
CONDITION(BTCondIsInImmobilize,                   unit.isInImmobilize())
CONDITION(BTCondIsOutOfControl,                   unit.isOutOfControl())
CONDITION(BTCondIsInTransform,                    unit.isInTransform())
CONDITION(BTCondIsTransformDone,                  unit.isTransformDone())

CONDITION(BTCondIsAttackTargetExist,              isThere(unit.attackTarget()))
CONDITION(BTCondIsPreAttackTargetExist,           isThere(unit.preAttackTarget()))
CONDITION(BTCondIsCureTargetExist,                hasHp(unit.cureTarget()))
CONDITION(BTCondIsAttackTargetInRange,            unit.isTargetInRange(unit.attackTargetId))
CONDITION(BTCondIsCureTargetInRange,              unit.isTargetInRange(unit.cureTargetId))
CONDITION(BTCondIsAttackTargetMovable,            unit.attackTarget() && unit.attackTarget()->isMover())
CONDITION(BTCondIsAttackTargetMoveTooMuch,        hasLeft(unit.attackTarget(), unit.attackTargetPos))
CONDITION(BTCondIsCureTargetMoveTooMuch,          hasLeft(unit.cureTarget(), unit.cureTargetPos))
CONDITION(BTCondTimeEnoughToChangeCureTarget,     unit.server.getTime() - unit.cureTargetTime > kCureTargetChangeTime)
CONDITION(BTCondHasMovableEnemyInSight,           run.units.hasMovableEnemyInSight(unit))
CONDITION(BTCondHasMovableEnemyInSightAndArea,    run.units.hasMovableEnemyInSightAndArea(unit))
CONDITION(BTCondIsMassTargetSameWithAttackTarget, !unit.getMassTargetId().empty() && unit.getMassTargetId() == unit.attackTargetId)

CONDITION(BTCondIsWaitAttackPathFinding,          unit.pathKind == PathKind::AttackTarget)
CONDITION(BTCondIsWaitCurePathFinding,            unit.pathKind == PathKind::CureTarget)
CONDITION(BTCondIsWaitPatrolPathFinding,          unit.pathKind == PathKind::Patrol)
CONDITION(BTCondIsWaitRetreatPathFinding,         unit.pathKind == PathKind::Retreat)
CONDITION(BTCondIsWaitPositionMassPathFinding,    unit.pathKind == PathKind::Mass)
CONDITION(BTCondIsWaitUnitPathFinding,            unit.pathKind == PathKind::Unit)
CONDITION(BTCondNeedPathFinding,                  unit.needPathFinding())
CONDITION(BTCondNeedPatrolPathFinding,            unit.needPathFinding())
CONDITION(BTConditionSkipPathFinding,             unit.pathFindingCD > 0)
CONDITION(BTCondIsInRetreat,                      unit.inRetreat)
CONDITION(BTCondArriveBornPoint,                  isAtBornPoint(unit))
CONDITION(BTCondIsInPositionMass,                 unit.isInPositionMass())
CONDITION(BTCondIsInTargetMass,                   unit.isInTargetMass())
CONDITION(BTCondIsPatrolArmy,                     !unit.data->isAtker && unit.isMover() && unit.data->isPatrolArmy)

CONDITION(BTCondIsInActive,                       unit.activated)
CONDITION(BTCondIsMineBeActived,                  unit.data->type == UnitType::Mine &&
                                                  run.units.hasMovableEnemyInRange(unit, unit.data->triggerRadius))
CONDITION(BTCondIsActiveComplete,                 unit.activated && unit.now - unit.activationTime > unit.data->deathDelay)
CONDITION(BTCondIsMineBombed,                     unit.mineBombed)
CONDITION(BTCondIsDome,                           unit.data->isDome)
CONDITION(BTCondIsDomeOpened,                     unit.domeOpened)
CONDITION(BTCondIsAttackedByEMP,                  unit.attackedByEMP)
CONDITION(BTCondIsInForcedAttack,                 unit.inForcedAttack)

CONDITION(BTCondAircraftPlaneFull,                unit.isPlaneFull())
CONDITION(BTCondIsBulletsAllLoad,                 unit.isBulletsAllLoad())
CONDITION(BTCondIsTakeOffOver,                    unit.isTakeOffOver())
CONDITION(BTCondIsBulletsEmpty,                   unit.isBulletsEmpty())
CONDITION(BTCondIsLandingOver,                    unit.isLandingOver())
NAMED_CONDITION(BTCondIsAllowTakeOff, "BTCondIsTakeOff", unit.isAllowTakeOff())
NAMED_CONDITION(BTCondIsAllowLanding, "BTCondIsLanding", unit.isAllowLanding())
// clang-format on

// Its argument is the interval in seconds; without one the unit's own counts.
class BTCondTimeEnoughToChangeAttackTarget final : public BTConditionNode<BTCondTimeEnoughToChangeAttackTarget> {
public:
    // Written out instead of using CONDITION, because the argument has to be kept with the node.
    explicit BTCondTimeEnoughToChangeAttackTarget(const LeafOptions& options)
        : BTConditionNode("BTCondTimeEnoughToChangeAttackTarget", options.negate)
    {
        // The argument is parsed once, when the leaf is made. An empty one leaves the interval
        // unset, which is not the same as "0": zero is an interval of its own and does not fall
        // back to the unit's.
        if (!options.argument.empty()) m_interval = StringUtil::ParseFloat(options.argument);
    }
    // A member rather than a static function, unlike the tests made by the macro, since it reads
    // the node's interval.
    bool doEvaluate(BTRun& run) const
    {
        // The default is taken from the run at each evaluation, so one node can serve units with
        // different intervals. With the argument "1.5" and a target set at 10, the answer is true
        // from 11.5 on, that moment included.
        return run.unit.server.getTime() - run.unit.attackTargetTime >= m_interval.value_or(run.targetChangeTime);
    }

private:
    // Empty when the tree gave no interval.
    std::optional<float> m_interval;
};
BT_LEAF(BTCondTimeEnoughToChangeAttackTarget)

// Its argument is the name of a PlaneState.
class BTCondIsState final : public BTConditionNode<BTCondIsState> {
public:
    // The place of the argument in kNames becomes the state: "Standby" is at index 2 and gives the
    // PlaneState of value 2. The spelling must match exactly, capitals included. A name that is
    // not in the list gives 9, one past the last index.
    explicit BTCondIsState(const LeafOptions& options)
        : BTConditionNode("BTCondIsState", options.negate),
          m_state(static_cast<PlaneState>(std::ranges::find(kNames, options.argument) - std::begin(kNames)))
    {}
    bool doEvaluate(BTRun& run) const { return run.unit.getState() == m_state; }

private:
    // The order must follow the values of PlaneState from 0 without gaps, because the index is
    // cast to the state. A state inserted in the enumeration needs its name at the same place
    // here.
    static constexpr std::string_view kNames[] = {
        "Stopped", "Loading", "Standby", "TakingOff", "Attacking", "AttackMove", "Returning", "ReturnPath", "Landing"};
    // Fixed when the leaf is made, so an evaluation compares two values and no strings.
    PlaneState m_state;
};
BT_LEAF(BTCondIsState)

} // namespace

} // namespace varn::ai::cond
