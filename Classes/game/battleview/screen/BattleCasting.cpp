/*
 * Turns taps and long presses on the battle map into commands for the fight server. Selection
 * events set m_operation, which says what the next tap means, and show or hide the marked cells.
 * onClick sends a tap to the matching command, while onPress, onMove and process together drop
 * troop after troop under a resting finger. A command checks retreat, cooldown or ground before it
 * sends anything, and a dropped troop leads by way of the selection events to the next one.
 */
#include "game/battleview/screen/BattleCasting.h"

#include "game/battle/input/BattleInfo.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/server/PlayerSkills.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/screen/BattleCamera.h"
#include "game/battleview/screen/BattleCastArea.h"
#include "game/battleview/screen/BattleLayouts.h"
#include "game/battleview/screen/BattleNotice.h"
#include "game/battleview/screen/BattleScreen.h"
#include "game/battleview/screen/MapSpot.h"
#include "game/config/ConfSkill.h"

namespace varn {

using engine::Vec2;

namespace {

constexpr float kHoldTime = 0.75f;
constexpr float kHoldSlack = 10;      // points that a resting finger may move
constexpr float kCellBusyTime = 3.5f; // seconds for which a helicopter keeps the next one off its cell

BattleManager& battle() { return *BattleManager::Instance(); }

} // namespace

BattleCasting::BattleCasting(BattleScreen& screen, BattleCastArea* castArea, engine::DrawNode* redLines)
    : m_screen(screen), m_castArea(castArea), m_groups(screen, redLines)
{
    m_castArea->setVisible(false);
}

// ---- The choice

void BattleCasting::listenWith(EventListeners& events)
{
    events.listen(Event::TroopSelected, this, &BattleCasting::selectTroop);
    events.listen(Event::GroupSelected, this, &BattleCasting::selectGroup);
    // Skills have no marked cells; doSkillAdd tests the ground itself when the tap comes.
    events.listen(Event::SkillSelected, [this](int32_t sn, float, float, float, float) {
        m_operation.enterAddSkill(sn);
        m_castArea->setVisible(false);
    });
    events.listen(Event::SuperWeaponSelected, [this](const BattleSuperWeaponUnit* weapon) {
        m_operation.enterSuperWeapon(weapon->getBattleId());
        m_castArea->showMask(weapon->getDroopAreaValue());
    });
    // doSuperWeaponAdd sends 0 here, which leaves the operation in place; other values end it.
    events.listen(Event::SuperWeaponDeselected, [this](int32_t leaves) {
        if (leaves != 0) clearOperation();
    });
    events.listen(Event::TroopDeselected, this, &BattleCasting::clearOperation);
    for (const auto& event : {Event::SkillDeselected, Event::SkillCancelled, Event::GroupCancelled})
        events.listen(event, this, &BattleCasting::clearOperation);
}

void BattleCasting::clearOperation()
{
    m_operation.clearOperation();
    m_castArea->setVisible(false);
}

// Returns whether there was a choice to give up, so a caller can tell if the call had an effect.
bool BattleCasting::letGo()
{
    if (m_operation.kind() == EBattleOperation::None) return false;
    m_operation.exitOperation();
    clearOperation();
    return true;
}

void BattleCasting::selectTroop(const std::string& troopId)
{
    // An unknown id leaves the earlier choice and its marks as they were.
    const BattleTroopInfo* troop = battle().getAtkTroopInfo(troopId);
    if (!troop) return;
    m_operation.enterAddTroop(troopId);
    m_castArea->showMask(troop->dropAreaMask, troop->areaMask);
}

void BattleCasting::selectGroup(int32_t group)
{
    if (!GroupOrders::isGroup(group)) return;
    m_operation.enterGroupOperation(group);
    m_castArea->setVisible(false);
    m_groups.markUnits(group);
}

// ---- The finger

std::optional<MapSpot> BattleCasting::spotUnder(const Vec2& point) const { return MapSpot::at(m_screen.camera().mapRoot()->toNode(point)); }

std::string BattleCasting::towerUnder(const MapSpot& spot, const Vec2& point) const
{
    const FightActor* tower = m_screen.actors().getTowerOfPosition(spot.cellX, spot.cellY, point);
    return tower ? tower->getId() : std::string();
}

// Holds for troops only, so a long press with a skill, group or super weapon chosen never starts
// continuous casting.
bool BattleCasting::isLocationAllowedForCasting(const Vec2& point) const
{
    if (m_operation.kind() != EBattleOperation::AddTroop || battle().isInRetreat()) return false;
    const auto spot = spotUnder(point);
    return spot && m_castArea->allows(spot->cellX, spot->cellY);
}

void BattleCasting::onPress(const Vec2& point)
{
    m_hold.reset();
    if (isLocationAllowedForCasting(point)) m_hold = Hold{point};
}

void BattleCasting::onMove(const Vec2& point)
{
    if (!m_hold) return;
    m_hold->point = point;
    // The distance is taken from the resting place, not from the last point, so slow drift adds
    // up: three moves of 4 points one way make 12 and restart the wait. Once casting is
    // continuous, the finger may wander without restarting it.
    if (m_hold->continuous || point.distance(m_hold->restsAt) <= kHoldSlack) return;
    m_hold->restsAt = point;
    m_hold->time = 0;
}

void BattleCasting::process(float dt)
{
    processContinuousCasting(dt);
    m_groups.process(dt);
    m_castArea->update();
}

void BattleCasting::processContinuousCasting(float dt)
{
    if (!m_hold) return;
    const bool allowed = battle().inBattle() && isLocationAllowedForCasting(m_hold->point);
    // Crossing a forbidden cell or losing the chosen troop restarts the wait but keeps the hold,
    // so casting can resume when the finger is back on allowed ground.
    m_hold->time = allowed ? m_hold->time + dt : 0;
    if (m_hold->time < kHoldTime) return;
    // Each further drop waits the full hold time again, so troops follow at least 0.75 seconds
    // apart.
    m_hold->time = 0;
    m_hold->continuous = true;
    if (const auto spot = spotUnder(m_hold->point)) doTroopAdd(*spot, true);
}

void BattleCasting::onClick(const Vec2& point)
{
    // The spot is worked out once and passed on, so the command checks and uses the same cell. It
    // is empty when the point has no place on the map.
    const auto spot = spotUnder(point);
    // The display stays until the result has come, but nobody fights any more.
    if (!spot || isContinuous() || m_taps.holds() || !battle().inBattle()) return;
    switch (m_operation.kind()) {
    case EBattleOperation::None: break;
    case EBattleOperation::AddTroop: doTroopAdd(*spot, false); break;
    case EBattleOperation::AddSkill: doSkillAdd(*spot, point); break;
    case EBattleOperation::Group: doGroupOperation(*spot, point); break;
    case EBattleOperation::SuperWeapon: doSuperWeaponAdd(*spot); break;
    }
}

// ---- The commands

void BattleCasting::doTroopAdd(const MapSpot& spot, bool continuous)
{
    if (battle().isInRetreat()) return showBattleNotice("battle_army_cast_tip2");
    // A copy of its own, because clearOperation resets the operation before the id is last used.
    const std::string id = m_operation.id();
    if (!m_castArea->allows(spot.cellX, spot.cellY)) return showBattleNotice("battle_army_cast_tip1");
    // Only the column may change. The cell tapped has just been found allowed, so it can serve as
    // the fallback.
    const int x = findTroopCastGrid(spot.cellX, spot.cellY);
    BattleScreen::playOnce("csd/battle/fight_cast.csb", m_screen.actorLayer(), spot.map);
    FightServer::Instance()->CSTroopAdd(id, x, spot.cellY);
    clearOperation();
    // The troop is marked as cast before the next one is sought.
    battle().setTroopCasted(id);
    selectNextTroop(id, continuous);
}

// The nearest free cell of the row, so that helicopters do not land on each other.
int BattleCasting::findTroopCastGrid(int x, int y)
{
    // For x 10 this tries 10, 9, 11, 8, 12 and so on to 14. If all are refused, the troop lands on
    // x itself, even though that cell is busy.
    for (const int aside : {0, -1, 1, -2, 2, -3, 3, -4, 4})
        if (checkTroopCastGrid(x + aside, y)) return x + aside;
    return x;
}

bool BattleCasting::checkTroopCastGrid(int x, int y)
{
    if (!m_castArea->allows(x, y)) return false;
    // A cell's first drop has no earlier time to compare with, which isFirst tells apart from a
    // drop at time 0.
    const auto [last, isFirst] = m_lastDrops.try_emplace({x, y});
    if (!isFirst && last->second >= battle().getTime() - kCellBusyTime) return false;
    // The fraction is cut off, so the cell frees up earlier: a drop at 10.8 is stored as 10 and
    // blocks until 13.5, which is 2.7 seconds. A refused cell keeps its old time.
    last->second = std::trunc(battle().getTime());
    return true;
}

// A resting finger goes on with troops that move as the last did.
void BattleCasting::selectNextTroop(const std::string& droppedId, bool continuous)
{
    const BattleTroopInfo* next = battle().getNextCastTroopInfo(droppedId, continuous);
    // If no troop passes the stricter search, the continuous drop falls back to the one used for
    // single taps.
    if (!next && continuous) next = battle().getNextCastTroopInfo(droppedId, false);
    if (!next) next = battle().getAvailableTroopInfo(); // behind the last ship come those who land
    if (next) return ResponderManager::dispatch(Event::TroopSelected, next->id);
    ResponderManager::dispatch(Event::TroopDeselected, droppedId);
    ResponderManager::dispatch(Event::NoTroopLeft);
}

void BattleCasting::doSkillAdd(const MapSpot& spot, const Vec2& point)
{
    if (battle().isInRetreat()) return showBattleNotice("battle_skill_use_tip1");
    const int32_t sn = m_operation.number();
    const ConfSkill* skill = rowOf<ConfSkill>(sn);
    if (!skill) return;
    // An areaValue of 0 means that the skill may be used on any ground.
    if (skill->areaValue != 0 && !battle().isPassableForAreaValue(spot.cellX, spot.cellY, skill->areaValue))
        return showBattleNotice("battle_skill_use_tip2");

    // A mass skill gives each group a red line to the target cell.
    if (m_operation.isSkillMass())
        for (int32_t group = 0; group < GroupOrders::kGroups; ++group) m_groups.setRedLineInfo(group, spot.cellCentre());
    if (skill->skillType == SkillType::Common) BattleScreen::playOnce(effectLayout(skill->starEffectTop), m_screen.topLayer(), spot.map);
    else m_screen.showSkillFlag(*skill, spot.map);
    // Both are read before SkillDeselected goes out, since that event clears the operation and
    // with it the waiting troop's id.
    const std::string tower = towerUnder(spot, point), waitingTroop = m_operation.id();
    FightServer::Instance()->CSBattleSkillUse(sn, !tower.empty(), spot.cellX, spot.cellY, spot.grid.x, spot.grid.y, tower);
    ResponderManager::dispatch(Event::SkillDeselected, sn);
    const BattleTroopInfo* troop = battle().getAtkTroopInfo(waitingTroop);
    if (!troop || !troop->available || PlayerSkills::needsAim(*skill)) return; // a finger that still aims would land it
    m_taps.hold(TapGuard::Seen);                                               // a second tap for the skill would land it
    ResponderManager::dispatch(Event::TroopSelected, troop->id);
}

void BattleCasting::doGroupOperation(const MapSpot& spot, const Vec2& point)
{
    // A cooling group ignores the tap without a notice, and the operation stays chosen.
    if (m_groups.isCooling(m_operation.number())) return;
    if ((m_screen.actors().getPlaceData(spot.cellX, spot.cellY) & CellBit::Blocked) != 0)
        return showBattleNotice("battle_group_opera_tip1");
    m_groups.doGroupOperation(m_operation.number(), spot, towerUnder(spot, point));
    // This comes last because the order above still reads the group's number from the operation.
    m_operation.exitOperation();
}

// The operation stays until the weapon's button has heard of the drop.
void BattleCasting::doSuperWeaponAdd(const MapSpot& spot)
{
    if (battle().isInRetreat()) return showBattleNotice("battle_army_cast_tip2");
    if (!m_castArea->allows(spot.cellX, spot.cellY)) return showBattleNotice("battle_army_cast_tip1");
    FightServer::Instance()->CSSuperWeaponAdd(spot.cellX, spot.cellY);
    // The 0 keeps our own listener from clearing the operation while the event is still being
    // handed round.
    ResponderManager::dispatch(Event::SuperWeaponDeselected, 0);
}

} // namespace varn
