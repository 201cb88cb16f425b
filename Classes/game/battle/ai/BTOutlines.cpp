// The behaviour trees, written out. A line is a leaf, or "selector" or "sequence" with the key of its debug name ("-" for
// none) and perhaps its leaves; what is indented below it follows these as further children. "!" negates a condition and
// "=" gives it its argument. A line with "-" in front isn't for carriers, one with "+" is for them alone.
//
// The order decides: a selector takes the first child that holds, in every frame anew. A sequence that ends in
// BTConditionFalse is there for the work of its execute node, and lets the selector go on.
#include "game/battle/ai/BTHelper.h"

#include "game/battle/unit/UnitTypes.h"

namespace varn::ai {

namespace {

// Attacking troops: retreat, then a mass order, then the attack. Their paths lead through walls, which they shoot down on the way.
// A carrier waits while any of its planes is away.
constexpr std::string_view kMoveAtker = R"(
selector -
  sequence debug_BT_move_atker_check_alive BTCondIsDead BTActionDie
  sequence debug_BT_move_atker_is_hide BTCondIsInHidden BTActionHide
  sequence debug_BT_move_atker_is_over BTCondIsFightEnd BTActionStop
  sequence debug_BT_move_atker_check_immobilize BTCondIsInImmobilize BTActionImmobilize
  sequence debug_BT_move_defer_check_out_of_control BTCondIsOutOfControl BTActionOverBT
- sequence debug_BT_move_atker_check_second_weapon BTExeCheckSecondWeapon BTConditionFalse
  sequence debug_BT_move_atker_check_retreat
    selector debug_BT_move_atker_retreat_condition BTCondIsInRetreat BTExeCheckRetreatState
    selector debug_BT_move_atker_select_state
      sequence debug_BT_move_atker_check_pos BTCondArriveBornPoint BTActionRetreat
      sequence debug_BT_move_atker_check_path
        selector debug_BT_move_atker_check_path_condition BTCondIsWaitRetreatPathFinding BTCondNeedPathFinding
        BTActionFindRetreatPathWithWall
      BTActionMove
  sequence debug_BT_move_atker_check_mass
    BTCondIsInPositionMass
    selector debug_BT_move_atker_select_mass_state
-     sequence debug_BT_move_atker_check_front_target BTCondIsPreAttackTargetExist BTActionStopToFire
      sequence debug_BT_move_atker_check_mass_path
        selector debug_BT_move_atker_check_math_path_condition BTCondIsWaitPositionMassPathFinding BTCondNeedPathFinding
        BTActionFindMassPathAvoidWall
-     sequence debug_BT_move_atker_check_path_stop_wall BTExeCheckWallOfStopMove BTActionStopToFire
      BTActionMove
+ sequence debug_BT_move_atker_check_plane_empty !BTCondAircraftPlaneFull BTActionStop
  selector debug_BT_move_atker_select_attack
    sequence debug_BT_move_atker_check_attack_target
      selector debug_BT_move_atker_check_attack_target_condition
        !BTCondIsAttackTargetExist
        sequence debug_BT_move_atker_change_target_condition BTCondIsInTargetMass !BTCondIsMassTargetSameWithAttackTarget
        sequence debug_BT_move_atker_change_normal_target_condition
          !BTCondIsInTargetMass
          BTCondTimeEnoughToChangeAttackTarget
          !BTCondIsAttackTargetMovable
          BTCondHasMovableEnemyInSightAndArea
      BTExeChooseAttackTargetWithArea
      BTConditionFalse
-   sequence debug_BT_move_atker_front_target_attack BTExeCheckPreAttackTarget BTActionStopToFire
    sequence debug_BT_move_atker_check_attack_do
      BTCondIsAttackTargetExist
      selector debug_BT_move_atker_select_attack_chooice
        sequence debug_BT_move_atker_attack BTCondIsAttackTargetInRange BTExeCheckWallOfStopAttack BTActionStopToFire
-       sequence debug_BT_move_atker_check_stop_move_wall BTExeCheckWallOfStopMove BTActionStopToFire
        sequence debug_BT_move_atker_attack_check_path
          selector debug_BT_move_atker_attack_check_path_condition
            BTCondIsWaitAttackPathFinding
            BTCondNeedPathFinding
            BTCondIsAttackTargetMoveTooMuch
          BTActionFindPathAvoidWall
        BTActionMove
  BTActionStop
)";

// Defending troops: the nearest enemy in sight, else their patrol. Their paths lead around walls.
constexpr std::string_view kMoveDefer = R"(
selector -
  sequence debug_BT_move_defer_check_alive BTCondIsDead BTActionDie
  sequence debug_BT_move_defer_is_over BTCondIsFightEnd BTActionStop
  sequence debug_BT_move_defer_check_immobilize BTCondIsInImmobilize BTActionImmobilize
  sequence debug_BT_move_defer_check_out_of_control BTCondIsOutOfControl BTActionOverBT
- sequence debug_BT_move_defer_check_second_weapon BTExeCheckSecondWeapon BTConditionFalse
+ sequence debug_BT_move_atker_check_plane_empty !BTCondAircraftPlaneFull BTActionStop
  sequence debug_BT_move_defer_check_attack_target !BTCondIsAttackTargetExist BTExeChooseNearestAttackTargetInSight BTConditionFalse
  sequence debug_BT_move_defer_check_attack_do
    BTCondIsAttackTargetExist
    selector debug_BT_move_defer_select_attack_chooice
      sequence debug_BT_move_defer_attack BTCondIsAttackTargetInRange BTActionStopToFire
      BTConditionSkipPathFinding
      sequence debug_BT_move_defer_check_path
        selector debug_BT_move_defer_check_path_condition
          BTCondIsWaitAttackPathFinding
          BTCondNeedPathFinding
          BTCondIsAttackTargetMoveTooMuch
        BTActionFindPathWithWall
      BTActionMove
  sequence debug_BT_move_defer_check_partol
    BTCondIsPatrolArmy
    selector debug_BT_move_defer_select_check_partol
      sequence debug_BT_move_defer_in_check_path
        selector debug_BT_move_defer_check_path_condition BTCondIsWaitPatrolPathFinding BTCondNeedPatrolPathFinding
        BTActionFindPatrolPathWithWall
      BTActionMove
  BTActionStop
)";

// Healers follow and cure their own side.
constexpr std::string_view kDoctor = R"(
selector debug_BT_
  sequence 检查生存状态 BTCondIsDead BTActionDie
  sequence debug_BT_ BTCondIsInHidden BTActionHide
  sequence debug_BT_ BTCondIsFightEnd BTActionStop
  sequence debug_BT_ BTCondIsInImmobilize BTActionImmobilize
  sequence debug_BT_move_defer_check_out_of_control BTCondIsOutOfControl BTActionOverBT
  sequence debug_BT_
    selector debug_BT_ BTCondIsInRetreat BTExeCheckRetreatState
    selector debug_BT_
      sequence debug_BT_ BTCondArriveBornPoint BTActionRetreat
      sequence debug_BT_
        selector debug_BT_ BTCondIsWaitRetreatPathFinding BTCondNeedPathFinding
        BTActionFindRetreatPathWithWall
      BTActionMove
  sequence debug_BT_
    BTCondIsInPositionMass
    selector debug_BT_
      sequence debug_BT_
        selector debug_BT_ BTCondIsWaitPositionMassPathFinding BTCondNeedPathFinding
        BTActionFindMassPathWithWall
      BTActionMove
  sequence debug_BT_
    selector debug_BT_ !BTCondIsCureTargetExist BTCondTimeEnoughToChangeCureTarget
    BTExeChooseCureTarget
    BTConditionFalse
  sequence debug_BT_
    BTCondIsCureTargetExist
    selector debug_BT_
      sequence debug_BT_ BTCondIsCureTargetInRange BTActionStopToCure
      sequence debug_BT_
        selector debug_BT_ BTCondNeedPathFinding BTCondIsCureTargetMoveTooMuch
        BTActionFindPathWithWallForCure
      BTActionMove
  BTActionStop
)";

// Towers. A dome first has to open; a flame that burns is not broken off.
constexpr std::string_view kTower = R"(
selector -
  sequence debug_BT_tower_check_alive BTCondIsDead BTActionDie
  sequence debug_BT_tower_check_upgrading BTCondIsInUpgrade BTActionUpgrade
  sequence debug_BT_tower_is_over BTCondIsFightEnd BTActionStop
  sequence debug_BT_tower_check_immobilize BTCondIsInImmobilize BTActionImmobilize
  sequence debug_BT_move_defer_check_out_of_control BTCondIsOutOfControl BTActionOverBT
  sequence debug_BT_tower_check_dome_state
    BTCondIsDome
    !BTCondIsDomeOpened
    selector debug_BT_tower_select_check_dome_state
      sequence debug_BT_tower_choose_dome_do
        selector debug_BT_tower_dome_do_is_open BTCondIsAttackedByEMP BTExeHadTargetInSight
        BTActionOpenDome
      BTActionStop
  sequence debug_BT_tower_check_second_weapon BTExeCheckSecondWeapon BTConditionFalse
  sequence debug_BT_tower_force_attack BTCondIsInForcedAttack BTActionStopToFire
  sequence debug_BT_tower_check_attack_target
    sequence attack_target_condition BTCondTimeEnoughToChangeAttackTarget=0 !BTCondIsAttackTargetInRange
    BTExeChooseNearestAttackTargetInSight
    BTConditionFalse
  sequence debug_BT_tower_check_attack_do
    BTCondIsAttackTargetExist
    selector debug_BT_tower_select_attack_chooice
      sequence debug_BT_tower_attack BTCondIsAttackTargetInRange BTActionStopToFire
      BTActionKeepWatch
  BTActionStop
)";

// Walls, and whatever else only stands there.
constexpr std::string_view kWall = R"(
selector -
  sequence debug_BT_wall_check_alive BTCondIsDead BTActionDie
  sequence debug_BT_wall_is_over BTCondIsFightEnd BTActionStop
  sequence debug_BT_wall_check_immobilize BTCondIsInImmobilize BTActionImmobilize
  sequence debug_BT_move_defer_check_out_of_control BTCondIsOutOfControl BTActionOverBT
  BTActionStop
)";

// A mine has no branch for its death: it ends by exploding.
constexpr std::string_view kMine = R"(
selector -
  sequence debug_BT_mine_check_immobilize BTCondIsInImmobilize BTActionImmobilize
  sequence debug_BT_move_defer_check_out_of_control BTCondIsOutOfControl BTActionOverBT
  sequence debug_BT_mine_check_live !BTCondIsInActive BTCondIsMineBeActived BTActionActive
  sequence debug_BT_mine_check_bomb
    selector debug_BT_mine_bomb_condition BTCondIsMineBombed BTCondIsActiveComplete
    BTActionBomb
  BTActionStop
)";

// Attacking aircraft: as troops, but on straight paths.
constexpr std::string_view kAtkPlane = R"(
selector -
  sequence debug_BT_plane_check_alive BTCondIsDead BTActionDie
  sequence debug_BT_move_atker_is_hide BTCondIsInHidden BTActionHide
  sequence debug_BT_plane_is_over BTCondIsFightEnd BTActionStop
  sequence debug_BT_plane_check_immobilize BTCondIsInImmobilize BTActionImmobilize
  sequence debug_BT_move_defer_check_out_of_control BTCondIsOutOfControl BTActionOverBT
  sequence debug_BT_plane_check_second_weapon BTExeCheckSecondWeapon BTConditionFalse
  sequence debug_BT_plane_check_retreat
    selector debug_BT_ BTCondIsInRetreat BTExeCheckRetreatState
    selector debug_BT_plane_select_state
      sequence debug_BT_plane_check_pos BTCondArriveBornPoint BTActionRetreat
      sequence debug_BT_plane_check_pos
        selector debug_BT_plane_check_path_condition BTCondIsWaitRetreatPathFinding BTCondNeedPathFinding
        BTActionFindRetreatPathForPlane
      BTActionMove
  sequence debug_BT_plane_check_mass
    BTCondIsInPositionMass
    selector -
      sequence debug_BT_plane_mass_seq_state
        selector debug_BT_plane_mass_check_pass BTCondIsWaitPositionMassPathFinding BTCondNeedPathFinding
        BTActionFindMassPathForPlane
      BTActionMove
  selector debug_BT_plane_select_attack
    sequence debug_BT_plane_heck_attack_target
      selector debug_BT_plane_check_attack_target_condition
        !BTCondIsAttackTargetExist
        sequence debug_BT_plane_change_target_condition BTCondIsInTargetMass !BTCondIsMassTargetSameWithAttackTarget
        sequence debug_BT_plane_change_normal_target_condition
          !BTCondIsInTargetMass
          BTCondTimeEnoughToChangeAttackTarget
          !BTCondIsAttackTargetMovable
          BTCondHasMovableEnemyInSight
      BTExeChooseAttackTarget
      BTConditionFalse
    sequence debug_BT_plane_check_attack_do
      BTCondIsAttackTargetExist
      selector debug_BT_plane_select_attack_chooice
        sequence debug_BT_plane_attack BTCondIsAttackTargetInRange BTActionStopToFire
        sequence debug_BT_plane_attack_check_pass
          selector debug_BT_plane_attack_check_path_condition
            BTCondIsWaitAttackPathFinding
            BTCondNeedPathFinding
            BTCondIsAttackTargetMoveTooMuch
          BTActionFindAttackPathForPlane
        BTActionMove
  BTActionStop
)";

// Defending aircraft: as troops, but on straight paths.
constexpr std::string_view kDefPlane = R"(
selector -
  sequence debug_BT_def_plane_check_alive BTCondIsDead BTActionDie
  sequence debug_BT_def_plane_is_over BTCondIsFightEnd BTActionStop
  sequence debug_BT_def_plane_check_immobilize BTCondIsInImmobilize BTActionImmobilize
  sequence debug_BT_move_defer_check_out_of_control BTCondIsOutOfControl BTActionOverBT
  sequence debug_BT_def_plane_check_second_weapon BTExeCheckSecondWeapon BTConditionFalse
  sequence debug_BT_def_plane_heck_attack_target !BTCondIsAttackTargetExist BTExeChooseNearestAttackTargetInSight BTConditionFalse
  sequence debug_BT_def_plane_check_attack_do
    BTCondIsAttackTargetExist
    selector debug_BT_def_plane_select_attack_chooice
      sequence debug_BT_def_plane_attack BTCondIsAttackTargetInRange BTActionStopToFire
      sequence debug_BT_def_plane_attack_check_pass
        selector debug_BT_def_plane_attack_check_path_condition
          BTCondIsWaitAttackPathFinding
          BTCondNeedPathFinding
          BTCondIsAttackTargetMoveTooMuch
        BTActionFindAttackPathForPlane
      BTActionMove
  sequence debug_BT_def_plane_check_partol
    BTCondIsPatrolArmy
    selector -
      sequence debug_BT_def_plane_check_pass
        selector debug_BT_def_plane_check_path_condition BTCondIsWaitPatrolPathFinding BTCondNeedPatrolPathFinding
        BTActionFindPatrolPathForPlane
      BTActionMove
  BTActionStop
)";

// A carrier's plane goes round its states. In some frames no branch holds. When it finds that its carrier has sailed on, it
// flies after it.
constexpr std::string_view kAircraftPlane = R"(
selector -
  sequence debug_BT_move_atker_check_alive BTCondIsParentDead BTActionDie
  sequence debug_BT_aircraft_plane_standby BTCondIsState=Standby !BTCondIsAllowTakeOff BTActionOverBT
  sequence debug_BT_aircraft_plane_attack_to_return_path_finding
    BTCondIsState=Attacking
    selector debug_BT_aircraft_plane_attack_to_return_path_finding_sel_1 BTCondIsBulletsEmpty !BTCondIsAttackTargetExist
    BTActionReturnPathFinding
  sequence debug_BT_aircraft_plane_attack_to_return
    BTCondIsState=Returning
    sequence debug_BT_aircraft_plane_check_return_51
      selector debug_BT_aircraft_plane_check_path_finding_cond_sel BTCondIsWaitUnitPathFinding BTCondNeedPathFinding
      BTActionFindReturnPathForAircraftPlane
  sequence debug_BT_aircraft_plane_attack_move BTCondIsState=AttackMove BTActionOverBT
  sequence debug_BT_aircraft_plane_stop_to_load BTCondIsState=Stopped !BTCondIsBulletsAllLoad BTActionLoad
  sequence debug_BT_aircraft_plane_load_to_standby BTCondIsState=Loading BTCondIsBulletsAllLoad BTActionStandby
  sequence debug_BT_aircraft_plane_standby_to_take_off BTCondIsState=Standby BTCondIsAllowTakeOff BTActionAttackStart
  sequence debug_BT_aircraft_plane_attack
    BTCondIsState=Attacking
    !BTCondIsBulletsEmpty
    BTCondIsAttackTargetExist
    selector debug_BT_aircraft_plane_check_attack_sel
      sequence debug_BT_aircraft_plane_check_attack_sel_attack BTCondIsAttackTargetInRange BTActionStopToFire
      sequence debug_BT_aircraft_plane_check_attack_sel_path_finding
        selector debug_BT_aircraft_plane_check_attack_sel_path_finding_sel
          BTCondIsWaitAttackPathFinding
          BTCondNeedPathFinding
          BTCondIsAttackTargetMoveTooMuch
        BTActionFindAttackPathForPlane
  sequence debug_BT_aircraft_plane_return_to_landing BTCondIsState=ReturnPath BTCondIsAllowLanding BTActionLanding
  sequence - BTCondIsState=ReturnPath BTCondNeedPathFinding BTActionFindReturnPathForAircraftPlane
  sequence debug_BT_aircraft_plane_landing_to_stop BTCondIsState=Landing BTCondIsLandingOver BTActionAircraftPlaneDoStop
)";

} // namespace

// The views point at constants, so they stay valid for the whole run of the program. Types that
// share an outline still get separate trees, because getBehaviorTree keeps its trees by type and
// not by outline.
std::string_view BTHelper::outlineOf(int32_t treeType)
{
    switch (treeType) {
    // SeaAtker and MoveAtker get trees of the same shape, since build leaves out the "+" line for
    // both. An edit to kMoveAtker therefore changes all three types listed here.
    case AiType::SeaAtker:
    // For this type build drops the five "-" lines of kMoveAtker and keeps the "+" line. Each of
    // the six is a sequence with two leaves on its own line, so the carrier's tree loses 15 nodes,
    // gains 3 and ends up 12 smaller. The "+" line stands below the retreat and mass branches and
    // above the attack: a carrier whose BTCondAircraftPlaneFull fails still retreats or follows a
    // mass order, but neither chooses a target nor attacks.
    case AiType::CarrierAtk:
    // The second weapon's sequence stands above retreat, mass and attack, so its execute node
    // works whichever of these is picked, though not when one of the five sequences before it
    // holds. In the attack part the target is chosen by a sequence that then fails; the later
    // BTCondIsAttackTargetExist already sees the result in the same frame. A target in range is
    // not enough to fire: if BTExeCheckWallOfStopAttack fails, the selector goes on to the wall,
    // path and move branches.
    case AiType::MoveAtker: return kMoveAtker;
    case AiType::SeaDefer:
    // Here one line goes and one comes, each with three nodes, so the carrier's tree is as large
    // as the troops' but differs in content. Unlike in kMoveAtker, the "+" line stands above
    // everything but the first four sequences, so waiting for planes also holds back the choice of
    // a target and the patrol.
    case AiType::CarrierDef:
    // A new target is looked for only while BTCondIsAttackTargetExist fails; one that exists is
    // kept, even if another enemy is nearer. BTConditionSkipPathFinding stands alone in its
    // selector: when it holds, the selector stops there, and neither the path search nor
    // BTActionMove below it is reached in that frame. The patrol comes after the attack, so it is
    // considered when no target was found.
    case AiType::MoveDefer: return kMoveDefer;
    // Retreat and mass orders stand above the cure, so a healer under either order chooses no cure
    // target. Otherwise BTExeChooseCureTarget works when there is no target or when
    // BTCondTimeEnoughToChangeCureTarget holds, and the failing sequence around it lets the next
    // one use the choice at once. Many nodes here share the key debug_BT_, which does no harm to
    // the run: states are found by node number and not by name.
    case AiType::Doctor: return kDoctor;
    // For a dome that isn't open the dome branch holds in any case, by BTActionOpenDome or else by
    // BTActionStop, so the second weapon, the forced attack and the choice of a target below are
    // not reached. For other towers BTCondIsDome fails first, and BTExeHadTargetInSight does no
    // work. A forced attack stands above the choice of a target, so the target isn't chosen anew
    // while it lasts. Otherwise both leaves of attack_target_condition must hold before a new one
    // is chosen; makeLeaf hands the first of them the argument "0".
    case AiType::Tower: return kTower;
    // The smallest tree, and a handy check on the numbering: the root is 0, the four sequences
    // with two leaves each take 1 to 12, the last BTActionStop is 13, and numberFrom returns 14 as
    // the size.
    case AiType::Wall: return kWall;
    // Once BTCondIsInActive holds, the activation sequence fails at its first leaf and the
    // selector looks at the bomb instead. Until BTCondIsMineBombed or BTCondIsActiveComplete
    // holds, that fails too and BTActionStop is picked. Immobilize and loss of control stand above
    // both, so in such a frame the mine is neither activated nor set off.
    case AiType::Mine: return kMine;
    // Three cases lead to a new target: there is none, a target mass names another one, or,
    // without a target mass, the time is up, the present target isn't movable and a movable enemy
    // is in sight. So without a target mass a movable target is kept for as long as it exists.
    // During a position mass the plane only searches its path and moves, for that branch has no
    // firing sequence and stands above the attack.
    case AiType::AtkPlane: return kAtkPlane;
    // The patrol shows how branches change hands. While a path is needed or awaited, the inner
    // selector picks the sequence with BTActionFindPatrolPathForPlane; when neither condition
    // holds, it falls to BTActionMove and clears the search sequence, which then starts from its
    // first child next time. The attack selector works alike, but tries firing first.
    case AiType::DefPlane: return kDefPlane;
    // This root has no last action to fall back on, so each state needs a sequence of its own.
    // Standby is fully covered, since its two sequences ask BTCondIsAllowTakeOff in opposite ways.
    // Others have gaps: in Loading nothing holds until BTCondIsBulletsAllLoad does, and in Landing
    // nothing until BTCondIsLandingOver does. In ReturnPath landing is tried before a new path. A
    // state's name is the text after "=" and reaches the leaf as its argument.
    case AiType::CarrierPlane: return kAircraftPlane;
    // getBehaviorTree tests for this empty view before it touches its map, so an unknown type
    // leaves no entry there, and numberFrom isn't called on a root that build never made.
    default: return {};
    }
}

} // namespace varn::ai
