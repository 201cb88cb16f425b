// What the frames of the whole game cost the main thread while a finger drags a map: each is prepared for OpenGL
// without calling it.
#pragma once

#include "benchmarks/Bench.h"
#include "engine/base/Director.h"
#include "host/visit/Visitor.h"
#include "tests/support/Bases.h"

#include <cmath>

namespace bench {

// A player with a grown base, who stands in her city.
class GrownPlayer {
public:
    GrownPlayer()
    {
        game.server.addAccount("anna", "secret");
        if (!game.launchOnline()) std::abort();
        game.draw(false);
        if (!visitor.sees("Start") || !visitor.logInAs("anna", "secret") || !visitor.sees("Build")) std::abort();
        visitor.wait(3);
    }

    // Zoomed out as far as it goes; in parts of a sixtieth of a second. The node must follow the finger.
    double costOfDragging(const engine::Node& map)
    {
        for (int i = 0; i < 2; ++i) visitor.pinch({568, 320}, 0.3f);
        return ratioOfTimes([&] { return drag(map); }, [] { return double{kSeconds}; }, 3);
    }

    visit::LocalGame game{{.folder = test::grownBase().saved()}};
    visit::Visitor visitor{game};

private:
    static constexpr int kFramesASecond = 60, kSeconds = 10;

    double drag(const engine::Node& map)
    {
        using Phase = engine::EventDispatcher::Phase;
        engine::EventDispatcher& events = engine::Director::instance().events();
        const auto finger = [](int frame) { return engine::Vec2(568 + 150 * std::sin(frame * 0.05f), 400 + 60 * std::cos(frame * 0.05f)); };
        const engine::Vec2 before = map.toWorld({});
        bool moved = false;
        double seconds = 0;
        events.touch(Phase::Began, {{0, finger(0)}});
        for (int frame = 1; frame <= kSeconds * kFramesASecond; ++frame) {
            game.server.step();
            const double start = cpuTime();
            events.touch(Phase::Moved, {{0, finger(frame)}});
            game_frame(1.0 / kFramesASecond);
            seconds += cpuTime() - start;
            moved |= map.toWorld({}) != before;
        }
        events.touch(Phase::Ended, {{0, finger(0)}});
        if (!moved) std::abort();
        return seconds;
    }
};

} // namespace bench
