// The VIP window with its panels and the gift pack, by touches against the local server.
#include "engine/widget/ScrollView.h"
#include "game/net/requests/PaymentCSHelper.h"
#include "game/ui/widgets/CountdownNode.h"
#include "server/Calendar.h"
#include "tests/panels/PlayerTest.h"

#include <vip.pb.h>

namespace {

using namespace varn;

constexpr int32_t kDayCard = 50021, kBronze = 50001, kBuildingWork = 1;
constexpr double kHourSeconds = 3600, kDaySeconds = 24 * kHourSeconds;

test::Base withCard()
{
    test::Base base;
    base.human = "level: 9 diamond: 480";
    base.add(1, 5, 26, 17);
    base.more = "items { itemId: 901 sn: 50021 num: 1 }";
    return base;
}

class VipTest : public test::PlayerTest {
protected:
    VipTest() : PlayerTest(withCard()) {}
    engine::PageView& pages() { return dynamic_cast<engine::PageView&>(*find("pageview")); }
};

TEST_F(VipTest, PointsRaiseTheLevelWhoseGiftIsBoughtOnce)
{
    tap("btn_vip");
    ASSERT_TRUE(sees("10/100"));
    EXPECT_FALSE(find("btn_buy", module(ModuleId::Vip)));
    tap("Get points");
    doubleTap(Eyes::findNear("btn_use", "VIP badge"));
    ASSERT_TRUE(sees("You have 110 points.*"));
    EXPECT_EQ(anna().human().diamond(), 400);
    tapNear("btn_use", "VIP trophy");
    ASSERT_TRUE(sees("You don't have enough diamonds."));
    tap("Cancel");
    EXPECT_EQ(received<msg::CSBuyVipGrade>().size(), 1u);
    tapIn(ModuleId::VipGradeBuy, "btn_close");
    ASSERT_TRUE(sees("290 more points to the next level"));

    tap(find("btn_tips", pages().page(0)));
    ASSERT_TRUE(sees("Night shift"));
    picture("vip_item_tip");
    tapAt({20, 20});
    tapIn(ModuleId::Vip, "btn_buy");
    tap("btn_yes");
    ASSERT_TRUE(sees("The gift is in your bag."));
    EXPECT_FALSE(find("btn_buy", module(ModuleId::Vip)));
    PaymentCSHelper::CSBuyVipGift(1);
    ASSERT_TRUE(sees("You have bought this gift already."));
    EXPECT_EQ(anna().human().diamond(), 360);
    EXPECT_EQ(held(kBronze), 3);
    PaymentCSHelper::CSBuyVipGift(2);
    ASSERT_TRUE(sees("This gift is for another VIP level."));

    visitor.drag({700, 200}, {300, 200});
    ASSERT_TRUE(waitFor([&] { return pages().currentPage() == 1; }));
    const Vec2 arrow = Eyes::middleOf(find("btn_arrow_right"));
    for (int page = 2; page < 15; ++page) {
        tapAt(arrow);
        step(4, 1.0 / 30);
    }
    ASSERT_TRUE(waitFor([&] { return pages().currentPage() == 14; })) << "a page for each tap";
    EXPECT_TRUE(find("Privileges of SVIP5", pages().page(14)));
    EXPECT_FALSE(find("btn_arrow_right"));
    tap("btn_help");
    picture("vip_help");
    tapAt({20, 20});

    tap("Get points");
    tapNear("btn_use", "VIP medal"); // for exactly what she has
    ASSERT_TRUE(sees("You have 610 points.*"));
    tapIn(ModuleId::VipGradeBuy, "btn_close");
    EXPECT_EQ(pages().currentPage(), 14) << "she reads on where she was";
    tap("Daily points");
    ASSERT_TRUE(sees("Today's login has brought you 10 points."));
    tap("Get diamonds");
    ASSERT_TRUE(sees("Diamonds are not on sale here*"));
    EXPECT_TRUE(module(ModuleId::Vip)) << "nothing has come in its place";

    ModuleManager::Instance()->showModule(ModuleId::VipGradeBuy);
    tapNear("btn_use", "VIP trophy");
    tap("btn_yes");
    EXPECT_TRUE(module(ModuleId::VipGradeBuy)) << "she looks for diamonds and comes back";
}

TEST_F(VipTest, WhoTapsUntilHerPointsRisePaysOnceAndMayGoOn)
{
    ModuleManager::Instance()->showModule(ModuleId::VipGradeBuy);
    visitor.wait(1);
    const Vec2 finger = Eyes::middleOf(Eyes::findNear("btn_use", "VIP badge"));
    size_t wishes = 0;
    for (const int64_t delay : {80, 80, 450, 450, 900}) {
        server.behave({.delay = delay});
        const auto tapsOn = [&, points = human().vipgrade()] {
            tapAt(finger);
            step(4, 0.06);
            return human().vipgrade() == points;
        };
        ASSERT_TRUE(waitFor([&] { return !tapsOn(); }));
        tapsOn(); // the finger was on its way
        EXPECT_EQ(received<msg::CSBuyVipGrade>().size(), ++wishes) << delay;
        visitor.wait(0.3);
    }
}

TEST_F(VipTest, TimeRunsDownAcrossAPauseAndDaysInARowBringMore)
{
    PaymentCSHelper::CSBuyVipGrade(50011);
    tap("btn_vip");
    ASSERT_TRUE(sees("You have no VIP time"));
    tap("Get time");
    doubleTap(Eyes::findNear("btn_use", "VIP day card"));
    EXPECT_EQ(held(kDayCard), 0);
    EXPECT_EQ(anna().human().diamond(), 400);
    EXPECT_EQ(CountdownNode::freeSeconds(kBuildingWork), 30);
    visitor.wait(1);
    tapNear("btn_use", "VIP day card");
    EXPECT_FALSE(module(ModuleId::VipCardBuy));
    ASSERT_TRUE(sees("1 d 23 h"));
    EXPECT_EQ(anna().human().diamond(), 350);
    picture("vip_active");

    pauseFor(kHourSeconds);
    EXPECT_TRUE(find("1 d 22 h")) << screen();
    pauseFor(kDaySeconds - kHourSeconds);
    EXPECT_EQ(human().vipgrade(), 10 + 100 + 15) << "the second day began while she was there";
    EXPECT_EQ(human().clogindays(), 2);
    logInAgain();
    EXPECT_EQ(human().vipgrade(), 125);
    tap("btn_vip");
    ASSERT_TRUE(sees("23 h 5* min"));
    pauseFor(2 * kDaySeconds);
    EXPECT_TRUE(find("You have no VIP time"));
    EXPECT_EQ(CountdownNode::freeSeconds(kBuildingWork), 0);
    server.dropClients();
    pauseFor(2 * kDaySeconds);
    logInAgain();
    EXPECT_EQ(human().clogindays(), 1);
}

TEST_F(VipTest, TheDaysPackIsShownUntilMidnightAndSellsNothing)
{
    tap("btn_payment_gift");
    ASSERT_TRUE(sees("Bronze ingot"));
    const auto name = [] { return wordsOf(find("txt_pack_name", module(ModuleId::ChargeGift))); };
    const std::string first = name();
    pauseFor(static_cast<double>(server::kDay - engine::now() % server::kDay) / 1000 - 50);
    EXPECT_TRUE(find("00:00:4*", module(ModuleId::ChargeGift))) << screen();
    EXPECT_EQ(name(), first);
    pauseFor(60);
    EXPECT_TRUE(find("23:59:*", module(ModuleId::ChargeGift))) << screen();
    EXPECT_NE(name(), first);
    tap("Close");
    EXPECT_FALSE(module(ModuleId::ChargeGift));
    picture("main_screen_with_pack");
    EXPECT_EQ(anna().human().diamond(), 480);
}

} // namespace
