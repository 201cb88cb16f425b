/*
 * Finds nodes in the running scene by words or name and turns deeds into touch and key events.
 * Looking rests on shown(), which lists visible nodes in drawing order; waiting rests on the
 * game's stepUntil(). Taps, drags and pinches pass through touch(), which steps one frame after
 * each event. tap() also remembers the last node and point, so that the next tap can tell whether
 * something new has come under the finger.
 */
#include "host/visit/Visitor.h"

#include "engine/base/Director.h"
#include "engine/node/Layer.h"
#include "engine/widget/Controls.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/ScrollView.h"
#include "game/config/ModuleId.h"
#include "game/ui/ModuleManager.h"

#include <fnmatch.h>

#include <algorithm>
#include <optional>

namespace visit {

using namespace engine;
using Phase = EventDispatcher::Phase;

namespace {

void collectShown(Node* node, std::vector<Node*>& nodes)
{
    // A hidden node hides all below it, so the whole branch is skipped.
    if (!node || !node->isVisible()) return;
    nodes.push_back(node);
    std::vector<Node*> children = node->children();
    // A stable sort keeps siblings of equal z in their order as children.
    std::stable_sort(children.begin(), children.end(), [](const Node* a, const Node* b) { return a->localZ() < b->localZ(); });
    for (Node* child : children) collectShown(child, nodes);
}

bool fits(const std::string& text, const std::string& what)
{
    // Without a "*" the words must be equal, so a "?" or "[" in a plain text is taken as it
    // stands. With one, they act as patterns too, but a backslash does not.
    return text == what || (what.find('*') != std::string::npos && fnmatch(what.c_str(), text.c_str(), FNM_NOESCAPE) == 0);
}

// By the shortest way that shows the node's middle well inside.
void scrollTo(const Node* node)
{
    constexpr float kMargin = 24;
    // Goes on outwards after the first list, because lists can lie in one another; the middle is
    // measured anew for each, as an inner list may just have moved it.
    for (Node* above = node->parent(); above; above = above->parent()) {
        auto* list = dynamic_cast<ScrollView*>(above);
        if (!list || !list->isTouchEnabled()) continue;
        const Vec2 at = list->toNode(Visitor::middleOf(node));
        const Size view = list->contentSize();
        if (Rect({}, view).contains(at)) continue;
        const Vec2 inside(std::max(std::min(at.x, view.width - kMargin), kMargin),
                          std::max(std::min(at.y, view.height - kMargin), kMargin));
        // In a view 300 high, a middle at y = -50 is clamped to 24, so the content moves up by 74.
        list->setInnerPosition(list->innerPosition() + inside - at);
    }
}

} // namespace

Node* Visitor::scene() { return Director::instance().runningScene(); }

std::vector<Node*> Visitor::shown(Node* below)
{
    std::vector<Node*> nodes;
    collectShown(below, nodes);
    return nodes;
}

std::string Visitor::wordsOf(Node* node)
{
    if (auto* button = dynamic_cast<Button*>(node)) return button->title();
    auto* label = dynamic_cast<Label*>(node);
    return label ? label->text() : std::string();
}

Vec2 Visitor::middleOf(const Node* node) { return node->toWorld({node->contentSize().width / 2, node->contentSize().height / 2}); }

// Searches from the end of the drawing order, so what is drawn last, and lies on top, is found
// first.
Node* Visitor::find(const std::string& what, Node* below)
{
    const std::vector<Node*> nodes = shown(below);
    const auto it =
        std::find_if(nodes.rbegin(), nodes.rend(), [&](Node* node) { return fits(node->name(), what) || fits(wordsOf(node), what); });
    return it == nodes.rend() ? nullptr : *it;
}

Node* Visitor::findNear(const std::string& what, const std::string& other)
{
    // Climbs from the other thing and searches each ancestor's whole branch. The first branch that
    // holds a match is the smallest one around both, such as the row rather than the list.
    for (Node* around = find(other); around; around = around->parent())
        if (Node* found = find(what, around)) return found;
    return nullptr;
}

std::string Visitor::screen(Node* below)
{
    std::string text;
    for (Node* node : shown(below))
        if (const std::string words = wordsOf(node); !words.empty()) text += words + " | ";
    return text;
}

bool Visitor::waitFor(const std::function<bool()>& condition, double seconds) { return m_game.stepUntil(condition, seconds, kFrame); }

void Visitor::wait(double seconds)
{
    // The condition never holds, so the full time passes.
    waitFor([] { return false; }, seconds);
}

bool Visitor::sees(const std::string& what, double seconds)
{
    return waitFor([&what] { return find(what); }, seconds);
}

void Visitor::touch(Phase phase, const std::vector<Vec2>& fingers)
{
    // Takes one finger or two; their places in the list decide the ids 0 and 1, which stay the
    // same through a stroke.
    if (fingers.size() == 1) Director::instance().events().touch(phase, {{0, fingers[0]}});
    else Director::instance().events().touch(phase, {{0, fingers[0]}, {1, fingers[1]}});
    m_game.step();
}

void Visitor::tapAt(const Vec2& point)
{
    touch(Phase::Began, {point});
    touch(Phase::Ended, {point});
    m_lastTap = point;
}

bool Visitor::tap(Node* node)
{
    if (!node) return false;
    // The waits below step frames in which the game may remove the node, so it is held until the
    // tap is done.
    const RefPtr<Node> held = node;
    // He reads what has come, and sees that a button rests, or that the game waits for the server.
    const auto* button = dynamic_cast<const Widget*>(node);
    // The result is not looked at: when the patience runs out he taps all the same. A node that
    // has left the stage ends the wait at once.
    waitFor([&] {
        return !node->isOnStage() ||
               !(varn::ModuleManager::Instance()->getModule(varn::ModuleId::Wait) || (button && button->isHeldBack()));
    });
    // Must precede the measuring below, since scrolling moves the node's middle.
    scrollTo(node);
    // What has come to where he has just tapped he must see first.
    if (node != m_tapped.get() && m_lastTap.distance(middleOf(node)) < 30) wait(0.5);
    m_tapped = node;
    tapAt(middleOf(node));
    return true;
}

// Looked up a second time because the wait tells only that it is there.
bool Visitor::tap(const std::string& what) { return sees(what) && tap(find(what)); }

void Visitor::stroke(const std::vector<Vec2>& from, const std::vector<Vec2>& to)
{
    // The way is covered in 8 moves, and 10 more at the goal are the rest. From x = 0 to 80 the
    // finger goes 10 further each time and stands at 80 from the eighth on.
    constexpr int kSteps = 8, kRests = 10;
    touch(Phase::Began, from);
    for (int step = 1; step <= kSteps + kRests; ++step) {
        std::vector<Vec2> fingers = to;
        for (size_t i = 0; step < kSteps && i < to.size(); ++i)
            fingers[i] = from[i] + (to[i] - from[i]) * (static_cast<float>(step) / kSteps);
        touch(Phase::Moved, fingers);
    }
    touch(Phase::Ended, to);
}

void Visitor::drag(const Vec2& from, const Vec2& to) { stroke({from}, {to}); }

void Visitor::pinch(const Vec2& around, float factor)
{
    // The wider end of the pinch is 200 from the middle: factor 2 goes from 100 to 200, factor 0.5
    // from 200 to 100.
    const Vec2 half(factor < 1 ? 200 : 200 / factor, 0);
    stroke({around - half, around + half}, {around - half * factor, around + half * factor});
}

// He waits until it rests, and gives up also when his taps lead nowhere.
bool Visitor::followHand(const std::function<bool()>& until)
{
    constexpr double kLongestBattle = 240;
    constexpr int kMostTaps = 400;
    constexpr float kSway = 4;
    for (int taps = 0; taps < kMostTaps; ++taps) {
        // Empty anew for every tap, so two readings in a row, less than kSway apart, are needed
        // before the next. A hand that vanishes in between starts the comparison over.
        std::optional<Vec2> seen;
        const auto rests = [&] {
            const std::optional<Vec2> before = std::exchange(seen, hand() ? std::optional(middleOf(hand())) : std::nullopt);
            return seen && before && seen->distance(*before) < kSway;
        };
        bool arrived = false;
        // The goal is tested before the hand, so no tap follows once it is reached. When the wait
        // runs out, arrived is false and is the answer.
        if (!waitFor([&] { return (arrived = until()) || rests(); }, kLongestBattle) || arrived) return arrived;
        tapAt(*seen);
    }
    return false;
}

bool Visitor::type(size_t input, const std::string& text)
{
    constexpr int kLongestText = 200;
    std::vector<Node*> inputs = shown();
    // The number counts both kinds of input together, in drawing order.
    std::erase_if(inputs, [](Node* node) { return !dynamic_cast<EditBox*>(node) && !dynamic_cast<engine::TextField*>(node); });
    if (input >= inputs.size() || !tap(inputs[input]) || !EditBox::inputOwner()) return false;
    // Clears the old text with one key press for each letter, up to kLongestText; presses beyond
    // its start have nothing left to delete.
    for (int i = 0; i < kLongestText; ++i) press(Key::Backspace);
    EditBox::type(text);
    press(Key::Enter);
    m_game.step();
    return true;
}

void Visitor::press(Key key)
{
    for (const bool down : {true, false}) Director::instance().events().key(key, down);
}

bool Visitor::logInAs(const std::string& name, const std::string& password)
{
    // Each tap waits for its words to show, so the steps need no pauses between them, and the
    // first that fails ends the chain.
    return tap("Change account") && tap("Log in") && type(0, name) && type(1, password) && tap("Log in");
}

bool Visitor::takeName(const std::string& name) { return sees("Your commander") && type(0, name) && tap("Confirm"); }

} // namespace visit
