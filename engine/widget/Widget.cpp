#include "engine/widget/Widget.h"

#include "engine/base/Director.h"
#include "engine/render/PlainQuad.h"
#include "engine/widget/TouchGate.h"

#include <algorithm>

namespace engine {

static bool isIgnored(const Node* widget)
{
    for (const Node* node = widget->parent(); node; node = node->parent())
        if (const auto* gate = dynamic_cast<const TouchGate*>(node); gate && gate->ignoresTouches()) return true;
    return false;
}

Widget::Widget() { setAnchor({0.5f, 0.5f}); }

void Widget::setTouchEnabled(bool enabled)
{
    if (enabled == isTouchEnabled()) return;
    if (!enabled) {
        removeListener(m_touch);
        m_touch = nullptr;
        letGo();
        return;
    }
    m_touch = TouchListener::create();
    m_touch->swallow = m_swallow;
    m_touch->began = [this](Touch* touch, Event* event) { return onTouchBegan(touch, event); };
    m_touch->moved = [this](Touch* touch, Event* event) { onTouchMoved(touch, event); };
    m_touch->ended = [this](Touch* touch, Event* event) { onTouchEnded(touch, event); };
    m_touch->cancelled = [this](Touch* touch, Event* event) { onTouchCancelled(touch, event); };
    addListener(m_touch);
}

void Widget::setSwallowTouches(bool swallow)
{
    m_swallow = swallow;
    if (m_touch) m_touch->swallow = swallow;
}

// What is scaled to nothing cannot be hit.
bool Widget::hitTest(const Vec2& worldPoint) const
{
    const AffineTransform world = worldTransform();
    if (world.a * world.d == world.b * world.c) return false;
    return Rect({}, contentSize()).contains(world.inverted().apply(worldPoint));
}

bool Widget::isInSight(const Vec2& worldPoint) const
{
    for (const Node* node = parent(); node; node = node->parent())
        if (const auto* panel = dynamic_cast<const Panel*>(node); panel && panel->isClipping() && !panel->hitTest(worldPoint)) return false;
    return true;
}

int64_t Widget::meantPurpose(int64_t present) const
{
    constexpr int64_t kPause = 1200;
    for (const auto& [tap, purpose] : Director::instance().events().m_taps)
        if (tap->sinceLift() < kPause && hitTest(tap->startLocation())) return purpose;
    return present;
}

bool Widget::isResting() const
{
    if (m_rests && m_rests()) return true;
    const int64_t purpose = m_purpose ? m_purpose() : 0;
    return purpose && meantPurpose(purpose) != purpose;
}

bool Widget::isHeldBack() const { return m_ignored || isResting() || isIgnored(this); }

void Widget::setHighlighted(bool highlighted) { m_highlighted = highlighted; }

// The end of a touch that will not be heard of any more.
void Widget::letGo()
{
    if (std::exchange(m_pressed, false)) setHighlighted(false);
}

void Widget::onExit()
{
    letGo();
    Node::onExit();
}

bool Widget::onTouchBegan(Touch* touch, Event*)
{
    if (!touch || !isShown() || !hitTest(touch->location()) || !isInSight(touch->location())) return false;
    const RefPtr<Object> held = this;
    m_beganAt = m_endedAt = touch->location();
    m_spent = touch->isSpent();
    m_ignored = isIgnored(this);
    if (m_ignored) return true;
    m_pressed = true;
    if (const int64_t purpose = m_purpose ? m_purpose() : 0) {
        constexpr float kThumb = 100;
        const int64_t meant = meantPurpose(purpose);
        auto& taps = Director::instance().events().m_taps;
        std::erase_if(taps, [&](const auto& last) { return last.first->startLocation().distance(m_beganAt) < kThumb; });
        taps.emplace_back(touch, meant);
    }
    if (isAwake()) setHighlighted(true);
    tellParents(TouchPhase::Began, touch);
    tell(TouchPhase::Began);
    return true;
}

void Widget::onTouchMoved(Touch* touch, Event*)
{
    constexpr float kDrag = 30;
    if (!touch) return;
    if (touch->location().distance(touch->startLocation()) >= kDrag)
        Director::instance().events().m_taps.clear(); // he looks for something else
    const RefPtr<Object> held = this;
    if (isAwake()) setHighlighted(hitTest(touch->location()));
    tellParents(TouchPhase::Moved, touch);
    tell(TouchPhase::Moved);
}

void Widget::onTouchEnded(Touch* touch, Event*)
{
    if (!touch) return;
    const RefPtr<Object> held = this;
    m_endedAt = touch->location();
    const bool inside = isShown() && !isIgnored(this) && hitTest(m_endedAt);
    m_pressed = false;
    setHighlighted(false);
    tellParents(TouchPhase::Ended, touch);
    tell(inside ? TouchPhase::Ended : TouchPhase::Cancelled);
    if (inside && isAwake()) click();
}

void Widget::onTouchCancelled(Touch* touch, Event*)
{
    const RefPtr<Object> held = this;
    if (touch) m_endedAt = touch->location();
    m_pressed = false;
    setHighlighted(false);
    tellParents(TouchPhase::Cancelled, touch);
    tell(TouchPhase::Cancelled);
}

void Widget::click()
{
    const auto callback = m_click;
    if (callback) callback(this);
}

void Widget::tell(TouchPhase phase)
{
    if (!isAwake()) return;
    const auto callback = m_touchCallback;
    if (callback) callback(this, phase);
}

// A widget that does not swallow leaves the touch to those behind it, who then hear it themselves.
void Widget::tellParents(TouchPhase phase, Touch* touch)
{
    if (!m_swallow) return;
    for (RefPtr<Node> node = parent(); node; node = node->parent())
        if (auto* widget = dynamic_cast<Widget*>(node.get())) widget->onChildTouch(phase, this, touch);
}

void Widget::copyFrom(const Node& other)
{
    const auto& from = static_cast<const Widget&>(other);
    m_click = from.m_click;
    m_touchCallback = from.m_touchCallback;
    m_rests = from.m_rests;
    m_purpose = from.m_purpose;
    m_enabled = from.m_enabled;
    m_bright = from.m_bright;
    setSwallowTouches(from.m_swallow);
    setTouchEnabled(from.isTouchEnabled());
    Node::copyFrom(other);
}

void Panel::visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags)
{
    if (!m_clipping || !isVisible()) {
        Widget::visit(renderer, parentTransform, parentFlags);
        return;
    }
    renderer.beginClip();
    drawPlainQuad(renderer, parentTransform * localTransform(), contentSize());
    renderer.clipContent();
    Widget::visit(renderer, parentTransform, parentFlags);
    renderer.endClip();
}

void Panel::copyFrom(const Node& other)
{
    m_clipping = static_cast<const Panel&>(other).m_clipping;
    Widget::copyFrom(other);
}

} // namespace engine
