// A change over time along a curve: of one property of a node, or only reported to a callback.
//
// The manager holds a tween while it runs, and so does whoever keeps the returned pointer: a RefPtr natively,
// the scripts as long as they refer to it.
#pragma once

#include "engine/node/Node.h"

#include <cstdint>
#include <functional>
#include <string>

namespace varn {

class Tweener : public engine::Object {
public:
    // Also starts a finished tween anew.
    void init(float duration, int easing);
    // Jumping to the end sets the end values and tells the callbacks.
    void stop(bool jumpToEnd);
    virtual void updateTween(float value) = 0;
    void process(float dt);
    // True from the last step on, also within its callbacks.
    bool isComplete() const { return m_complete; }

    Tweener* onComplete(std::function<void()> callback);
    // With the eased progress, before the step is applied.
    Tweener* onUpdate(std::function<void(float)> callback);
    // From, to and the eased progress, for TweenProperty::None.
    Tweener* onTween(std::function<void(float, float, float)> callback);

    void setName(const std::string& name) { m_name = name; }
    const std::string& getName() const { return m_name; }

protected:
    ~Tweener() override = default;
    void tellTween(float from, float to, float value) const;
    virtual bool hasLostTarget() const { return false; }

private:
    std::function<void()> m_onComplete;
    std::function<void(float)> m_onUpdate;
    std::function<void(float, float, float)> m_onTween;
    float m_duration = 0;
    float m_elapsed = 0;
    int m_easing = 0;
    bool m_complete = false;
    std::string m_name;
};

// What a tween changes on its node; the scripts use the numbers.
enum class TweenProperty : int32_t { None, Position, Position3D, X, Y, Z, Scale, ScaleX, ScaleY, ScaleZ };

// Ends without a word when its node dies.
class NodeTweener : public Tweener {
public:
    explicit NodeTweener(engine::Node* node) : m_target(node), m_hasTarget(node != nullptr) {}

    engine::Node* getTarget() const { return m_target; }
    void tweenFromTo(TweenProperty property, float from, float to, float duration, int easing);
    void tweenPosFromTo(const engine::Vec2& from, const engine::Vec2& to, float duration, int easing);
    void tweenPos3FromTo(const engine::Vec3& from, const engine::Vec3& to, float duration, int easing);

    void updateTween(float value) override;

private:
    bool hasLostTarget() const override { return m_hasTarget && !m_target; }

    engine::WeakPtr<engine::Node> m_target;
    bool m_hasTarget;
    TweenProperty m_property = TweenProperty::None;
    // A single value lies in x.
    engine::Vec3 m_from, m_to;
};

} // namespace varn
