// Changes over time, run by a node. An action may remove its node, or start and stop others, at any point.
#pragma once

#include "engine/base/Color.h"
#include "engine/base/Easing.h"
#include "engine/base/Geometry.h"
#include "engine/base/Object.h"

#include <functional>
#include <string>
#include <vector>

namespace engine {

class Node;
class SpriteFrame;

class Action : public Object {
public:
    static constexpr int kNoTag = -1;

    int tag() const { return m_tag; }
    void setTag(int tag) { m_tag = tag; }
    virtual bool hasTag(int tag) const { return tag != kNoTag && tag == m_tag; }
    Node* target() const { return m_target; }

    virtual void start(Node* target)
    {
        m_target = target;
        ++m_changes;
    }
    virtual void step(float dt) = 0;
    virtual bool isDone() const = 0;
    // Stays on its node, but has nothing to do until somebody tells it to and wakes the node.
    virtual bool isIdle() const { return false; }
    virtual void stop()
    {
        m_target = nullptr;
        ++m_changes;
    }
    // What the step that ended the action did not need of its time; the next one in a sequence begins with it.
    float timeLeft() const { return m_timeLeft; }

protected:
    // Differs when a callback has stopped the action or started it anew.
    unsigned changes() const { return m_changes; }
    void setTimeLeft(float seconds) { m_timeLeft = seconds; }

private:
    WeakPtr<Node> m_target;
    unsigned m_changes = 0;
    float m_timeLeft = 0;
    int m_tag = kNoTag;
};

// Goes from 0 to 1 in a given time; a length of 0 still delivers its end.
class TimedAction : public Action {
public:
    float duration() const { return m_duration; }
    void start(Node* target) override;
    void step(float dt) override;
    bool isDone() const override { return m_done; }
    virtual void progress(float t) = 0;

protected:
    explicit TimedAction(float duration);

private:
    double m_elapsed = 0;
    float m_duration;
    bool m_done = false;
};

// The actions that the game uses. All are released at the end of the frame unless a node runs them.
namespace actions {

Action* delay(float seconds);
Action* call(std::function<void()> function);
Action* callWithNode(std::function<void(Node*)> function);
Action* sequence(std::vector<Action*> steps);
Action* spawn(std::vector<Action*> parts);
Action* repeatForever(Action* action);
Action* repeat(Action* action, int times);

TimedAction* moveTo(float seconds, const Vec2& position);
TimedAction* moveTo(float seconds, const Vec3& position);
TimedAction* scaleTo(float seconds, float scale);
TimedAction* scaleTo(float seconds, float scaleX, float scaleY);
TimedAction* fadeTo(float seconds, uint8_t opacity);
TimedAction* fadeIn(float seconds);
TimedAction* fadeOut(float seconds);
TimedAction* tintTo(float seconds, const Color3B& color);
TimedAction* jumpBy(float seconds, const Vec2& distance, float height, int jumps = 1);
// Control points and end are absolute positions.
TimedAction* bezierTo(float seconds, const Vec2& control1, const Vec2& control2, const Vec2& end);
TimedAction* value(float seconds, float from, float to, std::function<void(float)> callback);
// For a ProgressTimer.
TimedAction* progressTo(float seconds, float percent);
TimedAction* frames(std::vector<SpriteFrame*> frames, float delayPerFrame, int loops = 1);

TimedAction* eased(TimedAction* action, Ease curve);

Action* show();
Action* hide();
Action* removeSelf();

} // namespace actions

} // namespace engine
