// What it costs the main thread to open a panel whose layout and pictures it has seen before, until its first frame is
// ready for OpenGL. Every panel of the gallery is opened, and the slowest counts. BENCH_TIMES=1 lists them.
#include "benchmarks/Bench.h"

#include "engine/base/Log.h"
#include "game/config/ModuleId.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"
#include "host/visit/LocalGame.h"
#include "tests/support/Bases.h"

using namespace varn;

namespace {

constexpr double kFrame = 1.0 / 60;

// Some wait for the server before they open; the frames until then are not theirs.
double open(visit::LocalGame& game, const gallery::Exhibit& exhibit)
{
    constexpr int kMostFrames = 120;
    gallery::clear();
    game.step(30);
    const double start = bench::cpuTime();
    exhibit.show();
    const double showing = bench::cpuTime() - start;
    for (int frame = 0; frame < kMostFrames; ++frame) {
        game.server.step();
        const double before = bench::cpuTime();
        game_frame(kFrame);
        if (ModuleManager::Instance()->getModule(exhibit.type)) return showing + bench::cpuTime() - before;
    }
    std::abort();
}

} // namespace

BENCH(panels, 0.5, "a sixtieth of a second, for the slowest panel")
{
    visit::LocalGame game(gallery::grownBase());
    engine::setLogToConsole(false);
    if (!gallery::settle(game)) std::abort();
    game.draw(false);
    double slowest = 0;
    for (const gallery::Exhibit& exhibit : gallery::exhibits()) {
        // Below the first panel's number stand the scenes and their overlays.
        if (exhibit.type < ModuleId::BuildingDetail) continue;
        open(game, exhibit);
        const double ratio = bench::ratioOfTimes([&] { return open(game, exhibit); }, [] { return kFrame; }, 3);
        if (std::getenv("BENCH_TIMES")) std::fprintf(stderr, "%-28s %.2f\n", exhibit.name.c_str(), ratio);
        slowest = std::max(slowest, ratio);
    }
    return slowest;
}
