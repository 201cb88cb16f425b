// Whoever repeats something taps on for a while when it has come to its end. At any pace, and on any line, all that he had for
// it is used, and the taps that follow spend nothing else.
//
// An entry is what he repeats, and all that it takes and might take. It opens the screen for it, and answers where he taps.
#include "game/net/requests/BuildingCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "server/Bag.h"
#include "server/Purse.h"
#include "tests/support/CityTest.h"

using namespace varn;

namespace {

constexpr int32_t kMinute = 20001, kQuarterOfAnHour = 20002, kSteelCrate = 10003, kCrystalCrate = 10004, kBadge = 50011;
constexpr int64_t kHeadquarters = 1;

test::Base wealthyBase()
{
    test::Base base;
    base.human = "level: 20 diamond: 50000 gold: 45000 steel: 5000";
    base.add(1, 8, 26, 17);
    return base;
}

class RepeatedTapsTest;
struct Spent {
    int32_t thing;  // a currency or an item: their numbers don't meet
    int64_t amount; // of an item it is all that he has; 0 is what must stay
};
struct Repeated {
    const char* name;
    engine::Vec2 (*open)(RepeatedTapsTest& player);
    std::vector<Spent> spent;
};

class RepeatedTapsTest : public test::CityTest, public testing::WithParamInterface<Repeated> {
public:
    RepeatedTapsTest() : CityTest(wealthyBase()) {}

    engine::Vec2 open(ModuleType panel, const std::string& button, const std::string& near)
    {
        ModuleManager::Instance()->showModule(panel);
        visitor.wait(1);
        const engine::Node* found = Eyes::findNear(button, near);
        EXPECT_TRUE(found) << screen();
        return found ? Eyes::middleOf(found) : Vec2();
    }
    void raise(int64_t building)
    {
        if (!unitById(building)->isCounting(CountdownType::Build)) BuildingCSHelper::CSUpgradeBuilding(building, 0);
        sync();
        model().setCurrentSelectBuilding(unitById(building));
    }

protected:
    static constexpr int32_t kLastCurrency = 9999;

    int64_t held(int32_t thing)
    {
        server::Client& client = *server.world().clientOf(human().id());
        return thing <= kLastCurrency ? server::Purse(client).stock(thing) : server::countItems(*client.player(), thing);
    }
    void provide(const Spent& spent)
    {
        constexpr int64_t kPlenty = 9;
        server::Client& client = *server.world().clientOf(human().id());
        const int64_t missing = (spent.amount ? spent.amount : kPlenty) - held(spent.thing);
        if (spent.thing > kLastCurrency && missing > 0) server::giveItems(client, *client.player(), spent.thing, static_cast<int>(missing));
    }
    void tapOn(const Vec2& finger, double aSecond)
    {
        constexpr double kSeconds = 5, kTap = 2.0 / 60;
        constexpr int kFrames = 4;
        float tremble = 20;
        for (double passed = 0; passed < kSeconds; passed += 1 / aSecond) {
            tapAt(finger + Vec2(tremble, 0));
            tremble = -tremble;
            step(kFrames, (1 / aSecond - kTap) / kFrames);
        }
    }
};

TEST_P(RepeatedTapsTest, SpendWhatTheyAreMeantForAndNothingElse)
{
    for (const double aSecond : {1.7, 2.5, 4.0, 6.0}) {
        for (const int64_t delay : {80, 300, 600}) {
            for (const Spent& spent : GetParam().spent) provide(spent);
            sync();
            const Vec2 finger = GetParam().open(*this);
            std::vector<int64_t> before;
            for (const Spent& spent : GetParam().spent) before.push_back(held(spent.thing));
            server.behave({.delay = delay});
            tapOn(finger, aSecond);
            server.behave({});
            sync();
            for (size_t i = 0; i < before.size(); ++i) {
                const Spent& spent = GetParam().spent[i];
                EXPECT_EQ(before[i] - held(spent.thing), spent.amount) << spent.thing << ", " << aSecond << " taps/s, " << delay << " ms";
            }
            ModuleManager::Instance()->removeNormalModules();
            visitor.wait(1);
        }
    }
}

const Repeated kDeeds[] = {
    {"VipBadges",
     [](RepeatedTapsTest& player) { return player.open(ModuleId::VipGradeBuy, "btn_use", "VIP badge"); },
     {{kBadge, 2}, {server::Diamond, 0}}},
    {"Hourglasses",
     [](RepeatedTapsTest& player) {
         player.raise(kHeadquarters);
         return player.open(ModuleId::BuildingSpeed, "btn_use", "Overtime");
     },
     {{kMinute, 2}, {kQuarterOfAnHour, 0}}},
    {"Sales",
     [](RepeatedTapsTest& player) { return player.open(ModuleId::Bag, "Sell", "Crate of steel"); },
     {{kSteelCrate, 2}, {kCrystalCrate, 0}}},
};

INSTANTIATE_TEST_SUITE_P(Deeds, RepeatedTapsTest, testing::ValuesIn(kDeeds), [](const auto& each) { return std::string(each.param.name); });

} // namespace
