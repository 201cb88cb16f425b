/*
 * Gives nodes their changes over time: timed actions turn elapsed seconds into a progress from 0
 * to 1, and containers run other actions in turn, side by side or again. A step passes its time
 * down, and an action that ends hands back through timeLeft what it did not need, so that chained
 * actions do not drift. Callbacks may stop or restart the running action in the middle of a step,
 * so steps hold the action alive and containers compare changes() before they go on. The functions
 * at the end build the actions and leave it to a node or a container to keep them.
 */
#include "engine/node/Actions.h"

#include "engine/node/Shapes.h"

#include <algorithm>
#include <cmath>

namespace engine {

// Negative lengths and NaN fail the comparison and become 0.
TimedAction::TimedAction(float duration) : m_duration(duration > 0 ? duration : 0) {}

void TimedAction::start(Node* target)
{
    Action::start(target);
    m_elapsed = 0;
    m_done = false;
}

void TimedAction::step(float dt)
{
    m_elapsed += dt;
    m_done = m_elapsed >= m_duration;
    // With a length of 0.5, 0.48 elapsed and a frame of 0.05, the action ends with 0.03 left over.
    if (m_done) setTimeLeft(static_cast<float>(m_elapsed - m_duration));
    // By now all state is settled: progress may run a callback that starts this action anew, and
    // nothing after it may overwrite that. The reference keeps the object alive should the
    // callback drop the last other one.
    const RefPtr<Object> held = this;
    progress(m_done ? 1 : static_cast<float>(m_elapsed / m_duration));
}

namespace actions {

namespace {

template <class T, class... Args>
T* born(Args&&... args)
{
    // The first reference is handed to autorelease, so the action lives on only if somebody
    // retains it before the frame ends.
    T* action = new T(std::forward<Args>(args)...);
    action->autorelease();
    return action;
}

// Has nothing to apply; the time that TimedAction counts is its whole effect.
class Delay : public TimedAction {
public:
    explicit Delay(float seconds) : TimedAction(seconds) {}
    void progress(float) override {}
};

class Call : public Action {
public:
    explicit Call(std::function<void(Node*)> function) : m_function(std::move(function)) {}
    void start(Node* node) override
    {
        Action::start(node);
        m_done = false;
    }
    void step(float dt) override
    {
        // Done before the function runs, so that a restart from inside it is not undone
        // afterwards. The call takes no time: the whole dt is passed on to what follows.
        m_done = true;
        setTimeLeft(dt);
        const RefPtr<Object> held = this;
        // The function may remove the node, as removeSelf does, so it is held until the function
        // returns.
        const RefPtr<Node> node = target();
        const auto function = m_function;
        if (function) function(node);
    }
    bool isDone() const override { return m_done; }

private:
    std::function<void(Node*)> m_function;
    bool m_done = false;
};

// Runs its steps in turn. Just one is started at a time, and several can end within one frame.
class Sequence : public Action {
public:
    explicit Sequence(std::vector<Action*> steps)
    {
        for (Action* step : steps)
            if (step) m_steps.emplace_back(step);
    }
    void start(Node* node) override
    {
        Action::start(node);
        m_at = 0;
        if (!m_steps.empty()) m_steps[0]->start(node);
    }
    void step(float dt) override
    {
        const RefPtr<Object> held = this;
        const unsigned before = changes();
        while (m_at < m_steps.size()) {
            const RefPtr<Action> current = m_steps[m_at];
            current->step(dt);
            // After a stop or restart from a callback, m_at belongs to the new state, and going on
            // would skip or stop a step of it. A current step that is not done has used up the
            // time.
            if (changes() != before || !current->isDone()) return;
            // If a delay ends with 0.07 of a 0.1 frame left, the next step begins with 0.07 in
            // this same frame.
            dt = current->timeLeft();
            current->stop();
            if (++m_at < m_steps.size()) m_steps[m_at]->start(target());
        }
        // Reached when the last step has ended, or at once for an empty sequence, which then gives
        // back all of its time.
        setTimeLeft(dt);
    }
    bool isDone() const override { return m_at >= m_steps.size(); }
    void stop() override
    {
        // Earlier steps were stopped when they ended, and later ones have not been started.
        if (m_at < m_steps.size()) m_steps[m_at]->stop();
        Action::stop();
    }

private:
    std::vector<RefPtr<Action>> m_steps;
    size_t m_at = 0;
};

// Runs its parts side by side and ends with the slowest of them.
class Spawn : public Action {
public:
    explicit Spawn(std::vector<Action*> parts)
    {
        for (Action* part : parts)
            if (part) m_parts.emplace_back(part);
    }
    void start(Node* node) override
    {
        Action::start(node);
        for (const auto& part : m_parts) part->start(node);
    }
    void step(float dt) override
    {
        const RefPtr<Object> held = this;
        const unsigned before = changes();
        float left = dt;
        for (const auto& part : m_parts) {
            // Parts that ended in an earlier frame get no more time, and their old timeLeft must
            // not count.
            if (part->isDone()) continue;
            part->step(dt);
            if (changes() != before) return;
            // The part that ends last decides: if two end in this frame with 0.07 and 0.04 left,
            // the result is 0.04. A part that goes on makes it 0.
            left = std::min(left, part->isDone() ? part->timeLeft() : 0);
        }
        setTimeLeft(left);
    }
    bool isDone() const override
    {
        // True for no parts at all, so an empty spawn is done from the start.
        return std::all_of(m_parts.begin(), m_parts.end(), [](const auto& part) { return part->isDone(); });
    }
    void stop() override
    {
        for (const auto& part : m_parts) part->stop();
        Action::stop();
    }

private:
    std::vector<RefPtr<Action>> m_parts;
};

// Starts its inner action again each time it ends, until the count is reached.
class Repeat : public Action {
public:
    Repeat(Action* inner, int times) : m_inner(inner), m_times(times) {}
    void start(Node* node) override
    {
        Action::start(node);
        m_runs = 0;
        m_inner->start(node);
    }
    // The next run begins with the time that this one had left over, but a long frame is not made up for.
    void step(float dt) override
    {
        const RefPtr<Object> held = this;
        const unsigned before = changes();
        // Two rounds at most: the end of one run and the beginning of the next.
        for (int i = 0; i < 2; ++i) {
            m_inner->step(dt);
            if (changes() != before || !m_inner->isDone()) return;
            ++m_runs;
            setTimeLeft(m_inner->timeLeft());
            if (isDone()) return;
            m_inner->start(target());
            // With nothing left there is nothing to pass on. With all of dt left the inner action
            // takes no time, as a call does, and its next run waits for the next frame. Otherwise
            // a run that ends with 0.06 of 0.1 left gives 0.06 to the next.
            if (timeLeft() <= 0 || timeLeft() >= dt) return;
            dt = timeLeft();
        }
    }
    bool isDone() const override { return m_times >= 0 && m_runs >= m_times; }
    void stop() override
    {
        m_inner->stop();
        Action::stop();
    }

private:
    // Not null: repeat() makes no Repeat without an action.
    RefPtr<Action> m_inner;
    int m_times; // below 0 = for ever
    int m_runs = 0;
};

// Reads where the node stands when it begins, and moves it from there.
template <class State>
class Change : public TimedAction {
public:
    using Read = State (*)(Node&);
    using Apply = std::function<void(Node&, const State&, float)>;
    // Read is a plain function pointer and so cannot capture; Apply can, and carries the goal of
    // the change.
    Change(float seconds, Read read, Apply apply) : TimedAction(seconds), m_read(read), m_apply(std::move(apply)) {}
    void start(Node* node) override
    {
        TimedAction::start(node);
        if (node) m_from = m_read(*node);
    }
    void progress(float t) override
    {
        // Without a target nothing is applied, but the time still runs to its end.
        if (Node* node = target()) m_apply(*node, m_from, t);
    }

private:
    Read m_read;
    Apply m_apply;
    State m_from{};
};

// The end is returned as it is, because from + (to - from) can miss it through rounding.
float between(float from, float to, float t) { return t == 1 ? to : from + (to - from) * t; }

Vec3 place(Node& node) { return node.position3D(); }

// Bends the time of another action. The inner one is started, so that it reads its beginning, but
// never stepped: this one counts the time and calls its progress directly.
class Eased : public TimedAction {
public:
    Eased(TimedAction* inner, std::function<float(float)> curve) : TimedAction(inner->duration()), m_inner(inner), m_curve(std::move(curve))
    {}
    void start(Node* node) override
    {
        TimedAction::start(node);
        m_inner->start(node);
    }
    void progress(float t) override { m_inner->progress(m_curve(t)); }
    void stop() override
    {
        m_inner->stop();
        TimedAction::stop();
    }

private:
    RefPtr<TimedAction> m_inner;
    std::function<float(float)> m_curve;
};

} // namespace

Action* delay(float seconds) { return born<Delay>(seconds); }
Action* call(std::function<void()> function)
{
    return born<Call>([function = std::move(function)](Node*) {
        if (function) function();
    });
}
Action* callWithNode(std::function<void(Node*)> function) { return born<Call>(std::move(function)); }
Action* sequence(std::vector<Action*> steps) { return born<Sequence>(std::move(steps)); }
Action* spawn(std::vector<Action*> parts) { return born<Spawn>(std::move(parts)); }
Action* repeatForever(Action* action) { return repeat(action, -1); }
// Null passes through, and sequence, spawn and Node::runAction accept it.
Action* repeat(Action* action, int times) { return action ? born<Repeat>(action, times) : nullptr; }

TimedAction* moveTo(float seconds, const Vec3& to)
{
    return born<Change<Vec3>>(seconds, place, [to](Node& node, const Vec3& from, float t) {
        node.setPosition3D({between(from.x, to.x, t), between(from.y, to.y, t), between(from.z, to.z, t)});
    });
}

TimedAction* moveTo(float seconds, const Vec2& to)
{
    return born<Change<Vec3>>(seconds, place, [to](Node& node, const Vec3& from, float t) {
        // Moves in the plane, but writes the depth read at the start back in each step, so a depth
        // set meanwhile does not last.
        node.setPosition3D({between(from.x, to.x, t), between(from.y, to.y, t), from.z});
    });
}

TimedAction* scaleTo(float seconds, float scaleX, float scaleY)
{
    return born<Change<Vec2>>(
        seconds, [](Node& node) { return Vec2(node.scaleX(), node.scaleY()); },
        [=](Node& node, const Vec2& from, float t) { node.setScale(between(from.x, scaleX, t), between(from.y, scaleY, t)); });
}

// Through the one-value form, which maps override to keep their borders.
TimedAction* scaleTo(float seconds, float scale)
{
    return born<Change<Vec2>>(
        seconds, [](Node& node) { return Vec2(node.scaleX(), node.scaleY()); },
        [=](Node& node, const Vec2& from, float t) {
            // An uneven start needs both values until the two scales meet at the end.
            if (from.x == from.y) node.setScale(between(from.x, scale, t));
            else node.setScale(between(from.x, scale, t), between(from.y, scale, t));
        });
}

TimedAction* fadeTo(float seconds, uint8_t opacity)
{
    return born<Change<float>>(
        seconds, [](Node& node) { return static_cast<float>(node.opacity()); },
        [=](Node& node, float from, float t) {
            // A curve may lead t outside 0 to 1, and converting a float that does not fit into a
            // byte is undefined, hence the clamp. The fraction is cut off: from 255 to 0 at half
            // time gives 127.
            node.setOpacity(static_cast<uint8_t>(std::clamp(between(from, opacity, t), 0.0f, 255.0f)));
        });
}

TimedAction* fadeIn(float seconds) { return fadeTo(seconds, 255); }
TimedAction* fadeOut(float seconds) { return fadeTo(seconds, 0); }

TimedAction* tintTo(float seconds, const Color3B& to)
{
    return born<Change<Color3B>>(
        seconds, [](Node& node) { return node.color(); },
        [to](Node& node, const Color3B& from, float t) {
            // Each channel goes its own way: from 200 to 100 at t = 0.25 gives 175.
            const auto mix = [t](uint8_t a, uint8_t b) { return static_cast<uint8_t>(std::clamp(between(a, b, t), 0.0f, 255.0f)); };
            node.setColor({mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b)});
        });
}

TimedAction* jumpBy(float seconds, const Vec2& distance, float height, int jumps)
{
    return born<Change<Vec3>>(seconds, place, [=](Node& node, const Vec3& from, float t) {
        // How far the present jump has come, from 0 to 1. The height follows 4 * part * (1 -
        // part), which is 1 in the middle: with two jumps, t = 0.25 gives part 0.5 and the full
        // height. At t = 1 part is 0 again, so the node lands exactly at its distance.
        const float part = std::fmod(t * static_cast<float>(jumps), 1.0f);
        node.setPosition3D({from.x + distance.x * t, from.y + distance.y * t + height * 4 * part * (1 - part), from.z});
    });
}

TimedAction* bezierTo(float seconds, const Vec2& control1, const Vec2& control2, const Vec2& end)
{
    return born<Change<Vec3>>(seconds, place, [=](Node& node, const Vec3& from, float t) {
        const float u = 1 - t;
        // The four weights add up to 1; at half time they are 1/8, 3/8, 3/8 and 1/8. At t = 1 only
        // the end point counts.
        const Vec2 p = Vec2(from.x, from.y) * (u * u * u) + control1 * (3 * u * u * t) + control2 * (3 * u * t * t) + end * (t * t * t);
        node.setPosition3D({p.x, p.y, from.z});
    });
}

TimedAction* value(float seconds, float from, float to, std::function<void(float)> callback)
{
    // Nothing is read from the node, but it must still be there for the callback to be called.
    return born<Change<float>>(
        seconds, [](Node&) { return 0.0f; },
        [=, callback = std::move(callback)](Node&, float, float t) {
            if (callback) callback(between(from, to, t));
        });
}

TimedAction* progressTo(float seconds, float percent)
{
    return born<Change<float>>(
        seconds,
        [](Node& node) {
            // Any other kind of node is left alone while the time passes.
            auto* timer = dynamic_cast<ProgressTimer*>(&node);
            return timer ? timer->percentage() : 0.0f;
        },
        [=](Node& node, float from, float t) {
            if (auto* timer = dynamic_cast<ProgressTimer*>(&node)) timer->setPercentage(between(from, percent, t));
        });
}

TimedAction* frames(std::vector<SpriteFrame*> list, float delayPerFrame, int loops)
{
    // The lambda keeps its own references, so the frames live as long as the action.
    const std::vector<RefPtr<SpriteFrame>> held(list.begin(), list.end());
    const float seconds = delayPerFrame * static_cast<float>(list.size()) * static_cast<float>(loops);
    return born<Change<float>>(
        seconds, [](Node&) { return 0.0f; },
        [held, loops](Node& node, float, float t) {
            auto* sprite = dynamic_cast<Sprite*>(&node);
            if (!sprite || held.empty()) return;
            const auto total = held.size() * static_cast<size_t>(loops);
            // Four frames in two loops make a total of 8: t = 0.5 gives 4, the first frame of the
            // second loop. t = 1 would give 8, one too many, and is held at 7, the last frame.
            const size_t at = std::min(static_cast<size_t>(t * static_cast<float>(total)), total - 1);
            sprite->setSpriteFrame(held[at % held.size()]);
        });
}

TimedAction* eased(TimedAction* action, Ease curve)
{
    if (!action) return nullptr;
    // The end is fixed at 1 whatever the curve yields there, so the inner action reaches its goal.
    return born<Eased>(action, [curve](float t) { return t >= 1 ? 1.0f : ease(curve, t); });
}

Action* show()
{
    return callWithNode([](Node* node) {
        if (node) node->setVisible(true);
    });
}
Action* hide()
{
    return callWithNode([](Node* node) {
        if (node) node->setVisible(false);
    });
}
Action* removeSelf()
{
    return callWithNode([](Node* node) {
        if (node) node->removeFromParent();
    });
}

} // namespace actions

} // namespace engine
