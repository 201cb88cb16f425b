#include "game/ui/touch/InteractLayer.h"

#include "engine/script/Binder.h"
#include "game/model/Tutorial.h"
#include "game/core/layer/ViewSizeManager.h"

namespace varn {

namespace {

constexpr float kDragStart = 5; // points that a tap may move
constexpr float kLongTap = 1;   // seconds
constexpr const char* kLongTapTimer = "longTap";
constexpr float kSamePoint = 0.00001f;

} // namespace

// As large as its content, not as the window.
bool InteractLayer::init()
{
    addMultiTouchEvent();
    return true;
}

// ---- Scale

void InteractLayer::setScaleRange(const engine::Vec2& range) { m_scaleRange = range; }

void InteractLayer::setDragData(float width, float height, float x, float y, float scale)
{
    m_content = {x, y, width, height};
    const engine::Size view = ViewSizeManager::Instance()->getDesignSize();
    setDragData(engine::Rect(view.width - (width + x) * scale, view.height - (height + y) * scale, width * scale - view.width,
                             height * scale - view.height),
                m_content);
}

void InteractLayer::setScale(float scale)
{
    if (scale == this->scale()) return;
    scale = std::min(std::max(scale, m_scaleRange.x), m_scaleRange.y);
    DragLayer::setScale(scale);
    setDragData(m_content.width, m_content.height, m_content.x, m_content.y, scale);
}

// ---- One finger

bool InteractLayer::onDragBegan(engine::Touch* touch, engine::Event* event)
{
    if (!touch || !isInRect(touch->location())) return false;
    m_tapCandidate = true;
    m_beginTouch = touch->location();
    armLongTap(touch, event);
    return true;
}

void InteractLayer::onDragMove(engine::Touch* touch, engine::Event* event)
{
    if (!touch) return;
    if (m_dragging) {
        if (m_dragByHandlers && m_dragMovedFunc) m_dragMovedFunc(touch, event);
        else DragLayer::onDragMove(touch, event);
        return;
    }
    if (m_beginTouch.distance(touch->location()) <= kDragStart) return;
    m_dragging = m_dragByHandlers = m_dragBeganFunc && m_dragBeganFunc(touch, event);
    if (!m_dragging) DragLayer::onDragBegan(touch, event);
    m_tapCandidate = false;
    disarmLongTap();
}

void InteractLayer::onDragEnd(engine::Touch* touch, engine::Event* event)
{
    disarmLongTap(touch);
    if (std::exchange(m_tapCandidate, false)) {
        disarmLongTap();
        onTouched(touch, event);
    }
    if (m_dragByHandlers && m_dragEndedFunc) m_dragEndedFunc(touch, event);
    else DragLayer::onDragEnd(touch, event);
    m_dragging = m_dragByHandlers = false;
}

void InteractLayer::onDragCancel(engine::Touch* touch, engine::Event* event)
{
    disarmLongTap(touch);
    if (m_dragByHandlers && m_dragCancelledFunc) m_dragCancelledFunc(touch, event);
    else DragLayer::onDragCancel(touch, event);
    m_dragging = m_dragByHandlers = false;
}

void InteractLayer::onTouched(engine::Touch* touch, engine::Event* event)
{
    if (m_touchedFunc && m_touchedFunc(touch, event)) return;
    if (m_touchedFallbackFunc) m_touchedFallbackFunc(touch, event);
}

// The finger is still down, so lifting it reports a tap as well.
void InteractLayer::onLongTap(float)
{
    const engine::RefPtr<engine::Touch> touch = m_longTapTouch;
    if (m_longTapFunc && m_longTapFunc(touch, m_longTapEvent)) return;
    if (m_longTapFallbackFunc) m_longTapFallbackFunc(touch, m_longTapEvent);
}

void InteractLayer::armLongTap(engine::Touch* touch, engine::Event* event)
{
    m_longTapTouch = touch;
    m_longTapEvent = event;
    scheduleOnce([this](float dt) { onLongTap(dt); }, kLongTap, kLongTapTimer);
}

// With a touch, only when that one armed it.
void InteractLayer::disarmLongTap(const engine::Touch* touch)
{
    if (!touch || touch == m_longTapTouch) unschedule(kLongTapTimer);
}

// ---- Several fingers

void InteractLayer::addTouch(const Touches& touches)
{
    for (const engine::Touch* touch : touches) m_touchPoints[touch->id()] = touch->location();
}

bool InteractLayer::removeTouch(const Touches& touches)
{
    size_t removed = 0;
    for (const engine::Touch* touch : touches) removed += m_touchPoints.erase(touch->id());
    return removed > 0;
}

void InteractLayer::doMultiTouchesBegan(const Touches& touches, engine::Event* event)
{
    if (m_bLocked || touches.empty()) return;
    addTouch(touches);
    if (m_touchPoints.size() == 1) onDragBegan(touches.front(), event);
    else if (m_touchPoints.size() == 2) onMultiTouchesBegan();
    else doMultiTouchesCancelled(touches, nullptr);
}

// A third finger is left alone until one of the two others is lifted.
void InteractLayer::doMultiTouchesMoved(const Touches& touches, engine::Event* event)
{
    if (m_bLocked || Tutorial::locksScreen()) return;
    Touches followed;
    for (engine::Touch* touch : touches) {
        if (m_touchPoints.size() >= 2 && !m_touchPoints.contains(touch->id())) continue;
        m_touchPoints[touch->id()] = touch->location();
        followed.push_back(touch);
    }
    if (followed.empty()) return;
    if (m_touchPoints.size() == 1) onDragMove(followed.front(), event);
    else onMultiTouchesMoved();
}

bool InteractLayer::letGo(const Touches& touches)
{
    const bool followed = removeTouch(touches);
    for (const engine::Touch* touch : touches) disarmLongTap(touch);
    return !m_bLocked && (followed || (m_touchPoints.empty() && !touches.empty()));
}

void InteractLayer::doMultiTouchesEnded(const Touches& touches, engine::Event* event)
{
    if (!letGo(touches)) return;
    if (m_touchPoints.size() == 1) onMultiTouchesEnded();
    else onDragEnd(touches.front(), event);
}

void InteractLayer::doMultiTouchesCancelled(const Touches& touches, engine::Event* event)
{
    if (!letGo(touches)) return;
    if (m_touchPoints.size() == 1) onMultiTouchesCancelled();
    else onDragCancel(touches.front(), event);
}

void InteractLayer::setLocked(bool locked)
{
    m_bLocked = locked;
    forgetTouches();
    clearDragInertance();
}

void InteractLayer::forgetTouches()
{
    clearMultiTouches();
    m_tapCandidate = false;
    onDragCancel(nullptr, nullptr);
}

// ---- Pinching

void InteractLayer::onMultiTouchesBegan()
{
    if (m_touchPoints.size() < 2) return;
    const auto& [first, a] = *m_touchPoints.begin();
    const auto& [second, b] = *std::next(m_touchPoints.begin());
    const float distance = a.distance(b);
    const bool apart = distance >= kSamePoint;
    const engine::Vec2 center = apart ? (a + b) * 0.5f : a;
    m_pinch = {first, second, apart ? distance : 1, scale(), center, toNode(center), position()};
    clearDragInertance();
}

// What was between the fingers stays between them.
void InteractLayer::onMultiTouchesMoved()
{
    if (m_touchPoints.size() < 2) return;
    const auto& [first, a] = *m_touchPoints.begin();
    const auto& [second, b] = *std::next(m_touchPoints.begin());
    if (first != m_pinch.first || second != m_pinch.second) onMultiTouchesBegan();
    const engine::Vec2 center = (a + b) * 0.5f;
    setScale(a.distance(b) / m_pinch.distance * m_pinch.scale);
    setDragPosition(center - m_pinch.center + m_pinch.position + m_pinch.centerInLayer * (m_pinch.scale - scale()));
    clearDragInertance();
    m_tapCandidate = false;
}

// The finger that stays goes on as if it had just come.
void InteractLayer::onMultiTouchesEnded()
{
    m_dragging = false;
    m_pinch.first = m_pinch.second = -1;
    for (const auto& [finger, point] : m_touchPoints) {
        if (!isInRect(point)) continue;
        m_tapCandidate = true;
        m_beginTouch = point;
        break;
    }
    clearDragInertance();
}

static const auto layerBinding =
    engine::ScriptClass<InteractLayer>("varnui", "varn.InteractLayer")
        .base<DragLayer>()
        .fn<[] { return InteractLayer::create(); }>("create")
        .fn<&InteractLayer::init>("init")
        .fn<&InteractLayer::isLocked>("isLocked")
        .fn<&InteractLayer::clearMultiTouches2Lua>("clearMultiTouches2Lua")
        .fn<&InteractLayer::onTouched>("onTouched")
        .fn<&InteractLayer::onLongTap>("onLongTap")
        .fn<[](InteractLayer& self) { self.onMultiTouchesBegan(); }>("onMultiTouchesBegan")
        .fn<[](InteractLayer& self) { self.onMultiTouchesMoved(); }>("onMultiTouchesMoved")
        .fn<[](InteractLayer& self) { self.onMultiTouchesEnded(); }>("onMultiTouchesEnded")
        .fn<[](InteractLayer& self) { self.onMultiTouchesCancelled(); }>("onMultiTouchesCancelled")
        .fn<engine::overload<const engine::Rect&, const engine::Rect&>(&DragLayer::setDragData),
            engine::overload<float, float, float, float, float>(&InteractLayer::setDragData)>("setDragData")
        .fn<&InteractLayer::setScaleRange>("setScaleRange");

} // namespace varn
