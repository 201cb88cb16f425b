/*
 * Takes one tutorial step after another through its states, driven by a timer. setData() drops the
 * step before, copies the new row and starts the tick; updateCustom() then has the manager look
 * for the target, and once the step is passed or forced it reports the end. Calls to the manager
 * and the tutorial can come back into setData() or remove the overlay, so dropLastStep() raises
 * m_turn for the callers further up to compare, and strong references keep the overlay alive
 * meanwhile. The watch for a stuck player and the overlay's place among the layers run on the
 * layout's timers and outlast the steps.
 */
#include "game/guide/NGuideModule.h"

#include "game/city/mainface/BuildingInfoModule.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/scene/City.h"
#include "game/config/ModuleId.h"
#include "game/core/base/StringUtil.h"
#include "game/core/layer/LayerManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/guide/GuideEvents.h"
#include "game/guide/GuideManager.h"
#include "game/guide/MovieCsbPlayer.h"
#include "game/guide/PlotModule.h"

#include <algorithm>

namespace varn {

namespace {

constexpr const char* kTick = "NGuideModuleSC";
constexpr float kTickSeconds = 0.1f;
constexpr float kWatchSeconds = 0.5f, kPatienceSeconds = 20;
// With 32 calls of setData() already nested, the next start is put off by a tick, which lets the
// stack unwind.
constexpr int kMostStepsAtOnce = 32;

bool isOpenDialog(const engine::Node* node)
{
    const auto* module = dynamic_cast<const BaseUIModule*>(node);
    return module && !module->isLeaving() && module->isShown() && module->getModuleType() != BaseUIModule::kNoType &&
           module->getModuleType() != ModuleId::Wait;
}

} // namespace

PANEL(NGuideModule, "csd/tutorial/nguide.csb")
{
    setName("guide");
    root.visible("size", false);
    m_films = MovieCsbPlayer::create();
    DisplayUtil::AddChild(this, m_films);
    ViewSizeManager::DoLayout(root.node());
    ViewSizeManager::DoLayout(root.node("panel_stop"));
    root.click("btn_pass", [this] {
        if (m_step) GuideManager::Instance()->endGuide(m_step->sn, true);
        else GuideManager::Instance()->removeGuide();
    });
    ClearView();
    listenToTouches();
    // On the layout, since the overlay's own timers end with each step.
    root.node()->schedule([this](float) { watchForDeadEnd(kWatchSeconds); }, "deadEnd", kWatchSeconds);
    root.node()->schedule([this](float) { takePlace(); }, "place");
    listen(Event::StoryOver, &NGuideModule::onStoryOver);
    joinBus();
}

// The arrow may hang beside its target.
NGuideModule::~NGuideModule()
{
    if (m_arrow) m_arrow->removeFromParent();
}

void NGuideModule::remove()
{
    // Raises m_turn too, so that a setData() still running further up starts no timers or shows.
    dropLastStep();
    clearEvent();
    removeFromParent();
}

// ---- A step's life

void NGuideModule::setData(int32_t sn)
{
    const auto* row = rowOf<ConfGuide>(sn);
    // An unknown number leaves the present step as it is.
    if (!row) return;
    const engine::RefPtr<NGuideModule> held = this;
    dropLastStep();
    m_step = *row;
    m_about = StepTarget(*row);
    // Steps that start one another in a circle go on with the next tick.
    if (m_stepsAtOnce >= kMostStepsAtOnce) return after(kTickSeconds, kTick, [sn] { Tutorial::start(sn); });

    ++m_stepsAtOnce;
    // Taken after dropLastStep() has raised it; a difference from here on means that another step
    // has moved in or the overlay was removed.
    const uint32_t turn = m_turn;
    prepareCity();
    if (const std::optional<int32_t> instead = turn == m_turn ? stepInstead() : std::nullopt) Tutorial::start(*instead);
    // If the turn has changed, the timers and shows now belong to another step, and this one must
    // not add its own.
    if (turn == m_turn) {
        dressScreens();
        schedule([this](float) { updateCustom(); }, kTick, kTickSeconds);
        startTimers();
        startShows();
    }
    --m_stepsAtOnce;
}

// Nothing of it may act on the next one.
void NGuideModule::dropLastStep()
{
    ++m_turn;
    unscheduleAll();
    stopAllActions();
    releaseWidget();
    ClearView();
    // stop() dispatches no FilmOver, so a film that is cut off does not count as seen.
    if (m_films) m_films->stop();
    if (auto* story = dynamic_cast<PlotModule*>(m_target.get())) story->remove();
    m_target = nullptr;
    m_hadTarget = m_beganOnTarget = false;
    m_finger = nullptr;
    m_state = State::Waiting;
}

void NGuideModule::setTarget(engine::Node* target)
{
    m_target = target;
    // The weak pointer turns null by itself when the node dies; this flag tells a target that was
    // lost from one that was never there.
    m_hadTarget = target != nullptr;
    if (auto* buttons = dynamic_cast<BuildingInfoModule*>(ModuleManager::Instance()->getBuildingInfoModule()))
        buttons->updateButtonLayout();
    City* city = City::shown();
    if (!m_step || m_step->autoMove.empty() || !city || city->isLocked()) return;
    if (const BuildingUnit* unit = city->getBuildingByConfId(StringUtil::ParseInt(m_step->autoMove))) city->moveToPos(unit->position());
}

// A list that is filled anew, or a building that the server has described again, has other nodes; a button may be withdrawn.
bool NGuideModule::hasLostTarget() const { return m_hadTarget && (!m_target || !m_target->isOnStage() || !m_target->isShown()); }

void NGuideModule::updateCustom()
{
    const engine::RefPtr<NGuideModule> held = this;
    GuideManager& manager = *GuideManager::Instance();
    if (m_state == State::Ready && isShown() && hasLostTarget()) {
        // The switch below sees the new state, so the search begins again within this same tick.
        m_state = State::Waiting;
        ClearView();
    }
    switch (m_state) {
    case State::Waiting:
        // The state is read again after the call, so that a step passed during it is not set back
        // to Ready.
        if (manager.setupGuide(this) && m_state == State::Waiting) doReady();
        break;
    case State::Ready: break;
    case State::Passed:
    case State::Forced:
        if (m_state == State::Passed && Tutorial::leads()) setSwallowing(true);
        // Before endGuide(), which may start the next step: that one schedules its tick under the
        // same key, and unscheduling afterwards would stop it.
        unschedule(kTick);
        manager.endGuide(m_step->sn, m_state == State::Forced);
        break;
    }
}

void NGuideModule::doReady()
{
    // An idle building step that is set up without a target has nothing to point at, so the next
    // tick ends it as forced.
    m_state = kind() == StepKind::IdleBuilding && !m_target ? State::Forced : State::Ready;
    showArrow();
}

void NGuideModule::pass()
{
    // Only marks the step; the next tick, up to 0.1 seconds later, reports it to the manager.
    m_state = State::Passed;
    // Who is led back again and again does not get on.
    if (!GuideModel::Instance()->isFinished(m_step->sn)) m_secondsStuck = 0;
    ClearView();
    // Its timer ends with it, and the battle must not stay as it is.
    if (kind() == StepKind::BattlePause) switchBattlePause();
}

void NGuideModule::onStoryOver()
{
    if (kind() != StepKind::Story) return;
    // Forgotten here, so that dropLastStep() does not call remove() on a story that is already
    // over.
    m_target = nullptr;
    pass();
}

void NGuideModule::letTouchesThrough()
{
    setSwallowing(false);
    ClearView();
}

// Above all, but for what the player has to read or to answer first.
void NGuideModule::takePlace() { parent()->setLocalZ(LayerManager::TopLayer()->localZ() + (isBelowDialog() ? -1 : 1)); }

bool NGuideModule::isBelowDialog() const
{
    const std::vector<engine::Node*>& onTop = LayerManager::TopLayer()->children();
    // Searched from the back, so the last open dialog among the children is the one that counts.
    const auto dialog = std::find_if(onTop.rbegin(), onTop.rend(), isOpenDialog);
    if (dialog == onTop.rend()) return false;
    const engine::Node* holder = m_target;
    while (holder && holder != *dialog) holder = holder->parent();
    // Null when the climb from the target never met the dialog, and also when there is no target.
    // With the top layer at 100, takePlace() then puts the overlay at 99 instead of 101.
    return !holder;
}

// Stories and films come to their ends by themselves.
void NGuideModule::watchForDeadEnd(float seconds)
{
    const bool entertains = dynamic_cast<PlotModule*>(m_target.get()) || (m_films && m_films->isVisible());
    // The count starts over whenever touches pass through or a show is on. At 0.5 seconds a check,
    // the fortieth in a row reaches 20 and brings up the button.
    m_secondsStuck = takesTouches() && !entertains ? m_secondsStuck + seconds : 0;
    root().visible("btn_pass", m_secondsStuck >= kPatienceSeconds);
}

void NGuideModule::ClearView()
{
    for (const char* part : {"dialog", "arrow_1", "arrow_2"}) root().visible(part, false);
    // The count is not reset here, so a button that is already offered outlasts the clearing.
    root().visible("btn_pass", m_secondsStuck >= kPatienceSeconds);
    if (const engine::RefPtr<engine::Node> arrow = std::exchange(m_arrow, nullptr)) arrow->removeFromParent();
}

engine::Rect NGuideModule::getTargetRect(const ConfGuide& step)
{
    const StepTarget about(step);
    const engine::Vec2 from = about.screenPoint(1), to = about.screenPoint(2);
    // Points (100, 200) and (300, 260) give a width of 200 and a height of 60. The second must not
    // lie below or left of the first, or the size turns negative.
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

} // namespace varn
