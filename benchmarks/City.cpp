// What a frame of a grown base costs the main thread while it is dragged: the whole game runs, with its overlay, and
// prepares every frame for OpenGL without calling it. As much of the base is in view as can be.
#include "benchmarks/Bench.h"

#include "engine/base/Director.h"
#include "game/city/scene/City.h"
#include "host/visit/Visitor.h"
#include "tests/support/Bases.h"

#include <cmath>

using namespace varn;

namespace {

constexpr int kFramesASecond = 60, kSeconds = 10;

double drag(visit::LocalGame& game)
{
    using Phase = engine::EventDispatcher::Phase;
    engine::EventDispatcher& events = engine::Director::instance().events();
    const auto finger = [](int frame) { return engine::Vec2(568 + 150 * std::sin(frame * 0.05f), 400 + 60 * std::cos(frame * 0.05f)); };
    const engine::Vec2 before = City::shown()->getBgNode()->toWorld({});
    bool moved = false;
    double seconds = 0;
    events.touch(Phase::Began, {{0, finger(0)}});
    for (int frame = 1; frame <= kSeconds * kFramesASecond; ++frame) {
        game.server.step();
        const double start = bench::cpuTime();
        events.touch(Phase::Moved, {{0, finger(frame)}});
        game_frame(1.0 / kFramesASecond);
        seconds += bench::cpuTime() - start;
        moved |= City::shown()->getBgNode()->toWorld({}) != before;
    }
    events.touch(Phase::Ended, {{0, finger(0)}});
    if (!moved) std::abort();
    return seconds;
}

} // namespace

BENCH(city, 0.06, "a sixtieth of a second for each frame")
{
    visit::LocalGame game({.folder = test::grownBase().saved()});
    visit::Visitor visitor(game);
    game.server.addAccount("anna", "secret");
    if (!game.launchOnline()) std::abort();
    game.draw(false);
    if (!visitor.sees("Start") || !visitor.logInAs("anna", "secret") || !visitor.sees("Build")) std::abort();
    visitor.wait(3);
    for (int i = 0; i < 2; ++i) visitor.pinch({568, 320}, 0.3f);
    const double ratio = bench::ratioOfTimes([&game] { return drag(game); }, [] { return double{kSeconds}; }, 3);
    std::filesystem::remove_all(test::Base::folder());
    return ratio;
}
