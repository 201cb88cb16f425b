/*
 * Gives defence buildings an idle life of random turns and rests, and some of them a dome that
 * opens and shuts over them. A timer calls updateAction, which starts a turn; turnComplete sets
 * the timer again, and construction breaks the circle. DomeUnit overrides updateAction so that
 * some turns lead to a closed dome and a sleep, and the end of each dome animation decides in
 * actionComplete what comes next. m_bOpen and m_bAnimating have to match the animation that
 * showDome started last.
 */
#include "game/city/building/DefenceUnits.h"

#include "game/animation/ActorAnimation.h"
#include "game/city/building/BuildingDisplays.h"
#include "game/city/scene/BaseCity.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/Records.h"

namespace varn {

namespace {

constexpr const char* kIdleTimer = "idle";
constexpr float kLongestRest = 5;                        // seconds
constexpr float kShortestSleep = 10, kLongestSleep = 15; // of a dome that is shut
constexpr float kPercentTurningHome = 20;
constexpr float kTraitBelowTop = 150;
constexpr int kDomeZ = 1, kMarkZ = 2;

} // namespace

bool DefenceBuildingUnit::initKind()
{
    if (!isBeingBuilt()) idleAfter(0, kLongestRest);
    initPowerNode();
    return true;
}

// The power mark was removed with the other children, so its pointer must go too, and a pending
// turn must not reach the new picture.
void DefenceBuildingUnit::clearData()
{
    BuildingUnit::clearData();
    m_powerNode = nullptr;
    stopIdling();
}

bool DefenceBuildingUnit::isBeingBuilt() const
{
    return getBuildingState() == BuildingStatus::UnderConstruction || getBuildingState() == BuildingStatus::Upgrading;
}

// A random rest within the limits, after which updateAction runs, in a DomeUnit its own version.
void DefenceBuildingUnit::idleAfter(float shortest, float longest)
{
    scheduleOnce([this](float) { updateAction(); }, CalculateUtil::Random(shortest, longest), kIdleTimer);
}

void DefenceBuildingUnit::stopIdling()
{
    unschedule(kIdleTimer);
    unscheduleUpdate();
}

void DefenceBuildingUnit::updateAction() { turnTo(CalculateUtil::Random(0, 360)); }

void DefenceBuildingUnit::turnComplete()
{
    BuildingUnit::turnComplete();
    idleAfter(0, kLongestRest);
}

// The base goes first, since the status is read after it. Outside construction the turning starts
// again at once, without a rest.
void DefenceBuildingUnit::showCountDown(const msg::DBuildingWorker& worker)
{
    BuildingUnit::showCountDown(worker);
    if (isBeingBuilt()) stopIdling();
    else updateAction();
}

void DefenceBuildingUnit::initPowerNode()
{
    // Gives null for a building without a record as well as for a record of another kind; neither
    // gets marks.
    const auto* defence = dynamic_cast<const DefenceData*>(getData());
    if (!defence) return;
    setPowerLevel(defence->strengthenLevel, defence->strengthenTime.left());
    showTrait(defence->id);
}

// The remaining time alone decides; the level is not used. The mark is made when first needed and
// afterwards just shown or hidden.
void DefenceBuildingUnit::setPowerLevel(int32_t, int64_t timeLeft)
{
    if (timeLeft > 0) BuildingDisplays::hang(m_powerNode, "csd/building/building_ui_power.csb", this, {}, kMarkZ);
    BuildingDisplays::show(m_powerNode, timeLeft > 0);
}

void DefenceBuildingUnit::showTrait(int64_t id)
{
    if (!m_city) return;
    const engine::ScriptDict question = {{"buildingId", std::to_string(id)}, {"cityType", static_cast<int>(m_city->getCityType())}};
    auto* badge = dynamic_cast<engine::Node*>(ScriptEventManager::Instance()->dispatchEventCallback("BUILDING_TRAIT", question));
    BuildingDisplays::Sign& holder = displays().trait;
    // A badge already hung stays, and the new answer is dropped; clearData resets the holder, so a
    // rebuilt unit takes a fresh one.
    if (!badge || holder) return;
    holder = engine::Node::create();
    holder->setPositionY(headHeight() - kTraitBelowTop);
    holder->addChild(badge);
    addChild(holder, kMarkZ);
}

// ---- The dome

bool DomeUnit::initKind()
{
    if (!getData()) return true;
    // m_domeName still holds the image from before the rebuild. If it differs, the dome counts as
    // open so that closeDome will run: the old one shuts, then actionComplete takes the new name
    // and opens it.
    m_bNewImage = !m_domeName.empty() && m_domeName != m_conf.image;
    m_bOpen = m_bNewImage;
    if (isUIHidden()) showDome(ActorAction::IDLE1);
    else if (m_bNewImage) closeDome();
    else if (isCounting(CountdownType::Build)) showDome(ActorAction::IDLE1);
    else openDome();
    initPowerNode();
    return true;
}

void DomeUnit::clearData()
{
    // Noted before init loads the next configuration, as initKind compares the two.
    m_domeName = m_conf.image;
    DefenceBuildingUnit::clearData();
    m_domeAnim = nullptr;
}

bool DomeUnit::showsDome() const { return m_domeAnim && m_domeAnim->isVisible(); }

// The dome's animation stands in for the building's own.
void DomeUnit::showDome(int action)
{
    if (!m_actor) return;
    if (m_domeName.empty()) m_domeName = m_conf.image;
    if (m_domeAnim) {
        m_domeAnim->setDataById(m_domeName + "_zk", false);
    } else {
        m_domeAnim = ActorAnimation::create(m_domeName + "_zk");
        addChild(m_domeAnim, kDomeZ);
        // Done once per animation node; the branch above reuses the node and its listener.
        hearEndsOf(*m_domeAnim);
    }
    // Set when opening starts, not when it ends, so a second openDome meanwhile does nothing.
    m_bOpen = action == ActorAction::OPEN;
    m_bAnimating = action != ActorAction::IDLE1;
    unscheduleUpdate();
    m_actor->setVisible(false);
    m_domeAnim->setVisible(true);
    m_domeAnim->doAction(action);
}

void DomeUnit::openDome()
{
    if (m_bOpen || !m_actor) return;
    // Brings the building to its rest facing before the dome covers it, as that is how it
    // reappears when OPEN ends.
    m_actor->doTurn(kRestFacing);
    showDome(ActorAction::OPEN);
}

void DomeUnit::closeDome()
{
    if (m_bOpen) showDome(ActorAction::CLOSE);
}

void DomeUnit::actionComplete(int action)
{
    if (isUIHidden()) return;
    DefenceBuildingUnit::actionComplete(action);
    if (!m_domeAnim || (action != ActorAction::OPEN && action != ActorAction::CLOSE)) return;
    m_bAnimating = false;
    if (action == ActorAction::OPEN) {
        m_actor->setVisible(true);
        m_domeAnim->setVisible(false);
        idleAfter(0, kLongestRest);
    } else if (std::exchange(m_bNewImage, false)) {
        m_domeName = m_conf.image;
        openDome();
    } else {
        idleAfter(kShortestSleep, kLongestSleep);
    }
}

// Leaving early sets no new timer; the end of an animation or disableDrag starts the circle again.
// About one time in five it turns to kRestFacing, and the call after that turn and its rest shuts
// the dome. After the sleep the dome is showing, so the next call opens it.
void DomeUnit::updateAction()
{
    if (isUIHidden() || m_bAnimating || isCounting(CountdownType::Build) || !m_domeAnim) return;
    if (showsDome()) return openDome();
    if (std::exchange(m_bTurnedHome, false)) return closeDome();
    m_bTurnedHome = CalculateUtil::Random(0, 100) <= kPercentTurningHome;
    if (m_bTurnedHome) turnTo(kRestFacing);
    else DefenceBuildingUnit::updateAction();
}

void DomeUnit::setState(int32_t status)
{
    DefenceBuildingUnit::setState(status);
    if (status == BuildingStatus::UnderConstruction || status == BuildingStatus::Upgrading) closeDome();
}

// Cancels the pending rest or sleep and opens a shut dome at once, unless a build is counting.
void DomeUnit::enableDrag()
{
    DefenceBuildingUnit::enableDrag();
    unschedule(kIdleTimer);
    if (!isUIHidden() && showsDome() && !isCounting(CountdownType::Build)) openDome();
}

void DomeUnit::disableDrag()
{
    DefenceBuildingUnit::disableDrag();
    if (!isUIHidden()) idleAfter(0, kLongestRest);
}

void DomeUnit::setUIVisible(bool visible)
{
    DefenceBuildingUnit::setUIVisible(visible);
    if (visible) return;
    stopIdling();
    showDome(ActorAction::IDLE1);
}

} // namespace varn
