// The bag, the rankings and the achievements, by touches against the local server.
#include "engine/widget/Controls.h"
#include "engine/widget/ScrollView.h"
#include "game/model/ItemModel.h"
#include "game/net/requests/AchievementCSHelper.h"
#include "game/net/requests/ItemCSHelper.h"
#include "server/Reply.h"
#include "tests/support/CityTest.h"

#include <bag.pb.h>
#include <tasks.pb.h>

namespace {

using namespace varn;

// These are kinds of item, by sn. The model is asked by kind, while the requests to the server
// name a stack by its itemId: the gold crates are stack 901 and the barrels stack 902.
constexpr int32_t kGoldCrate = 10001, kOilBarrel = 10002;

test::Base stocked()
{
    // The tests count on these numbers: gold and oil begin at 0, so that what a sale or a crate
    // brings can be read directly, and the three stacks hold 99, 2 and 1, so that a line of the
    // bag can be found by its count.
    test::Base base;
    base.human = "level: 9 diamond: 100 gold: 0 oil: 0 medals: 300";
    base.add(1, 5, 26, 17);
    base.more = "items { itemId: 901 sn: 10001 num: 99 } items { itemId: 902 sn: 10002 num: 2 } items { itemId: 903 sn: 30001 num: 1 }";
    return base;
}

class BagTest : public test::CityTest {
protected:
    BagTest() : CityTest(stocked()) {}
    // Reads the game's own model, not the server's world, so a sync has to come between a request
    // and this.
    static int32_t held(int32_t sn) { return ItemModel::Instance()->getItemNumBySnId(sn, false); }
    // Looks for the node below the panel alone, since names such as btn_close or words such as
    // Medals may also stand elsewhere on the screen.
    void tapIn(ModuleType panel, const std::string& what) { tap(find(what, module(panel))); }
};

TEST_F(BagTest, SellsAndOpensUntilTheStoresAreFull)
{
    tap("btn_bag");
    tap("Crate of oil");
    ASSERT_TRUE(sees("Sells for"));
    picture("bag");
    tap("Sell");
    sync();
    // One tap sells one piece: 2 barrels become 1, and gold goes from 0 to 400.
    EXPECT_EQ(held(kOilBarrel), 1);
    EXPECT_EQ(human().gold(), 400);

    tapNear("Use", "Crate of gold");
    ASSERT_TRUE(sees("1/99"));
    // Use on another line opens the dialog for that line but leaves the selection on the barrel
    // that was tapped first.
    EXPECT_EQ(ItemModel::Instance()->getSelectedSn(), kOilBarrel);
    // The count starts at 1 and must not fall below it. If the minus led to 0, the plus would only
    // bring it back to 1/99 and not to 2/99.
    tapIn(ModuleId::BagUse, "btn_reduce");
    tapIn(ModuleId::BagUse, "btn_plus");
    ASSERT_TRUE(sees("2/99"));
    // The tap hits the middle of the slider, about half of 99. Some 49 crates are used and 50
    // remain, give or take one for rounding.
    tapIn(ModuleId::BagUse, "slider");
    picture("bag_use");
    tapIn(ModuleId::BagUse, "btn_use");
    ASSERT_TRUE(sees("Not enough room"));
    tap("OK");
    sync();
    const int32_t left = held(kGoldCrate);
    EXPECT_NEAR(left, 50, 1);
    // Gold stops exactly at the limit of the stores, although the crates held more; the warning
    // before it was about this loss.
    EXPECT_EQ(human().gold(), model().getResMax(CurrencyType::Gold));
    EXPECT_FALSE(module(ModuleId::BagUse));

    // The line is found by its new count this time. With full stores the use is refused and the
    // dialog stays open, so it has to be closed by hand.
    tapNear("Use", std::to_string(left));
    tapIn(ModuleId::BagUse, "btn_use");
    ASSERT_TRUE(sees("Your stores are full."));
    tapIn(ModuleId::BagUse, "btn_close");
    tap("Materials");
    ASSERT_TRUE(sees("You have nothing of this kind."));
    tap("Other");
    tap("Use");
    EXPECT_TRUE(module(ModuleId::ChangeRoleName));

    // Nor does the server give in to a game that does not ask first.
    ItemCSHelper::CSItemUse(901, 1, 0, "");
    // Together with the use above, these ask for a crate, a sale of a crate, more barrels than the
    // one she has, and a negative number. None of them may change a count.
    ItemCSHelper::CSItemBagSell(901, 1);
    ItemCSHelper::CSItemBagSell(902, 2);
    ItemCSHelper::CSItemBagSell(902, -1);
    sync();
    // The new login loads the bag from the server again, so the counts below are what it really
    // kept.
    logInAgain();
    EXPECT_EQ(held(kGoldCrate), left);
    EXPECT_EQ(held(kOilBarrel), 1);
}

TEST_F(BagTest, TabsStayAsTheyAreOverAPageOfTheScripts)
{
    tap("btn_bag");
    // The chosen tab is the one whose button is disabled. The bag must be open, as the result of
    // find is dereferenced unchecked.
    const auto isChosen = [](const char* tab) { return !dynamic_cast<engine::Widget&>(*find(tab, module(ModuleId::Bag))).isEnabled(); };
    engine::Node* list = find("scroll_bag");
    ASSERT_TRUE(list);
    say<msg::SCItemChange>("add { itemId: 904 sn: 50001 num: 150 }");
    ASSERT_TRUE(sees("150")) << "on the tab's mark";
    // A hidden list stands for a page of the scripts lying over the bag. Until it is visible
    // again, a tap on a tab neither moves the choice nor clears the mark.
    list->setVisible(false);
    tap("Materials");
    EXPECT_TRUE(isChosen("tab1"));
    EXPECT_TRUE(find("150")) << "nobody has looked at it yet";
    list->setVisible(true);
    tap("Materials");
    EXPECT_TRUE(isChosen("tab2"));
    EXPECT_FALSE(isChosen("tab1"));
}

TEST_F(BagTest, AStackThatGoesUnderItsDialogTakesNoOtherWithIt)
{
    tap("btn_bag");
    tapNear("Use", "Crate of oil");
    ASSERT_TRUE(sees("1/2"));
    for (int i = 0; i < 2; ++i) run("varn.ItemUtil:useItem(902)");
    sync();
    ASSERT_EQ(held(kOilBarrel), 0);
    const int64_t oil = human().oil();
    EXPECT_GT(oil, 0);
    // The dialog may have closed by itself or still be there; both are accepted. If it is there,
    // its button must not fall through to the gold crates.
    if (module(ModuleId::BagUse)) tapIn(ModuleId::BagUse, "btn_use");
    sync();
    EXPECT_EQ(held(kGoldCrate), 99);
    EXPECT_EQ(human().oil(), oil);
    EXPECT_EQ(human().gold(), 0);
}

TEST_F(BagTest, AHastyFingerSellsNothingElse)
{
    say<msg::SCItemChange>("add { itemId: 904 sn: 10003 num: 7 }");
    tap("btn_bag");
    ASSERT_TRUE(sees("7"));
    // A point is kept and not a node, because other lines will move under it.
    const Vec2 finger = Eyes::middleOf(Eyes::findNear("Sell", "2"));
    // Another stack takes its place each time, at last one of the same crates: she goes on with that as soon as it can be seen.
    const std::pair<const char*, double> kNews[] = {
        {"del: 902", 1.2}, {"add { itemId: 905 sn: 10002 num: 2 }", 1.2}, {"add { itemId: 909 sn: 10002 num: 1 }", 0.3}};
    size_t sold = 0;
    for (const auto& [news, pause] : kNews) {
        say<msg::SCItemChange>(news);
        // The first tap after the news adds 0 to the expected sales, the second, after the pause,
        // adds 1. Three pieces of news thus end with sold at 3. Requests are counted, not what the
        // server made of them.
        for (const size_t more : {0, 1}) {
            tapAt(finger);
            sync();
            EXPECT_EQ(received<msg::CSItemBagSell>().size(), sold += more) << news;
            visitor.wait(pause);
        }
    }

    // At the end of a long list the other lines come down to the place of the last, also what she sold before it.
    say<msg::SCItemChange>("add { itemId: 906 sn: 10004 num: 13 }");
    dynamic_cast<engine::ScrollView&>(*find("scroll_bag")).jumpToBottom();
    visitor.wait(1);
    const Vec2 last = Eyes::middleOf(Eyes::findNear("Sell", "13"));
    for (const float above : {200, 0}) tapAt(last + Vec2(0, above));
    // Without this wait the next tap could be swallowed by the resting button, and the test would
    // pass without proving anything about the list.
    visitor.wait(0.5); // the buttons rest after a tap
    say<msg::SCItemChange>("del: 906");
    tapAt(last);
    sync();
    EXPECT_EQ(received<msg::CSItemBagSell>().size(), sold + 2);
}

TEST_F(BagTest, TheAwardsScrollToTheFirstThatWaits)
{
    // The sale goes first so that Trader has something to claim. Two claims each for 1 and 2 then
    // clear the entries above it.
    ItemCSHelper::CSItemBagSell(902, 1);
    for (int stage = 1; stage <= 2; ++stage)
        for (const int32_t sn : {1, 2}) AchievementCSHelper::CSReceiveAchievement(sn);
    sync();
    tap("btn_achieve");
    visitor.wait(3);
    const engine::Node *claim = find("Claim"), *list = find("scroll", module(ModuleId::Achievement));
    ASSERT_TRUE(claim && list);
    // The button lies within half a list's height of the list's middle, which means it was
    // scrolled into view.
    EXPECT_LT(std::abs(Eyes::middleOf(claim).y - Eyes::middleOf(list).y), list->contentSize().height / 2);
    EXPECT_EQ(Eyes::findNear("Claim", "Trader"), claim);
}

TEST_F(BagTest, EachStageOfAnAchievementPaysOnce)
{
    constexpr int32_t kSeatOfPower = 1, kTrader = 8;
    tap("btn_achieve");
    for (int stage = 1; stage <= 2; ++stage) {
        tapNear("Claim", "Seat of power");
        sync();
    }
    ASSERT_TRUE(sees("5 / 10"));
    EXPECT_EQ(human().diamond(), 160);
    picture("awards");
    // All three are refused: the next stage stands at 5 of 10, Trader has no sale yet, and 999
    // does not exist. The sale must follow these claims, or Trader's would be paid.
    for (const int32_t sn : {kSeatOfPower, kTrader, 999}) AchievementCSHelper::CSReceiveAchievement(sn);
    ItemCSHelper::CSItemBagSell(902, 1);
    sync();
    logInAgain();
    EXPECT_EQ(human().diamond(), 160);
    // Of the two claims for Trader one is paid: 160 becomes 170, not 180.
    for (const int32_t sn : {kSeatOfPower, kTrader, kTrader}) AchievementCSHelper::CSReceiveAchievement(sn);
    sync();
    EXPECT_EQ(human().diamond(), 170);
}

TEST_F(BagTest, RankingsShowTheNeighboursAndHerOwnPlace)
{
    tap("btn_rank");
    ASSERT_TRUE(sees("Your place"));
    tapIn(ModuleId::Rank, "Medals");
    sync();
    EXPECT_GT(human().medalrank(), 10);
    // Written straight into the server's world, so the game learns of it only with a later answer.
    server.world().players.find(human().id())->mutable_human()->set_medals(2'000'000'000);
    tapIn(ModuleId::Rank, "League");
    ASSERT_TRUE(sees("Northern Crown"));
    EXPECT_EQ(human().medalrank(), 1) << "also while she looks elsewhere";
    tapIn(ModuleId::Rank, "Medals");
    ASSERT_TRUE(sees("2000000000"));
    tapIn(ModuleId::Rank, "2000000000");
    ASSERT_TRUE(sees("Copy name"));
    picture("rank_honour");
    tap("Copy name");
    ASSERT_TRUE(sees("The name has been copied."));
    tap(Eyes::findNear("icon_rank_arrow", "2000000000"));
    ASSERT_TRUE(sees("1d"));
    tap("Rules");
    ASSERT_TRUE(sees("The best hundred*"));
    picture("rank_rules");
    tapAt({568, 320});
    tapIn(ModuleId::Rank, "Charm");
    sync();
    picture("rank_charm");
    tapIn(ModuleId::Rank, "Level");
    sync();
    picture("rank_level");

    // The answer finds no panel.
    tapIn(ModuleId::Rank, "Medals");
    // No sync stands between the two taps, so the panel is gone before the list arrives.
    tapIn(ModuleId::Rank, "btn_close");
    sync();
    EXPECT_FALSE(module(ModuleId::Rank));
}

} // namespace
