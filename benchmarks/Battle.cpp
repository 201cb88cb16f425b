// What the simulation costs in a large battle, with every message handed to its handler and recorded.
#include "benchmarks/Bench.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/script/ScriptEngine.h"
#include "game/battle/server/FightDataManager.h"
#include "game/config/DataManager.h"
#include "game/config/ServerConfig.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/script/ScriptManager.h"
#include "tests/battle/Battlefield.h"
#include "tests/battle/LargeBattle.h"

#include <build_paths.h>

using namespace varn;

namespace {

constexpr int kTicksASecond = 60, kHiddenSeconds = 2, kSeconds = 30;

// They stay until the process ends.
void loadGame()
{
    engine::setLogToConsole(false);
    engine::files::setPackagedRoot(CONTENT_FOLDER);
    engine::files::setSearchPaths({engine::files::packagedRoot()});
    engine::ScriptEngine::setCurrent(engine::ScriptEngine::instance());
    test::loadContentScripts();
    (new ScriptManager())->init(engine::ScriptEngine::instance());
    new ResponderManager();
    new ProcessManager();
    new ServerConfig();
    (new DataManager())->init();
}

// The processor's seconds for half a minute, from the moment when the troops appear.
double fight(int attackers)
{
    const test::LargeBattle battle(attackers);
    test::Battlefield field;
    field.begin(battle.input);
    for (const auto& [troopId, x, y] : battle.drops) field.server.CSTroopAdd(troopId, x, y);
    const auto run = [&](int seconds) {
        for (int tick = 0; tick < seconds * kTicksASecond; ++tick) ProcessManager::Instance()->process(1.0f / kTicksASecond);
    };
    run(kHiddenSeconds);
    const double start = bench::cpuTime();
    run(kSeconds);
    const double seconds = bench::cpuTime() - start;

    // A battle that has thinned out would be an easier one.
    const FightDataManager& world = *field.server.getFightDataManager();
    const auto standing = [](const auto& records) { return std::ranges::count_if(records, &FightUnitData::hasHp); };
    if (std::getenv("BENCH_TIMES"))
        std::fprintf(stderr, "%ld attackers, %ld defenders and %ld buildings are left\n", standing(world.getAtkArmies()),
                     standing(world.getDefArmies()), standing(world.getDefBuildingInfo()));
    if (field.ended() || standing(world.getAtkArmies()) < attackers * 9 / 10) std::abort();
    return seconds;
}

} // namespace

BENCH(battle, 0.03, "the battle time that it simulates")
{
    loadGame();
    return bench::ratioOfTimes([] { return fight(200); }, [] { return double{kSeconds}; }, 5);
}

BENCH(crowd, 4.5, "the same battle with 200 attackers in place of 800")
{
    loadGame();
    return bench::ratioOfTimes([] { return fight(800); }, [] { return fight(200); }, 5);
}
