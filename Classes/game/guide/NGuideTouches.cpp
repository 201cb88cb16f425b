// The overlay's touch filter. It keeps the touches for itself and hands the one that is meant for the target on by
// hand: so the target hears it whatever lies above it, and nothing else does.
#include "engine/base/Log.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/city/scene/City.h"
#include "game/guide/NGuideModule.h"
#include "game/guide/PlotModule.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"

namespace varn {

using engine::Touch;
using engine::Vec2;
using engine::Widget;

namespace {

// Null unless the node is a building that a finger at that point can select.
BuildingUnit* buildingAt(engine::Node* node, const Vec2& point)
{
    // A null node, another kind of node, a city not on show or a module open over the main screen
    // all give null. Otherwise either of the building's two areas is enough.
    auto* unit = dynamic_cast<BuildingUnit*>(node);
    const bool isFree = unit && City::shown() && !ModuleManager::Instance()->isHaveModuleShowOnMainFace();
    return isFree && (unit->isInRect(point) || unit->isInBigRect(point)) ? unit : nullptr;
}

} // namespace

void NGuideModule::listenToTouches()
{
    m_listener = engine::TouchListener::create();
    m_listener->began = std::bind_front(&NGuideModule::onSceneTouchBegan, this);
    m_listener->moved = std::bind_front(&NGuideModule::onSceneTouchMoved, this);
    m_listener->ended = std::bind_front(&NGuideModule::onSceneTouchEnded, this);
    m_listener->cancelled = std::bind_front(&NGuideModule::onSceneTouchCancelled, this);
    m_pCSBNode->addListener(m_listener);
}

// Picks the one finger that counts for the step and, if it lands on the target, passes the press
// on. The result tells the engine whether the overlay claims the touch.
bool NGuideModule::onSceneTouchBegan(Touch* touch, engine::Event* event)
{
    engine::log("NGuideModule::onSceneTouchBegan====================");
    if (m_state != State::Ready) return claimsTouches();
    // A second finger is claimed but not remembered, so its moves and its end are ignored by the
    // handlers below.
    if (m_finger && m_finger->isDown()) return true;
    m_finger = touch;
    m_beganOnTarget = false;
    if (auto* widget = dynamic_cast<Widget*>(m_target.get()); widget && widget->hitTest(touch->location())) {
        setSwallowing(true);
        m_pressed = widget;
        m_beganOnTarget = widget->onTouchBegan(touch, event);
        // A widget that refuses the press must get no moves and no cancel later, so it is
        // forgotten.
        if (!m_beganOnTarget) m_pressed = nullptr;
    } else if (buildingAt(m_target, touch->location())) {
        // A building hears nothing yet. The press is only noted, and usesTarget selects the
        // building when the finger lifts.
        setSwallowing(true);
        m_beganOnTarget = true;
    }
    // Claimed even when the target was missed, so that the end of the touch arrives and checkClick
    // can pass a step that any tap passes.
    return true;
}

void NGuideModule::onSceneTouchMoved(Touch* touch, engine::Event* event)
{
    engine::log("NGuideModule::onSceneTouchMoved");
    if (touch == m_finger && m_pressed) m_pressed->onTouchMoved(touch, event);
}

void NGuideModule::onSceneTouchEnded(Touch* touch, engine::Event* event)
{
    engine::log("NGuideModule::onSceneTouchEnded::guideType:%d, status:%d", m_step ? m_step->type : 0, static_cast<int>(m_state));
    if (touch == m_finger) onBtn1(touch, event);
}

void NGuideModule::onSceneTouchCancelled(Touch* touch, engine::Event*)
{
    engine::log("NGuideModule::onSceneTouchCancelled");
    if (touch != m_finger) return;
    releaseWidget();
    // A step with lockScreen goes on swallowing; for others the swallowing that the press switched
    // on ends here.
    if (!m_step->lockScreen) setSwallowing(false);
}

void NGuideModule::releaseWidget()
{
    // m_pressed is emptied before the call, so a nested call finds nothing to cancel, and the
    // reference keeps the widget alive meanwhile. The widget gets null for both touch and event.
    if (const engine::RefPtr<Widget> widget = std::exchange(m_pressed, nullptr).get()) widget->onTouchCancelled(nullptr, nullptr);
}

// Ends the finger's touch: checkClick lets the target act and judges the tap, then pass ends the
// step. The order matters, since the target's own handler can already start another step.
void NGuideModule::onBtn1(Touch* touch, engine::Event* event)
{
    const engine::RefPtr<NGuideModule> held = this;
    // Compared again after checkClick. If the number has changed, this tap belonged to the earlier
    // step and must neither pass the new one nor alter its swallowing.
    const uint32_t turn = m_turn;
    const bool passes = m_state == State::Ready && !hasLostTarget() && checkClick(touch, event);
    // What the touch did may have started another step, which the player has not passed.
    if (turn != m_turn) return;
    // Does nothing after a completed click, because clicks has already emptied m_pressed.
    // Otherwise the widget would stay pressed.
    releaseWidget();
    if (passes) {
        engine::log("end guide.........................");
        pass();
    }
    if (!m_step->lockScreen) setSwallowing(false);
}

bool NGuideModule::checkClick(Touch* touch, engine::Event* event)
{
    engine::log("[NGuideModule::checkClick start]");
    // These kinds may have no target node, yet a tap just anywhere must not pass them.
    const bool hasOwnRule = kind() == StepKind::Rectangle || kind() == StepKind::Delay || m_about.isFilm();
    if (!m_hadTarget && !m_step->autoRun && !hasOwnRule) {
        engine::log("[NGuideModule::checkClick pass]");
        return true;
    }
    if (kind() == StepKind::Delay) engine::log("[NGuideModule::checkClick pass lockscreen: %d]", m_about.number(1));
    // "200;1" cannot be tapped away. Other delays go on to usesTarget and can pass only by a press
    // on their target.
    if (kind() == StepKind::Delay && m_about.number(1) == 1) return false;
    // A BattleMove goes on by its timer, and a PlotModule takes its own taps, so a tap here passes
    // neither.
    if (kind() == StepKind::BattleMove || dynamic_cast<PlotModule*>(m_target.get())) return false;
    if (usesTarget(touch, event)) return true;
    engine::log("[NGuideModule::checkClick false]");
    return false;
}

bool NGuideModule::usesTarget(Touch* touch, engine::Event* event)
{
    switch (kind()) {
    case StepKind::FirstSkill:
    case StepKind::SecondSkill:
    case StepKind::FirstTroop:
    case StepKind::BattleGroup: return usesBattleButton(touch->location());
    case StepKind::Rectangle: return tapsRectangle(touch->location());
    default: break;
    }
    // From here on the finger must have gone down on the target as well as lifted from it.
    if (!m_beganOnTarget) return false;
    // Held by reference, because the click may remove the widget from the screen while it is still
    // in use.
    if (const engine::RefPtr<Widget> widget = dynamic_cast<Widget*>(m_target.get())) return clicks(*widget, touch, event);
    const engine::RefPtr<BuildingUnit> unit = buildingAt(m_target, touch->location());
    if (!unit) return false;
    // A second touch would let it go, and a story has taken its buttons away.
    if (MainCityModel::Instance()->getCurrentSelectBuilding() == unit) City::shown()->touchUnit(nullptr);
    City::shown()->touchUnit(unit);
    return true;
}

// The battle presses the button itself. One that is used up keeps nobody waiting.
bool NGuideModule::usesBattleButton(const Vec2& point)
{
    const auto* button = dynamic_cast<Widget*>(m_target.get());
    if (!button) return false;
    // Returns before any position is tested, so a disabled button passes the step wherever the tap
    // falls.
    if (!button->isEnabled()) return true;
    if (!m_beganOnTarget || !button->hitTest(point)) return false;
    // Cancels the press so that the button does not act as well; the event below does its work.
    releaseWidget();
    if (Tutorial::leads()) setSwallowing(true);
    if (kind() == StepKind::BattleGroup) ResponderManager::dispatch(Event::GroupSelected, m_about.number(1));
    else ResponderManager::dispatch(Event::GuidedBattleButton, static_cast<int32_t>(kind()), m_about.number(1));
    return true;
}

// Only the point where the finger lifts counts. The battle is told the middle of the rectangle,
// not the finger's place: for corners 10,10 and 90,90 that is 50,50.
bool NGuideModule::tapsRectangle(const Vec2& point)
{
    const engine::Rect area = getTargetRect(*m_step);
    if (!area.contains(point)) return false;
    if (Tutorial::leads()) setSwallowing(true);
    ResponderManager::dispatch(Event::GuidedBattleTap, Vec2(area.midX(), area.midY()));
    return true;
}

bool NGuideModule::clicks(Widget& widget, Touch* touch, engine::Event* event)
{
    // After a slide off the widget m_pressed is still set, so onBtn1 cancels the press.
    if (!widget.hitTest(touch->location())) return false;
    engine::log("[NGuideModule::checkClick onTouchEnded]");
    // Emptied before the end is passed on, or onBtn1 would send the widget a cancel after its
    // click.
    m_pressed = nullptr;
    // Read before onTouchEnded, whose handlers may change it. A widget that is held back still
    // hears the touch, but the step does not pass.
    const bool acts = !widget.isHeldBack();
    if (!widget.isHighlighted()) widget.setHighlighted(true);
    widget.onTouchEnded(touch, event);
    return acts;
}

} // namespace varn
