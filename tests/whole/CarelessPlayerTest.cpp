// A player with a grown account who taps, drags, pinches and goes back without sense through the whole game, loses his
// connection and puts the game away. Nothing breaks, and he can always get home.
//
// DEEDS=100000 SEED=7 makes a long run, which tells at its end what he met.
#include "game/core/config/LangManager.h"
#include "game/core/layer/LayerManager.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/ui/ModuleFactory.h"
#include "server/Reply.h"
#include "tests/support/CityTest.h"
#include "tests/support/Senseless.h"
#include "tests/whole/WayHome.h"

#include <iostream>
#include <set>

using namespace varn;

namespace {

class CarelessPlayerTest : public test::WayHome, public testing::WithParamInterface<int> {
protected:
    // With troops and stocks again; "!grow" gives no more than a grown base has.
    void provide()
    {
        server.world().options.commands = true;
        CommonCSHelper::CSDebugCommand("!grow");
        sync();
        server.world().options.commands = false;
    }

    // Null over the city and the world, where all that is seen can be touched.
    static const engine::Node* uppermostModule()
    {
        for (const engine::Layer* layer : {LayerManager::TopLayer(), LayerManager::ViewLayer(), LayerManager::PanelLayer()})
            for (auto child = layer->children().rbegin(); child != layer->children().rend(); ++child) {
                const auto* module = dynamic_cast<const BaseUIModule*>(&**child);
                if (module && module->isVisible() && module->getModuleType() != ModuleId::ChatDialog) return module;
            }
        return nullptr;
    }

    void doSomething()
    {
        const int deed = finger.pick(1000);
        if (deed < 1) server.dropClients();
        else if (deed < 3) putAway(finger.pick(4) ? finger.pick(60) : finger.pick(100'000));
        else if (deed < 15) step(10, 0.5);
        else if (deed < 35) visitor.pinch(finger.anywhere(), finger.pick(2) ? 0.5f : 2);
        else if (deed < 65) press(engine::Key::Back);
        else finger.touch(uppermostModule());
        // Saying yes there would end the run.
        if (find(LangManager::Instance()->getStr("confirm_quit"), LayerManager::TopLayer())) press(engine::Key::Back);
        step(1 + finger.pick(3), kFrame);
        for (const ModuleEntry& entry : ModuleFactory::entries())
            if (const BaseUIModule* open = ModuleManager::Instance()->getModule(entry.type); open && open->isVisible())
                met.insert(entry.type);
    }

    test::Senseless finger{*this, static_cast<unsigned>(100 * test::fromEnvironment("SEED", 0) + GetParam())};
    std::set<ModuleType> met;
};

TEST_P(CarelessPlayerTest, NothingBreaksAndHeCanAlwaysGetHome)
{
    constexpr int kUntilHome = 250;
    const int deeds = test::fromEnvironment("DEEDS", 250);
    for (int done = 0; done < deeds;) {
        provide();
        // The login has nothing to offer him for long.
        do doSomething();
        while (++done % kUntilHome != 0 && !module(ModuleId::EnterGame));
        ASSERT_TRUE(goHome()) << "after " << done << " deeds";
        ASSERT_FALSE(logged("script error")) << *std::ranges::find_if(log, [](const std::string& line) {
            return line.find("script error") != line.npos;
        });
        log.clear();
        requests.clear();
    }
    EXPECT_GT(met.size(), 5u);
    std::cout << "He met " << met.size() << " kinds of screens, and not:";
    for (const ModuleEntry& entry : ModuleFactory::entries())
        if (!met.contains(entry.type)) std::cout << ' ' << entry.type;
    std::cout << '\n';
}

INSTANTIATE_TEST_SUITE_P(Seeds, CarelessPlayerTest, testing::Range(1, 7));

} // namespace
