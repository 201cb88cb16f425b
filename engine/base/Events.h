// Touches, keys and named events, delivered to the nodes that listen.
//
// The node drawn on top is asked first, by the tree as it is now. Listeners for single touches come before
// those for all touches. Only who claimed a touch in `began` hears the rest of it; a claim that swallows
// keeps it from everybody below. No touch goes to a node that is hidden or lies below a cover. The second tap of a
// hasty finger is for who took the first, or for nobody.
#pragma once

#include "engine/base/Clock.h"
#include "engine/base/Geometry.h"
#include "engine/base/Object.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

class Node;

enum class Key {
    None,
    Back,
    Menu,
    Escape,
    Enter,
    Space,
    Tab,
    Backspace,
    Delete,
    Home,
    End,
    Left,
    Right,
    Up,
    Down,
    LeftShift,
    RightShift,
    LeftCtrl,
    RightCtrl,
    LeftAlt,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    Digit0,
    Digit1,
    Digit2,
    Digit3,
    Digit4,
    Digit5,
    Digit6,
    Digit7,
    Digit8,
    Digit9,
    Minus,
    Plus,
};

// One object a finger, from began to ended; compare it by identity. Locations are design points.
class Touch : public Object {
public:
    Touch(int id, const Vec2& location) : m_id(id), m_start(location), m_previous(location), m_location(location) {}

    int id() const { return m_id; }
    const Vec2& startLocation() const { return m_start; }
    const Vec2& previousLocation() const { return m_previous; }
    const Vec2& location() const { return m_location; }
    Vec2 delta() const { return m_location - m_previous; }
    void moveTo(const Vec2& location)
    {
        m_previous = m_location;
        m_location = location;
    }
    // The finger is still on the screen.
    bool isDown() const { return !m_lifted; }
    // Milliseconds; none while it is down.
    int64_t sinceLift() const { return isDown() ? 0 : now() - m_lifted; }
    void lift() { m_lifted = now(); }
    // It has ended something by coming down, such as a text line or a tip, and isn't meant for the ground behind that as well.
    bool isSpent() const { return m_spent; }
    void spend() { m_spent = true; }

private:
    int m_id;
    Vec2 m_start, m_previous, m_location;
    int64_t m_lifted = 0;
    bool m_spent = false;
};

// Opaque to most receivers, and may be null.
class Event : public Object {};

class Listener : public Object {
public:
    bool isEnabled() const { return m_enabled; }
    void setEnabled(bool enabled) { m_enabled = enabled; }
    Node* node() const { return m_node; }

private:
    friend class EventDispatcher;
    Node* m_node = nullptr; // emptied when the node dies or lets go of the listener
    size_t m_place = 0;     // in the dispatcher's list
    int64_t m_since = 0;
    bool m_enabled = true;
};

// One touch at a time. `swallow` is read after `began` returns and holds for that touch.
class TouchListener : public Listener {
public:
    ENGINE_CREATE(TouchListener)
    bool init() { return true; }

    std::function<bool(Touch*, Event*)> began;
    std::function<void(Touch*, Event*)> moved;
    std::function<void(Touch*, Event*)> ended;
    std::function<void(Touch*, Event*)> cancelled;
    bool swallow = false;
};

// All touches that changed in one call; never swallows.
class MultiTouchListener : public Listener {
public:
    ENGINE_CREATE(MultiTouchListener)
    bool init() { return true; }

    using Callback = std::function<void(const std::vector<Touch*>&, Event*)>;
    Callback began, moved, ended, cancelled;
};

// For a node that fills the screen: what is drawn below it and its children hears of no touch.
class TouchCover : public Listener {
public:
    ENGINE_CREATE(TouchCover)
    bool init() { return true; }
};

// No auto-repeat: one `pressed`, one `released`.
class KeyListener : public Listener {
public:
    ENGINE_CREATE(KeyListener)
    bool init() { return true; }

    std::function<void(Key, Event*)> pressed, released;
};

class EventDispatcher {
public:
    enum class Phase { Began, Moved, Ended, Cancelled };
    struct Finger {
        int id;
        Vec2 location;
    };

    // Fingers by the platform's own numbers; several may change in one call.
    void touch(Phase phase, const std::vector<Finger>& fingers);
    // Repeats are dropped. While a text is typed, its keys go to the text and to nobody else.
    void key(Key key, bool pressed);

    // Off: no node hears of touches, except that those under way are cancelled.
    bool isTouchEnabled() const { return m_touchEnabled; }
    void setTouchEnabled(bool enabled) { m_touchEnabled = enabled; }
    // Cancels the touches and forgets the keys: nobody will tell when they are let go.
    void letGo();
    // Forgets the fingers and keys that are down.
    void reset();

private:
    friend class Node;
    friend class Widget;
    struct Active {
        int finger;
        RefPtr<Touch> touch;
        std::vector<RefPtr<TouchListener>> claims;
        bool swallowed = false;
        int64_t began = now(), ended = 0;
    };

    // A node owns its listeners; they are known here as long as it has them.
    void add(Node* node, Listener* listener);
    void remove(Listener* listener);
    template <class L>
    std::vector<RefPtr<L>> listenersTopFirst() const;
    void begin(const std::shared_ptr<Active>& active, Event* event);
    bool isHasty(const Active& tap) const;
    static void goOn(const Active& active, Phase phase, Event* event);

    std::vector<Listener*> m_listeners;
    std::vector<std::shared_ptr<Active>> m_active;
    std::shared_ptr<const Active> m_lastTap;
    std::vector<std::pair<RefPtr<Touch>, int64_t>> m_taps; // the last one of each thumb on a widget with a purpose, and which
    std::vector<Key> m_pressedKeys;
    bool m_touchEnabled = true;
};

} // namespace engine
