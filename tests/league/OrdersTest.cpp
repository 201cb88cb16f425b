// Orders between lords and subjects, and league battles: by touches against the local server.
#include "game/config/ConfBattleTarget.h"
#include "game/league/battle/GuildBattleInfo.h"
#include "game/model/CommandModel.h"
#include "game/model/GuildWarModel.h"
#include "game/net/requests/CommandCSHelper.h"
#include "game/net/requests/LeaguebattleCSHelper.h"
#include "server/Achievements.h"
#include "server/Calendar.h"
#include "server/league/Leagues.h"
#include "server/world/Places.h"
#include "tests/support/CityTest.h"
#include "tests/support/Peer.h"

#include <kept/league_life.pb.h>
#include <league_battle.pb.h>
#include <orders.pb.h>
#include <session.pb.h>
#include <shared.pb.h>

using namespace varn;

namespace {

constexpr int kHeldCity = 1001007, kInvader = 1001009;

test::Base commander()
{
    test::Base base;
    base.add(1, 5, 26, 17).add(BuildingType::WeaponCommand, 2, 20, 17);
    return base;
}

class OrdersTest : public test::CityTest {
protected:
    OrdersTest() : CityTest(commander()) {}
    server::World& world() { return server.world(); }
    server::saved::Player& kept() { return *world().players.find(7700); }
    server::Place& heldCity() { return *server::findPlace(world(), kept(), kHeldCity); }
    auto& orders() { return *world().players.world().MutableRepeatedExtension(server::saved::orders); }
    static bool isAskedToOrder() { return find("Give orders", unitOf(BuildingType::WeaponCommand)->getNodeByVarStr("m_ui_node")); }
    void openOrders() { useBuilding(BuildingType::WeaponCommand, "btn_order"); }
    void tapIn(const std::string& what) { tap(find(what, module(ModuleId::Command))); }
    void tellOrder(int id, int64_t subject, int64_t milliseconds)
    {
        say<msg::SCCommandUpdate>(engine::format(
            "add { id: %d type: 2 targetHumanId: %lld isExcuter: false status: 0 leftTime: %lld createTime: 0 isInfoCommand: false "
            "resourceType: 3 resourceAmount: 5 }",
            id, subject, milliseconds));
    }
};

TEST_F(OrdersTest, ALordDemandsAndATruckBringsIt)
{
    server.behave({.delay = 2000});
    openOrders();
    ASSERT_TRUE(waitFor([] { return module(ModuleId::Command); }));
    EXPECT_FALSE(find("txt_title_none")) << "nobody has told yet whom she leads";
    server.behave({});
    ASSERT_TRUE(sees("Your subject"));
    tapIn("btn_close");
    expectServerAgrees();
    EXPECT_TRUE(isAskedToOrder());
    openOrders();
    ASSERT_TRUE(sees("Your subject"));
    sync();
    tapIn("Button_70_1");
    ASSERT_TRUE(sees("You need a steel works of your own first."));
    tapIn("Button_70_0");
    const int most = CommandModel::Instance()->getDResourceByIdType(heldCity().player().id(), CurrencyType::Gold)->amount();
    ASSERT_GT(most, 100);
    EXPECT_TRUE(sees(std::to_string(most / 4)));
    tapIn("slider");
    picture("form");
    tapIn("Demand");
    ASSERT_TRUE(sees("Waiting"));
    ASSERT_EQ(orders().size(), 1);
    EXPECT_FALSE(isAskedToOrder());
    CommandItemData& order = *CommandModel::Instance()->getCommands().back();
    const RunningTime left = std::exchange(order.time, RunningTime(1000));
    visitor.wait(3);
    EXPECT_TRUE(isAskedToOrder()) << "nobody tells that an order has lapsed";
    order.time = left;
    const int amount = orders()[0].amount();
    EXPECT_NEAR(amount, most / 2, most / 50);
    tapIn("New order");
    ASSERT_TRUE(sees("Next order in 00:59:*"));
    CommandCSHelper::CSPublishCommand(heldCity().player().id(), 2, {CurrencyType::Oil, 1});
    EXPECT_TRUE(sees("Your last order to this city still runs."));
    CommandCSHelper::CSObtainResource(orders()[0].id());
    EXPECT_TRUE(sees("There is nothing to unload."));
    ASSERT_TRUE(sees("Delivered", 30));
    picture("delivered");
    EXPECT_EQ(heldCity().prestige(), 70);

    // The truck waits for her.
    logInAgain();
    const auto sign = [this] { return find(heldCity().player().name(), &city()); };
    ASSERT_TRUE(waitFor(sign, 60));
    for (int i = 0; i < 2; ++i) CommandCSHelper::CSObtainResource(orders()[0].id());
    sync();
    EXPECT_EQ(human().gold(), 9000 + amount);
    EXPECT_TRUE(waitFor([&] { return !sign(); }));
}

TEST_F(OrdersTest, TheBarOfACityIsThatOfTheOrderThatRuns)
{
    openOrders();
    ASSERT_TRUE(sees("Your subject"));
    const int64_t subject = heldCity().player().id();
    const auto bar = [] { return dynamic_cast<engine::LoadingBar*>(find("bar", find("scroll_0"))); };
    tellOrder(1, subject, 20'000);
    ASSERT_TRUE(bar());
    EXPECT_GT(bar()->percent(), 90);
    ASSERT_TRUE(waitFor([&] { return !bar(); }, 30));
    tellOrder(2, subject, 10'000);
    ASSERT_TRUE(bar());
    EXPECT_GT(bar()->percent(), 90);
}

TEST_F(OrdersTest, EachCityHasItsOrdersFromTheFirst)
{
    openOrders();
    ASSERT_TRUE(sees("Your subject"));
    const int64_t subject = heldCity().player().id(), another = subject + 1;
    msg::SCFortress news;
    *news.add_fortress() = heldCity();
    news.mutable_fortress(0)->set_id(kHeldCity + 1);
    news.mutable_fortress(0)->mutable_player()->set_id(another);
    news.mutable_fortress(0)->mutable_player()->set_name("Second");
    for (const int held : {0, 1}) {
        const size_t asked = received<msg::CSResourceAmount>().size();
        news.mutable_fortress(0)->set_relation(held ? server::Held : server::Stranger);
        server.send(news);
        sync();
        EXPECT_EQ(received<msg::CSResourceAmount>().size(), asked + held) << "news of a stranger concern no order";
    }

    for (int id = 1; id <= 20; ++id) tellOrder(id, id % 2 ? another : subject, 20'000);
    auto* list = dynamic_cast<engine::ScrollView*>(find("scroll", module(ModuleId::Command)));
    list->jumpToBottom();
    std::vector<engine::Node*> column = shown(find("scroll_0"));
    std::erase_if(column, [](engine::Node* node) { return node->name() != "btn_1"; });
    tap(column.back());
    ASSERT_TRUE(sees("Second"));
    EXPECT_EQ(list->percentVertical(), 0);
}

TEST_F(OrdersTest, ASubjectDeliversOrMissesAndBreaksFree)
{
    openOrders();
    sync();
    server::findPlace(world(), kept(), kInvader)->set_rematchlefttime(world().now() - server::kHour);
    sync();
    const std::vector<engine::Node*> column = shown(find("scroll_0"));
    tap(*std::ranges::find(column, "btn_1", &engine::Node::name));
    ASSERT_TRUE(sees("Your lord"));
    EXPECT_FALSE(find("New order", module(ModuleId::Command)));
    EXPECT_TRUE(find("New order", unitOf(BuildingType::WeaponCommand)->getNodeByVarStr("m_ui_node")));
    picture("lord");
    const int64_t before = human().gold() + human().oil();
    tapIn("Deliver");
    CommandCSHelper::CSExcuteCommand(orders()[0].id());
    ASSERT_TRUE(sees("Delivered"));
    sync();
    EXPECT_EQ(human().gold() + human().oil(), before - 500);
    EXPECT_EQ(server::lordPlace(world(), kept())->contribute(), 30);

    orders()[0].set_given(world().now() - server::kDay);
    ASSERT_TRUE(sees("Deliver"));
    server::lordPlace(world(), kept())->set_contribute(55);
    orders()[0].set_given(world().now() - server::kHour);
    ASSERT_TRUE(sees("Missed"));
    EXPECT_EQ(server::lordPlace(world(), kept())->contribute(), 60) << "never all";
    EXPECT_EQ(server::lordPlace(world(), kept())->prestige(), 40);

    tapIn("Buy free");
    tap("btn_yes");
    ASSERT_TRUE(sees("Your subject"));
    EXPECT_TRUE(find("New order")) << "the orders stay open";
    EXPECT_FALSE(server::lordPlace(world(), kept()));
    tapIn("Raze");
    tap("btn_yes");
    EXPECT_TRUE(sees("You hold no city*"));
    EXPECT_TRUE(orders().empty());
    picture("none");
}

TEST_F(OrdersTest, ASubjectWhoTurnsTheTablesIsAskedForNothingMore)
{
    openOrders();
    ASSERT_TRUE(sees("Demand"));
    msg::SCFortress news;
    *news.add_fortress() = heldCity();
    news.mutable_fortress(0)->set_relation(server::Lord);
    world().clientOf(7700)->send(news);
    ASSERT_TRUE(sees("Your lord"));
    EXPECT_FALSE(find("Demand"));
}

TEST_F(OrdersTest, OnlyTheLordOrdersAndOnlyWhatTheCityCanSpare)
{
    const int64_t subject = heldCity().player().id();
    for (const auto& parameters : std::vector<std::vector<int64_t>>{
             {},
             {CurrencyType::Diamond, 1},
             {CurrencyType::Gold, 0},
             {CurrencyType::Gold, -5},
             {CurrencyType::Gold, (1LL << 32) + 1},
             {CurrencyType::Steel, 1}})
        CommandCSHelper::CSPublishCommand(subject, 2, parameters);
    CommandCSHelper::CSPublishCommand(subject + 1, 2, {CurrencyType::Gold, 1});
    sync();
    EXPECT_TRUE(orders().empty());

    CommandCSHelper::CSPublishCommand(subject, 2, {CurrencyType::Gold, 100});
    sync();
    orders()[0].set_status(server::saved::Order::DELIVERED);
    server.addAccount("bert", "secret");
    test::Peer bert(server);
    bert.enter("bert", "secret", "Bert");
    bert.say<msg::CSObtainResource>("commandId: " + std::to_string(orders()[0].id()));
    bert.await<msg::SCErrorNotice>();
    EXPECT_FALSE(orders()[0].unloaded());
}

class LeagueBattleTest : public OrdersTest {
protected:
    auto& battle() { return *world().players.world().MutableExtension(server::saved::leagueBattles, 0); }
    void open() { tap(find("btn_1", find("node_guild_map"))); }
};

TEST_F(LeagueBattleTest, VictoriesCountAndAnOfficerEndsAClearBattleOnce)
{
    msg::DLeague& league = *server::leaguesOn(world(), 1).front();
    server::joinLeague(world(), kept(), league);
    sync();
    open();
    tap("Begin");
    ASSERT_TRUE(sees("Ends in *"));
    tap(find("Targets", find("node_right")));
    EXPECT_TRUE(sees("First blood"));
    picture("league_battle");
    tap("btn_close");

    server::countFeat(*world().clientOf(7700), kept(), server::Feat::BattlesWon, 100);
    open();
    ASSERT_TRUE(sees("1000"));
    EXPECT_FALSE(find("btn_end"));
    tap("btn_close");
    LeaguebattleCSHelper::CSLeagueBattleDirectAnnounced(true);
    sync();
    EXPECT_FALSE(battle().has_report());

    server::setRole(world(), kept(), server::Role::Marshal);
    LeaguebattleCSHelper::CSLeagueBattleDirectAnnounced(false);
    EXPECT_TRUE(sees("The battle is not decided yet."));
    const int mails = kept().mails_size();
    open();
    tap("Claim victory");
    ASSERT_TRUE(sees("Victory"));
    picture("league_battle_won");
    EXPECT_LT(GuildWarModel::Instance()->getBattleState(), 0);
    msg::SCLeagueBattleBattleReport report;
    report.ParseFromString(battle().report());
    for (int id = 1; id <= 30; ++id) {
        *report.mutable_defender()->add_members() = report.attacker().members(0);
        ConfBattleTarget::m_rows[100 + id].targetName = "Another";
    }
    server.send(report);
    sync();
    auto* side = dynamic_cast<engine::ScrollView*>(find("scroll", find("node_right")));
    side->jumpToBottom();
    tap(find("Targets", find("node_right")));
    EXPECT_EQ(side->percentVertical(), 0) << "another list begins at its top";
    tap("btn_close");

    LeaguebattleCSHelper::CSLeagueBattleDirectAnnounced(true);
    logInAgain();
    open();
    EXPECT_TRUE(sees("Victory"));
    EXPECT_EQ(kept().mails_size(), mails + 1);
}

TEST_F(LeagueBattleTest, ItEndsUnderItsPanelAndTheNextComesADayLater)
{
    msg::DLeague card;
    card.set_name("Alone");
    card.set_flag(1);
    server::foundLeague(world(), kept(), card);
    sync();
    open();
    tap("Begin");
    ASSERT_TRUE(sees("Ends in *"));
    tap("Give up");
    tap("btn_no");
    sync();
    EXPECT_FALSE(battle().has_report());
    tap("Give up");
    const int mails = kept().mails_size();
    battle().set_began(world().now() - 4 * server::kHour);
    ASSERT_TRUE(sees("Defeat"));
    EXPECT_FALSE(find("Give up?"));
    EXPECT_EQ(kept().mails_size(), mails + 1);
    tap("btn_close");
    battle().set_began(world().now() - server::kDay);
    open();
    EXPECT_TRUE(sees("Begin your league's battle of the day? *"));

    // Four hours in all; the attacker may end it after two. Either side needs a lead of 100.
    constexpr int64_t kEarly = 3 * server::kHour, kLate = kEarly - 1;
    EXPECT_EQ(earlyWinner(100, kLate), true);
    EXPECT_EQ(earlyWinner(100, kEarly), std::nullopt);
    EXPECT_EQ(earlyWinner(99, kLate), std::nullopt);
    EXPECT_EQ(earlyWinner(-99, kEarly), std::nullopt);
    EXPECT_EQ(earlyWinner(-100, kEarly), false);
}

} // namespace
