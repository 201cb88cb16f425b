// Somebody who plays: reads what the screen shows, touches what it offers, types, and waits. He knows a thing by its
// words or by its node's name. A deed that he cannot do answers false, and screen() tells what he saw instead.
#pragma once

#include "engine/base/Events.h"
#include "engine/node/Node.h"
#include "host/visit/LocalGame.h"

namespace visit {

class Visitor {
public:
    static constexpr double kFrame = 0.1;
    static constexpr double kPatience = 10; // seconds

    explicit Visitor(LocalGame& game) : m_game(game) {}

    // ---- Looking, at everything or below one node
    // In the order of drawing.
    static std::vector<engine::Node*> shown(engine::Node* below = scene());
    static std::string wordsOf(engine::Node* node);
    static engine::Vec2 middleOf(const engine::Node* node);
    // The uppermost that says so or has that name. A "*" stands for any letters.
    static engine::Node* find(const std::string& what, engine::Node* below = scene());
    // The one that stands closest in the tree to another thing: the button of the row that says so.
    static engine::Node* findNear(const std::string& what, const std::string& other);
    static std::string screen(engine::Node* below = scene());
    static engine::Node* scene();

    bool waitFor(const std::function<bool()>& condition, double seconds = kPatience);
    void wait(double seconds);
    bool sees(const std::string& what, double seconds = kPatience);

    // ---- Doing, in design points
    void tapAt(const engine::Vec2& point);
    // Scrolls it into sight first, when it lies in a list.
    bool tap(engine::Node* node);
    bool tap(const std::string& what);
    // The finger rests before it lifts, so nothing is flung.
    void drag(const engine::Vec2& from, const engine::Vec2& to);
    // Two fingers around the point move apart, or together with a factor below 1.
    void pinch(const engine::Vec2& around, float factor);
    // Into the input with that number among the shown ones, in place of what it held.
    bool type(size_t input, const std::string& text);
    static void press(engine::Key key);

    // The tip of the tutorial's hand; null while it shows none.
    static engine::Node* hand() { return find("fingertip"); }
    // Taps where the hand points, again and again. False when none has come for a long time.
    bool followHand(const std::function<bool()>& until);

    // From the enter-game screen.
    bool logInAs(const std::string& name, const std::string& password);
    bool takeName(const std::string& name);

private:
    void touch(engine::EventDispatcher::Phase phase, const std::vector<engine::Vec2>& fingers);
    void stroke(const std::vector<engine::Vec2>& from, const std::vector<engine::Vec2>& to);

    LocalGame& m_game;
    engine::WeakPtr<engine::Node> m_tapped;
    engine::Vec2 m_lastTap;
};

} // namespace visit
