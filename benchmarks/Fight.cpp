// What a frame of the large battle costs the main thread, simulation and screen together: the whole game runs, and
// prepares every frame for OpenGL without calling it. All of the base is in view.
#include "benchmarks/Bench.h"

#include "engine/base/Log.h"
#include "game/battle/server/FightServer.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/screen/BattleCamera.h"
#include "game/battleview/screen/BattleScreen.h"
#include "game/core/base/CalculateUtil.h"
#include "host/visit/Visitor.h"
#include "tests/battle/LargeBattle.h"

using namespace varn;

namespace {

constexpr int kFramesASecond = 60, kHiddenSeconds = 2, kSeconds = 30;

double fight(visit::LocalGame& game)
{
    const test::LargeBattle battle;
    BattleManager& controller = *BattleManager::Instance();
    CalculateUtil::RandomInt(0, 1, 1);
    controller.start(nullptr, &battle.input, 0);
    auto* screen = dynamic_cast<BattleScreen*>(controller.getBattleModule());
    if (!screen) std::abort();
    screen->camera().setZoom(screen->camera().minZoom());
    for (const auto& [troopId, x, y] : battle.drops) FightServer::Instance()->CSTroopAdd(troopId, x, y);
    game.step(kHiddenSeconds * kFramesASecond);

    double seconds = 0;
    for (int frame = 0; frame < kSeconds * kFramesASecond; ++frame) {
        game.server.step();
        const double start = bench::cpuTime();
        game_frame(1.0 / kFramesASecond);
        seconds += bench::cpuTime() - start;
    }
    if (const char* picture = std::getenv("BENCH_PICTURE")) game.savePicture(picture);
    // A battle that has thinned out would be an easier one.
    if (!controller.inBattle() || screen->actors().getAllActors().size() < 400) std::abort();
    return seconds;
}

} // namespace

BENCH(fight, 0.15, "a sixtieth of a second for each frame")
{
    visit::LocalGame game;
    engine::setLogToConsole(false);
    visit::Visitor visitor(game);
    game.server.addAccount("anna", "secret");
    if (!game.launchOnline()) std::abort();
    game.draw(false);
    if (!visitor.sees("Start") || !visitor.logInAs("anna", "secret") || !visitor.takeName("Anna")) std::abort();
    visitor.wait(3);
    return bench::ratioOfTimes([&game] { return fight(game); }, [] { return double{kSeconds}; }, 3);
}
