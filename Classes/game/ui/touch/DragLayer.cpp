#include "game/ui/touch/DragLayer.h"

#include "engine/base/Clock.h"
#include "engine/script/Binder.h"

namespace varn {

namespace {

constexpr float kMaxSpeed = 25; // points a frame
constexpr float kStandstill = 0.1f;

float slowed(float speed) { return std::abs(speed) <= kStandstill ? 0 : speed; }

} // namespace

void DragLayer::setDragRange(const engine::Rect& range)
{
    m_dragRange = range;
    setDragPosition(position());
}

void DragLayer::setDragData(const engine::Rect& range, const engine::Rect& rect)
{
    setDragRect(rect);
    setDragRange(range);
}

void DragLayer::setDragBeginData(const engine::Vec2& touchPoint, const engine::Vec2& layerPosition)
{
    m_beginTouch = touchPoint;
    m_beginPosition = layerPosition;
}

// ---- The finger

bool DragLayer::onDragBegan(engine::Touch* touch, engine::Event*)
{
    if (!touch || !isInRect(touch->location())) return false;
    setDragBeginData(touch->location(), position());
    m_dragging = true;
    m_inertiaTouch = nullptr;
    if (m_inertia) {
        stopGliding();
        m_velocity = {};
        m_inertiaTouch = touch;
        m_previousPoint = m_lastPoint = toWorld(touch->location());
        m_lastMove = engine::now();
    }
    return true;
}

void DragLayer::onDragMove(engine::Touch* touch, engine::Event*)
{
    if (!m_dragging || !touch) return;
    const engine::Vec2 target = m_beginPosition + (touch->location() - m_beginTouch) * m_moveRate;
    if (m_inertia && touch == m_inertiaTouch) {
        m_lastMove = engine::now();
        track(*touch);
    }
    setDragPosition(target);
}

void DragLayer::onDragEnd(engine::Touch* touch, engine::Event*)
{
    m_dragging = false;
    const int64_t sinceMove = engine::now() - m_lastMove;
    if (m_inertia && touch && touch == m_inertiaTouch && sinceMove >= 0 && sinceMove <= m_releaseDelay) {
        track(*touch);
        m_velocity = m_lastPoint - m_previousPoint;
        if (std::abs(m_velocity.x) > m_startSpeed || std::abs(m_velocity.y) > m_startSpeed) glide();
    }
    m_inertiaTouch = nullptr;
}

void DragLayer::onDragCancel(engine::Touch*, engine::Event*)
{
    m_dragging = false;
    stopGliding();
}

// ---- Gliding

void DragLayer::track(const engine::Touch& touch)
{
    m_previousPoint = m_lastPoint;
    m_lastPoint = toWorld(touch.location());
}

void DragLayer::glide()
{
    const auto speed = [this](float v) { return std::clamp(v * m_speedFactor, -kMaxSpeed, kMaxSpeed); };
    m_velocity = {speed(m_velocity.x), speed(m_velocity.y)};
    m_gliding = true;
    ProcessManager::add(this);
}

void DragLayer::stopGliding()
{
    m_gliding = false;
    ProcessManager::remove(this);
}

void DragLayer::process(float)
{
    if (!m_inertia || !m_gliding) return;
    setDragPosition(position() + m_velocity);
    m_velocity = {slowed(m_velocity.x * m_damping), slowed(m_velocity.y * m_damping)};
    if (m_velocity == engine::Vec2()) stopGliding();
}

void DragLayer::setDragWithInertance(bool on)
{
    m_inertia = on;
    if (on) return;
    m_inertiaTouch = nullptr;
    stopGliding();
}

void DragLayer::clearDragInertance()
{
    m_velocity = {};
    m_inertiaTouch = nullptr;
    stopGliding();
}

void DragLayer::setInertance(float startSpeed, float speedFactor, int releaseDelayMs, float damping)
{
    m_startSpeed = startSpeed;
    m_speedFactor = speedFactor;
    m_releaseDelay = releaseDelayMs;
    m_damping = damping;
}

static const auto layerBinding =
    engine::ScriptClass<DragLayer>("varnui", "varn.DragLayer")
        .base<GameLayer>()
        .fn<[] { return DragLayer::create(); }>("create")
        .fn<&DragLayer::isInRect>("isInRect")
        .fn<&DragLayer::onDragBegan>("onDragBegan")
        .fn<&DragLayer::onDragMove>("onDragMove")
        .fn<&DragLayer::onDragEnd>("onDragEnd")
        .fn<&DragLayer::onDragCancel>("onDragCancel")
        .fn<&DragLayer::process>("process")
        .fn<&DragLayer::setDragBeginData>("setDragBeginData")
        // A size reads as a rectangle at (0, 0).
        .fn<engine::overload<const engine::Rect&, const engine::Rect&>(&DragLayer::setDragData)>("setDragData")
        .fn<&DragLayer::setDragPosition>("setDragPosition")
        .fn<&DragLayer::setDragRange>("setDragRange")
        .fn<&DragLayer::setDragRect>("setDragRect")
        .fn<&DragLayer::setDragSize>("setDragSize")
        .fn<&DragLayer::setDragWithInertance>("setDragWithInertance")
        .fn<&DragLayer::clearDragInertance>("clearDragInertance")
        .fn<&DragLayer::setInertance>("setInertance")
        .fn<&DragLayer::setMoveRate>("setMoveRate")
        .inPlace<&DragLayer::validDragPosition>("validDragPosition");

} // namespace varn
