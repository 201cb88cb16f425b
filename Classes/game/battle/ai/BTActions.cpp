// What behaviour trees make their unit do. An action is called in every frame in which its branch is active; the unit's
// operations bear that.
#include "game/battle/ai/BTLeaves.h"

#include "game/battle/units/FightUnitManager.h"

namespace varn::ai::action {

namespace {

using BeginPath = void (FightUnit::*)();
// Tells whether the path search may lead through walls; askForPath turns it into the flag for
// addToPathFinding.
enum class Walls { Passable, Blocking };

// Both leave alone a unit whose last request has not been served.
void askForPath(BTRun& run, BeginPath begin, Walls walls)
{
    // Actions run in every frame, so without this test the same unit would start a new request
    // each time while the last one is still waiting.
    if (!run.unit.isPathFindingEnd()) return;
    (run.unit.*begin)();
    run.units.addToPathFinding(run.unit, walls == Walls::Passable);
}

// Needs no search: the path is the straight line from the unit to its destination, and the request
// ends in the same call. begin must run first, because pathDestination is read after it.
void flyStraight(FightUnit& unit, BeginPath begin)
{
    if (!unit.isPathFindingEnd()) return;
    (unit.*begin)();
    unit.endPathFinding({unit.position(), unit.pathDestination});
}

// Defines a leaf whose tick runs the given work and reports T_RUNNING each time. The action itself
// never reports an end, so the tree has to leave the branch by other means. The work may use unit
// and run; it is pasted as a statement and may be empty, as for HOLD. A comma in it must stand
// inside parentheses, or the preprocessor takes it for a further argument.
#define NAMED_ACTION(Class, name, work)                            \
    struct Class final : BTActionNode {                            \
        explicit Class(const LeafOptions&) : BTActionNode(name) {} \
        EBTTickStatus tick(float, BTRun& run) const override       \
        {                                                          \
            [[maybe_unused]] FightUnit& unit = run.unit;           \
            work;                                                  \
            return retTick(T_RUNNING, run);                        \
        }                                                          \
    };                                                             \
    BT_LEAF(Class)
// The node's name is the class name as written, so renaming the class renames the node.
// NAMED_ACTION is for a node whose name differs, such as BTActionReturnPathFinding, which is
// called "BTActionReturn".
#define ACTION(Class, work) NAMED_ACTION(Class, #Class, work)
// Only holds its branch.
#define HOLD(Class) ACTION(Class, )
// Takes bare names and qualifies them: beginFindPathToRetreat with Blocking becomes
// askForPath(run, &FightUnit::beginFindPathToRetreat, Walls::Blocking).
#define PATH(Class, begin, walls) ACTION(Class, askForPath(run, &FightUnit::begin, Walls::walls))
// For units that fly over everything between; it takes no kind of walls, since no search is asked
// for.
#define FLY(Class, begin) ACTION(Class, flyStraight(unit, &FightUnit::begin))

// clang-format off
ACTION(BTActionDie,                            unit.die())
ACTION(BTActionStop,                           unit.wait())
ACTION(BTActionMove,                           unit.move())
ACTION(BTActionStopToFire,                     unit.attack())
ACTION(BTActionStopToCure,                     unit.cure())
ACTION(BTActionKeepWatch,                      unit.keepWatch())
ACTION(BTActionRetreat,                        unit.retreated())
ACTION(BTActionActive,                         unit.active())
ACTION(BTActionBomb,                           unit.bomb())
ACTION(BTActionImmobilize,                     unit.immoblize())
ACTION(BTActionOpenDome,                       unit.openDome())
ACTION(BTActionTransformDone,                  unit.transformDone())

ACTION(BTActionLoad,                           unit.load())
ACTION(BTActionStandby,                        unit.standby())
ACTION(BTActionTakeOff,                        unit.takeOff())
ACTION(BTActionAttackStart,                    unit.attackStart())
ACTION(BTActionLanding,                        unit.landing())
ACTION(BTActionAircraftPlaneDoStop,            unit.stop())
ACTION(BTActionFindAttackPathForPlane,         unit.planeAttackPathFinding())
ACTION(BTActionFindReturnPathForAircraftPlane, unit.planeReturnPathFinding())
ACTION(BTActionAttackMove,                     unit.planeAttackMovePathFinding())
NAMED_ACTION(BTActionReturnPathFinding, "BTActionReturn", unit.returnBack())

HOLD(BTActionHide)
HOLD(BTActionUpgrade)
HOLD(BTActionOverBT)

// "AvoidWall" leaves the walls out of the search, so the path leads through them.
PATH(BTActionFindPathAvoidWall,       beginFindPathToAttackTarget, Passable)
PATH(BTActionFindPathWithWall,        beginFindPathToAttackTarget, Blocking)
PATH(BTActionFindPathWithWallForCure, beginFindPathToCureTarget,   Blocking)
PATH(BTActionFindPatrolPathWithWall,  beginFindPathToPatrolPoint,  Blocking)
PATH(BTActionFindRetreatPathWithWall, beginFindPathToRetreat,      Blocking)
PATH(BTActionFindMassPathAvoidWall,   beginFindPathToMassPosition, Passable)
PATH(BTActionFindMassPathWithWall,    beginFindPathToMassPosition, Blocking)
FLY(BTActionFindRetreatPathForPlane,  beginFindPathToRetreat)
FLY(BTActionFindMassPathForPlane,     beginFindPathToMassPosition)
FLY(BTActionFindPatrolPathForPlane,   beginFindPathToPatrolPoint)
// clang-format on

} // namespace

} // namespace varn::ai::action
