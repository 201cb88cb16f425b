/*
 * Collects the middles of visible widgets that take clicks or text, picks among them at random and
 * sends touch events there, stepping the game along a drag. The choices draw from one generator,
 * so the seed fixes the sequence of numbers behind them.
 */
#include "tests/support/Senseless.h"

#include "engine/base/Director.h"
#include "engine/widget/EditBox.h"
#include "host/visit/Visitor.h"

namespace test {

using engine::Vec2;
using Phase = engine::EventDispatcher::Phase;

static void collect(const engine::Node* node, std::vector<Vec2>& targets)
{
    // A hidden node hides its children too, so the whole branch is left out.
    if (!node->isVisible()) return;
    const auto* widget = dynamic_cast<const engine::Widget*>(node);
    if (widget && (widget->hasClick() || dynamic_cast<const engine::EditBox*>(widget))) {
        const Vec2 middle = visit::Visitor::middleOf(node);
        if (engine::Rect(0, 0, 1136, 640).contains(middle)) targets.push_back(middle);
    }
    for (const engine::Node* child : node->children()) collect(child, targets);
}

Vec2 Senseless::somewhere(const engine::Node* within)
{
    std::vector<Vec2> targets;
    collect(within && pick(4) ? within : visit::Visitor::scene(), targets);
    // One time in four, or when nothing can be touched, it is any point of the screen.
    return targets.empty() || pick(4) == 0 ? anywhere() : targets[static_cast<size_t>(pick(targets.size()))];
}

Vec2 Senseless::touch(const engine::Node* within, const std::function<void()>& whileDragging)
{
    engine::EventDispatcher& events = engine::Director::instance().events();
    const Vec2 from = somewhere(within), second = somewhere(within), to = pick(3) ? from : anywhere();
    events.touch(Phase::Began, {{1, from}});
    if (pick(8) == 0) events.touch(Phase::Began, {{2, second}});
    // Two times in three the finger stays where it is and this loop is skipped. A drag from x 0 to
    // 400 passes 100, 200, 300 and 400, with a game step after each.
    for (int i = 1; to != from && i <= 4; ++i) {
        events.touch(Phase::Moved, {{1, from + (to - from) * (static_cast<float>(i) / 4)}});
        m_game.step();
        if (whileDragging) whileDragging();
    }
    events.touch(pick(10) ? Phase::Ended : Phase::Cancelled, {{1, to}});
    events.touch(Phase::Ended, {{2, to}});
    engine::EditBox::type("a%n");
    return from;
}

} // namespace test
