/*
 * Advances a value along an easing curve and applies it to one property of a node, or hands it to
 * a callback. The base class keeps the clock, the callbacks and the completion flag; its process
 * turns elapsed time into progress for the virtual updateTween, where the node variant
 * interpolates between its stored ends. The duration has to be set by init before the first step,
 * which the from-to methods do as their last act. Both classes are bound for the scripts at the
 * end.
 */
#include "game/core/node/Tweener.h"

#include "engine/base/Easing.h"
#include "engine/script/Binder.h"

namespace varn {

using engine::Node;
using engine::Vec3;

namespace {

// Callbacks may replace themselves.
template <class... Args>
void tell(std::function<void(Args...)> callback, Args... args)
{
    if (callback) callback(args...);
}

} // namespace

// Leaves callbacks, name and target alone, so a tween started anew reports to the same listeners.
void Tweener::init(float duration, int easing)
{
    m_easing = easing;
    m_duration = duration;
    m_elapsed = 0;
    m_complete = false;
}

// Each callback may stop this tween, start it anew or drop it. It counts as complete before the last ones run, so
// that a stop within them does not begin them again.
void Tweener::process(float dt)
{
    // Keeps the object alive when a callback drops the last other reference; members are still
    // read after the callbacks.
    const engine::RefPtr<Tweener> self(this);
    m_complete = m_complete || hasLostTarget();
    if (m_complete) return;
    m_elapsed += dt;
    const float progress = m_elapsed / m_duration;
    // Written as a negation so that NaN ends the tween too: duration 0 with dt 0 gives 0/0, which
    // is not less than 1. Duration 0 with a positive dt gives infinity and ends in the first step.
    if (!(progress < 1)) {
        m_complete = true;
        tell(m_onUpdate, 1.0f);
        updateTween(1);
        tell(m_onComplete);
        return;
    }
    const float eased = engine::ease(m_easing, progress);
    tell(m_onUpdate, eased);
    // The update callback may have stopped the tween with a jump to the end; applying this step
    // would then pull the node back from its end value.
    if (!m_complete) updateTween(eased);
}

void Tweener::stop(bool jumpToEnd)
{
    if (m_complete) return;
    const engine::RefPtr<Tweener> self(this);
    m_complete = true;
    if (!jumpToEnd || hasLostTarget()) return;
    updateTween(1);
    tell(m_onUpdate, 1.0f);
    tell(m_onComplete);
}

// There is one callback of each kind: a second call replaces the first, and an empty function
// removes it. Returning the tween allows chaining.
Tweener* Tweener::onComplete(std::function<void()> callback)
{
    m_onComplete = std::move(callback);
    return this;
}

Tweener* Tweener::onUpdate(std::function<void(float)> callback)
{
    m_onUpdate = std::move(callback);
    return this;
}

Tweener* Tweener::onTween(std::function<void(float, float, float)> callback)
{
    m_onTween = std::move(callback);
    return this;
}

void Tweener::tellTween(float from, float to, float value) const { tell(m_onTween, from, to, value); }

// For properties with a single value. With Position the y would be set to 0, since just x is
// filled in here.
void NodeTweener::tweenFromTo(TweenProperty property, float from, float to, float duration, int easing)
{
    m_property = property;
    m_from = {from, 0, 0};
    m_to = {to, 0, 0};
    init(duration, easing);
}

void NodeTweener::tweenPosFromTo(const engine::Vec2& from, const engine::Vec2& to, float duration, int easing)
{
    m_property = TweenProperty::Position;
    m_from = {from.x, from.y, 0};
    m_to = {to.x, to.y, 0};
    init(duration, easing);
}

void NodeTweener::tweenPos3FromTo(const Vec3& from, const Vec3& to, float duration, int easing)
{
    m_property = TweenProperty::Position3D;
    m_from = from;
    m_to = to;
    init(duration, easing);
}

void NodeTweener::updateTween(float value)
{
    // Ends exactly where it should.
    const auto between = [value](float from, float to) { return value == 1 ? to : from + (to - from) * value; };
    // From 10 to 30, a value of 0.25 gives 15. Nothing clamps the value, so a curve that leaves 0
    // to 1 goes past the ends.
    const float x = between(m_from.x, m_to.x);
    // Reported ahead of the node check, so that a tween made without a node still tells its
    // callback.
    if (m_property == TweenProperty::None) tellTween(m_from.x, m_to.x, value);
    // Fetched after the callback above, which may have destroyed the node.
    Node* node = m_target;
    if (!node) return;
    // Z has no setter of its own here, so x and y are written back as they are now; another tween
    // may be moving them.
    const Vec3 now = node->position3D();
    switch (m_property) {
    case TweenProperty::None: break;
    case TweenProperty::Position: node->setPosition(x, between(m_from.y, m_to.y)); break;
    case TweenProperty::Position3D: node->setPosition3D({x, between(m_from.y, m_to.y), between(m_from.z, m_to.z)}); break;
    case TweenProperty::X: node->setPositionX(x); break;
    case TweenProperty::Y: node->setPositionY(x); break;
    case TweenProperty::Z: node->setPosition3D({now.x, now.y, x}); break;
    case TweenProperty::Scale: node->setScale(x); break;
    case TweenProperty::ScaleX: node->setScaleX(x); break;
    case TweenProperty::ScaleY: node->setScaleY(x); break;
    case TweenProperty::ScaleZ: node->setScaleZ(x); break;
    }
}

static const auto tweenerBinding =
    engine::ScriptClass<Tweener>("varntween", "varn.Tweener")
        .fn<&Tweener::init>("init")
        .fn<&Tweener::process>("process")
        .fn<&Tweener::stop>("stop")
        .fn<&Tweener::updateTween>("updateTween")
        .fn<&Tweener::isComplete>("isComplete")
        .fn<&Tweener::onComplete>("onComplete")
        .fn<&Tweener::onUpdate>("onUpdate")
        .fn<&Tweener::onTween>("onTween")
        .fn<&Tweener::setName>("setName")
        .fn<&Tweener::getName>("getName");

// A tween that a script makes with "new" is not handed to a manager here, so it advances only when
// its process is called.
static const auto nodeTweenerBinding =
    engine::ScriptClass<NodeTweener>("varntween", "varn.NodeTweener")
        .base<Tweener>()
        .fn<[](Node* node) { return engine::Shared<NodeTweener>{engine::RefPtr<NodeTweener>::adopt(new NodeTweener(node))}; }>("new")
        .fn<&NodeTweener::getTarget>("getTarget")
        .fn<&NodeTweener::tweenFromTo>("tweenFromTo")
        .fn<&NodeTweener::tweenPosFromTo>("tweenPosFromTo")
        .fn<&NodeTweener::tweenPos3FromTo>("tweenPos3FromTo");

} // namespace varn
