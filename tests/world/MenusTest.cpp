// The menus of the world map, by touches against the local server.
#include "game/city/collect/ResCollectManager.h"
#include "game/city/scene/OtherCityModules.h"
#include "game/city/scene/ResCity.h"
#include "game/city/unit/ActorUnit.h"
#include "game/city/wall/WallGroupUnit.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/ItemModel.h"
#include "game/model/WorldModel.h"
#include "server/world/Clouds.h"
#include "tests/support/MapVisitor.h"
#include "tests/world/Commander.h"

#include <league.pb.h>
#include <session.pb.h>

namespace {

using namespace varn;
using namespace test;

// Plays the menus of the world map with simulated touches and checks three things: what is drawn,
// what the client's model holds and which requests reached the local server. Before each test the
// fixture enters the game, prepares the server's world and goes out to the map. Most tests then
// call open(), which taps a place and needs a menu to come up, and change(), which edits the
// server's copy of a place and tells the client. The record() helper reads the client's copy, so
// comparing it after a change shows whether the news arrived. UnarmedTest runs on the same set-up
// with another commander.
class MenusTest : public MapVisitor {
protected:
    explicit MenusTest(const Base& base = commander()) : MapVisitor(base) {}
    void SetUp() override
    {
        // The order matters: campaign() works on the player behind the client of human(), and that
        // lookup is dereferenced unchecked, so the game is entered first.
        enter();
        campaign(server.world(), *server.world().clientOf(human().id())->player());
        goOut();
    }

    // There are dozens, and drawing them takes longer than all the rest.
    void sketch(const std::string& name)
    {
        // Any value of GALLERY will do, even an empty one, because only the presence of the
        // variable is tested.
        if (std::getenv("GALLERY")) snapshot(name);
    }
    // The id must already be known to the model, since the lookup is dereferenced unchecked. Fetch
    // the record anew after a change instead of keeping the reference.
    static const msg::DFortress& record(int32_t id) { return *WorldModel::Instance()->getFortressById(id); }
    // The name must be on the screen, and a node that is no Widget makes the cast throw
    // std::bad_cast.
    static bool isEnabled(const std::string& button) { return dynamic_cast<engine::Widget&>(*find(button)).isEnabled(); }
    // The window of the uppermost menu, on the screen; empty while none is open.
    static engine::Rect window()
    {
        const engine::Node* frame = find("menu_frame");
        return frame ? engine::Rect(frame->toWorld({}), frame->contentSize()) : engine::Rect();
    }
    static bool isMenuOpen() { return find("menu_frame") != nullptr; }
    void closeMenu()
    {
        // Above or below the row in which one or two menus stand.
        const float free = window().midY() > 320 ? window().y - 70 : window().maxY() + 70;
        // The drag starts 70 clear of the window, so the finger meets the map and not the menu. A
        // window from y 200 to 500 has its middle at 350, which is above 320, so the drag runs at
        // y 130.
        visitor.drag({300, free}, {330, free});
        ASSERT_FALSE(isMenuOpen());
    }
    // A failed ASSERT in a helper leaves only that helper. The failure is recorded, but the
    // calling test runs on.
    void open(int32_t id)
    {
        // With the old menu left open, the check below would pass even if the tap had done
        // nothing.
        if (isMenuOpen()) closeMenu();
        tapPlace(id);
        ASSERT_TRUE(isMenuOpen()) << id << ": " << screen();
    }
    // The server changes a place, and says so.
    void change(int32_t id, const std::function<void(server::Place&)>& how)
    {
        // The function gets the server's own object, not a copy, so the edit lasts for the rest of
        // the test.
        server::Client& client = *server.world().clientOf(human().id());
        server::Place& changed = *server::findPlace(server.world(), *client.player(), id);
        how(changed);
        // Told only after the edit, or the client would hear the old values. The sync() that
        // follows lets callers check the model or the menu straight away.
        server::tellPlace(client, changed);
        sync();
    }
    // Needs the cloud to be unexplored still. It ends with the lord's place known to the model and
    // his city shown on the map.
    void findLord()
    {
        tapCloud(kLordsCloud);
        ASSERT_TRUE(sees("Explore"));
        picture("menu_cloud");
        tap("Explore");
        ASSERT_TRUE(waitFor([] { return WorldModel::Instance()->getFortressById(kLord); }));
        // An hour before the server's present time, so the wait for a rematch is already over when
        // the lord's menu is used.
        change(kLord, [this](server::Place& city) { city.set_rematchlefttime(server.world().now() - server::kHour); });
        ASSERT_TRUE(waitFor([] { return map().getMyLordCityUi(); }));
        visitor.wait(1);
    }
    static engine::Node* planeOf(int32_t id)
    {
        const Vec2 city = place(id).getPosNode()->toWorld({});
        // A plane is recognised by where it stands: the grandparent of its ui_node must be less
        // than 1 away from the place. Without such a node the result is null.
        for (engine::Node* node : shown(map().getNodeCover()))
            if (node->name() == "ui_node" && node->parent()->parent()->toWorld({}).distance(city) < 1) return node;
        return nullptr;
    }
    void tapPlaneOf(int32_t id)
    {
        if (isMenuOpen()) closeMenu();
        ASSERT_TRUE(planeOf(id));
        // The plane has to be in view before its button can be touched. It is looked up again for
        // the tap, after the map has moved.
        bring(planeOf(id));
        tap(find("btn_1", planeOf(id)));
    }
    // Everybody lands, until the result is read.
    void winBattle(const std::string& verdict)
    {
        ASSERT_TRUE(sees("Retreat")) << screen();
        visitor.wait(1);
        // Each round picks a squad by its label and taps the ground to land it. The loop ends
        // early when no label beginning with X is left, so fewer than three squads will do.
        for (int squad = 0; squad < 3 && find("X*"); ++squad) {
            tap("X*");
            tapAt({90, 290});
        }
        ASSERT_TRUE(stepUntil([] { return module(ModuleId::BattleResult); }, 200, 0.25)) << screen();
        ASSERT_TRUE(sees(verdict));
        visitor.wait(4);
        tap("Return");
    }
};

TEST_F(MenusTest, EveryPlaceHasItsMenu)
{
    struct Case {
        const char* picture;
        int32_t place;
        std::vector<std::string> words;
    };
    // The garrison stands on both sides of the invader, so that the second visit shows whether the
    // locked button or the note of the invader's menu has stayed behind. A star at the end leaves
    // room for a running clock: 06:5* fits 06:50 to 06:59.
    const Case cases[] = {
        {"menu_home", kOwnBase, {"Enter"}},
        {"menu_garrison", kGarrison, {"Border Post", "Attack", "50"}},
        {"menu_invader", kInvader, {"Strike back", "00:24:*"}},
        {"menu_garrison", kGarrison, {"Border Post", "Attack", "50"}},
        {"menu_stranger", kStranger, {"Invade", "Free", "35"}},
        {"menu_vassal", kVassal, {"Lord:", "X1"}},
        {"menu_subject", kSubject, {"Your subject", "Set free", "Raze", "60", "40", "Next tribute in 06:5*"}},
        {"menu_besieged", kBesieged, {"Plunder", "150", "400", "Lord: *"}},
        {"menu_point", kMine, {"Old Mine", "Spoils", "50"}},
        {"menu_site", kSite, {"Pumping oil", "350 an hour", "01:5*"}},
        {"menu_free_land", kFreeLand, {"Resource land", "350 an hour"}},
        {"menu_others_land", kOthersLand, {"Held by", "350 an hour"}},
        {"menu_own_land", kOwnLand, {"Enter the fortress", "350 an hour"}},
        {"menu_limited", kDen, {"Smugglers' Den", "Attack"}},
        {"menu_spent", kSpentDepot, {"More today", "20", "Purchases left: 2"}},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.picture);
        open(each.place);
        // EXPECT and not ASSERT, so one missing word doesn't hide the results of the places that
        // follow.
        for (const std::string& words : each.words) EXPECT_TRUE(sees(words, 0.2));
        if (each.place == kGarrison || each.place == kInvader) {
            // The search is kept to the menu's own branch, because other screens have a btn_attack
            // as well.
            EXPECT_EQ(dynamic_cast<engine::Widget&>(*find("btn_attack", find("menu_frame")->parent())).isEnabled(),
                      each.place == kGarrison);
            EXPECT_EQ(find("txt_noattack") != nullptr, each.place == kInvader);
        }
        sketch(each.picture);
    }

    open(kSubject);
    tapNear("btn_info", "Prestige");
    ASSERT_TRUE(sees("Prestige and tribute"));
    sketch("menu_bond_tip");
    find("panel_close_self", module(ModuleId::WorldConquerTips))->removeFromParent(); // a layout may be without
    tapAt({20, 320});
    EXPECT_FALSE(module(ModuleId::WorldConquerTips));
    EXPECT_TRUE(isMenuOpen()) << "that tap was the tip's alone";

    tapPlaneOf(kInvader);
    ASSERT_TRUE(sees("An invader is coming"));
    sketch("menu_invaders_plane");
    // The report takes the place of the first window, and its pointer must stay within 1 of where
    // it was, still aimed at the same plane.
    const Vec2 pointer = find("world_dialog_line")->toWorld({});
    tap("Scouts' report");
    ASSERT_TRUE(sees("This army will besiege*"));
    EXPECT_LT(find("world_dialog_line")->toWorld({}).distance(pointer), 1);
    sketch("menu_invasion_report");
    closeMenu();

    const std::pair<int32_t, const char*> tips[] = {
        {kRematch, "You have beaten*"}, {kBesieged, "Your army waits this long*"}, {kInvader, "Strike back before*"}};
    for (const auto& [id, words] : tips) {
        bring(place(id).getPosNode());
        tap(find("btn_time", place(id).getNode()));
        EXPECT_TRUE(sees(words, 0.2));
        sketch("time_tip");
        // Opening another menu must clear the tip away, which the next line checks by its words.
        open(kGarrison);
        EXPECT_FALSE(find(words));
        closeMenu();
    }

    tapCloud(2001000);
    EXPECT_TRUE(sees("You need radar level 2*"));
    sketch("menu_cloud_tip");
    closeMenu();

    tap("btn_help");
    for (int page = 1; page <= 5; ++page) {
        ASSERT_TRUE(sees(engine::format("%d / 5", page)));
        sketch(engine::format("world_help_%d", page));
        if (page < 5) tap("Next");
    }
    EXPECT_FALSE(find("Next"));
    // A tap on the page itself must leave the help open, for the next line still looks for a node
    // inside it.
    tapAt({568, 300});
    find("panel_close_self", module(ModuleId::WorldHelp))->removeFromParent();
    tapAt({20, 320});
    EXPECT_FALSE(module(ModuleId::WorldHelp));
    open(kOwnBase);
    tap("Enter");
    EXPECT_FALSE(isOnMap());
    EXPECT_FALSE(isMenuOpen());
}

TEST_F(MenusTest, AMenuStaysOnTheScreenAndPointsAtItsPlace)
{
    const engine::Rect screenArea({}, ViewSizeManager::Instance()->getDesignSize());
    // Two opposite corners are enough, since the window is an upright rectangle.
    const auto isInside = [&] { return screenArea.contains(window().origin()) && screenArea.contains({window().maxX(), window().maxY()}); };
    // Three places at four points make twelve cases. The heights 329 and 332 lie on either side of
    // 330, where the pointer changes over, and the other points press the window against the edges
    // of the screen.
    for (const int32_t id : {kSubject, kBesieged, kDen})
        for (const Vec2 point : {Vec2(8, 329), Vec2(500, 332), Vec2(1130, 150), Vec2(60, 630)}) {
            SCOPED_TRACE(engine::format("%d at %.0f, %.0f", id, point.x, point.y));
            // The checks use the point that bring() returns, not the one asked for.
            const Vec2 at = bring(place(id).getPosNode(), point);
            place(id).doBtnShow(); // a finger would meet the overlay's buttons there
            step();
            EXPECT_TRUE(isInside());
            // A place above 330 gets the pointer named with "up", a lower one the plain pointer:
            // 332 takes the first and 329 the second.
            const engine::Node* pointer = find(at.y > 330 ? "world_dialog_line_up" : "world_dialog_line");
            ASSERT_TRUE(pointer);
            // The pointer follows the place but keeps away from the sides: for a place at x 8 it
            // is expected at 24, and for one at 1130 at 1112.
            EXPECT_NEAR(Eyes::middleOf(pointer).x, std::clamp(at.x, 24.f, 1112.f), 0.5);
            EXPECT_NEAR(Eyes::middleOf(pointer).y, at.y, 40);
            // The chat gives way to a low window: it is visible exactly when the window begins at
            // 90 or higher.
            EXPECT_EQ(module(ModuleId::ChatDialog)->isVisible(), window().y >= 90);
            if (id == kBesieged) {
                // Conquer opens a second menu beside the first, and window() then measures that
                // one. It must keep the same height and stand to the right when the place is left
                // of the middle at 568, otherwise to the left.
                const engine::Rect first = window();
                tap("Conquer");
                EXPECT_TRUE(isInside());
                EXPECT_EQ(window().y, first.y);
                EXPECT_EQ(window().x > first.x, at.x < 568);
            }
            if (id == kBesieged) sketch(engine::format("menu_edge_%d_%.0f_%.0f", id, point.x, point.y));
            closeMenu();
        }
}

TEST_F(MenusTest, AMenuStaysOpenForAHastyFingerAndClosesWithADrag)
{
    using Phase = engine::EventDispatcher::Phase;
    // Sends one phase at a time, so that the test can look at the screen while the finger is still
    // down.
    const auto touch = [this](Phase phase, const Vec2& point) {
        engine::Director::instance().events().touch(phase, {{0, point}});
        step();
    };
    for (engine::Node* tapped : {place(kOwnBase).getPosNode(), place(kGarrison).getPosNode(), place(kMine).getPosNode(),
                                 cloud(kLordsCloud).getNode(), cloud(2001000).getNode()}) {
        SCOPED_TRACE(tapped->name());
        const Vec2 at = bring(tapped);
        tapThere(at);
        // The second tap falls on the same spot at once, as from an impatient finger, and must not
        // close what the first one opened.
        tapAt(at);
        ASSERT_TRUE(isMenuOpen());

        const Vec2 beside(window().midX(), window().y - 70), corner = map().position();
        touch(Phase::Began, beside);
        // Both moves come before the finger is lifted: the menu must be gone and the map moving
        // during the drag, not only at its end.
        for (const float way : {10.f, 20.f}) touch(Phase::Moved, beside + Vec2(way, 0));
        EXPECT_FALSE(isMenuOpen()) << "it would stay behind";
        EXPECT_NE(map().position(), corner);
        touch(Phase::Ended, beside + Vec2(20, 0));
    }

    // So does a tip that has taken a menu's place.
    open(kGarrison);
    // The spot is worked out once, so the second tap goes to the same point whatever the first has
    // put there.
    const Vec2 gold = Eyes::middleOf(find("btn_1", find("node_2", module(ModuleId::WorldUi))));
    for (int taps = 0; taps < 2; ++taps) tapAt(gold);
    EXPECT_TRUE(!isMenuOpen() && find("txt_output"));
}

TEST_F(MenusTest, NewsOfAMarchOpenNothingForWhoHasGoneHome)
{
    open(kStranger);
    tap("Invade");
    ASSERT_TRUE(sees("Your army is marching"));
    closeMenu();
    tap("btn_home");
    ASSERT_TRUE(sees("Build"));
    // The server's word of the march arrives while the player is at home. It must not be kept and
    // open a menu on the return to the map.
    say<msg::SCInvadeSuccess>(engine::format("id: %d", kStranger));
    tap("btn_attack");
    awaitMap();
    EXPECT_FALSE(isMenuOpen());
}

TEST_F(MenusTest, AMarchFromItsStartToAConquest)
{
    open(kStranger);
    tap("Invade");
    ASSERT_TRUE(sees("Your army is marching"));
    EXPECT_EQ(human().power(), 65);
    sketch("march_begins");
    // The menu and the plane show the time of the same march, and they must agree in every one of
    // the 90 frames, also when a second turns over.
    for (int frame = 0; frame < 90; ++frame) {
        step();
        ASSERT_EQ(wordsOf(find("txt_time", find("WorldCityMenuUi"))), wordsOf(find("txt_time", planeOf(kStranger))));
    }
    // The price of arriving at once falls with the time left, so it must be lower after the 60
    // steps. The label has to begin with a number for stoi.
    const int firstPrice = std::stoi(wordsOf(find("txt_dimon")));
    step(60, 1);
    EXPECT_LT(std::stoi(wordsOf(find("txt_dimon"))), firstPrice);

    open(kStranger);
    // While the army is still on its way, the target can be neither conquered nor plundered.
    EXPECT_FALSE(isEnabled("Conquer"));
    EXPECT_FALSE(isEnabled("Plunder"));
    sketch("march_city_locked");

    tapPlaneOf(kStranger);
    tap("Use an item");
    ASSERT_TRUE(sees("00:01:5*"));
    EXPECT_GT(Eyes::middleOf(find("Tailwind")).y, Eyes::middleOf(find("Forced march")).y);
    picture("march_items");
    // One Tailwind takes a minute off, from 00:01:5* to 00:00:5*, and leaves a single one in
    // stock.
    tapNear("Use", "Tailwind");
    ASSERT_TRUE(sees("00:00:5*"));
    EXPECT_EQ(ItemModel::Instance()->getItemNumBySnId(kTailwind, false), 1);
    tap("btn_close");

    tapPlaneOf(kStranger);
    ASSERT_TRUE(sees("Arrive now"));
    EXPECT_TRUE(stepUntil([] { return !isMenuOpen(); }, 60, 0.5)) << "it closes when the army is there";
    open(kStranger);
    ASSERT_TRUE(sees("More gold", 0.2));
    tap("Conquer");
    winBattle("Conquered");
    awaitMap();
    EXPECT_TRUE(last<msg::CSAttackFortress>().isconquer());
    // The kind of attack is kept in the model: 3 here for conquering a stranger, while the
    // scouting test expects 2 for plunder and 4 for an attack on the lord.
    EXPECT_EQ(WorldModel::Instance()->getAttackType(), 3);
    open(kStranger);
    EXPECT_TRUE(sees("Your subject"));
    EXPECT_FALSE(isEnabled("Raze"));
    picture("conquered");

    // Diamonds end the next one at once, and so does an item that is longer than the rest.
    open(kVassal);
    tap("Invade");
    tap("Arrive now");
    ASSERT_TRUE(sees("Spend 7 of your diamonds to bring*"));
    tap("btn_yes");
    sync();
    // The question named 7 diamonds, and 500 less 7 leaves 493.
    EXPECT_EQ(human().diamond(), 493);
    EXPECT_EQ(record(kVassal).leftfortresstime(), 0);
    // A new arrival time 90 seconds ahead puts an army on the road again. The item covers more
    // than that, so the march ends and the list of items has to close by itself.
    change(kVassal, [&](server::Place& city) { city.set_leftfortresstimestamp(server.world().now() + 90'000); });
    visitor.wait(0.5);
    tapPlaneOf(kVassal);
    tap("Use an item");
    tapNear("Use", "Forced march");
    EXPECT_TRUE(waitFor([] { return !module(ModuleId::WorldSpeedUp); }));
}

TEST_F(MenusTest, DeedsWithoutABattle)
{
    // A copy, because the record is about to change and the old name is needed for comparison.
    const std::string stranger = record(kStranger).player().name();
    open(kStranger);
    tap("Recruit");
    sync();
    EXPECT_EQ(last<msg::CSInviteHuman>().humanid(), record(kStranger).player().id());
    // Answers now take four seconds, which leaves time to open the menu between the search and its
    // result. The attack buttons must rest until the new opponent is known.
    server.behave({.delay = 4000});
    tap("Change");
    tap("Search");
    open(kStranger);
    for (const char* button : {"btn_attack", "btn_conquer"})
        EXPECT_TRUE(dynamic_cast<engine::Widget&>(*find(button, find("menu_frame")->parent())).isResting()) << "whom would it hit?";
    EXPECT_TRUE(waitFor([&] { return record(kStranger).player().name() != stranger; }, 5));
    server.behave({});
    // Lets a minute go by before the second search. Without a fresh start the free search would
    // then be about 29 minutes away, so more than 29.5 proves that the half hour began again.
    step(60, 1);
    open(kStranger);
    tap("Change");
    tap("Search");
    sync();
    EXPECT_GT(place(kStranger).fortressTimeLeft(), 29.5 * 60'000) << "the next free search is half an hour away again";

    // The tribute falls due now, before the subject is set free. It is the gold that waits at home
    // at the end of this test.
    change(kSubject, [&](server::Place& city) { city.set_collectlefttimestamp(server.world().now()); });
    open(kSubject);
    tap("Set free");
    tap("Cancel");
    EXPECT_TRUE(isMenuOpen());
    tap("Set free");
    tap("OK");
    sync();
    EXPECT_EQ(record(kSubject).relation(), FortressRelation::Stranger);
    EXPECT_EQ(WorldModel::Instance()->getConquerCount(), 1);
    change(kSubject, [](server::Place& city) { city.set_relation(FortressRelation::Held); });
    visitor.wait(0.5);
    open(kSubject);
    tap("Set free");
    // The relation changes while the question is still on the screen, so the answer comes too late
    // and must not lower the number of conquests again.
    change(kSubject, [](server::Place& city) { city.set_relation(FortressRelation::Stranger); });
    tap("OK");
    EXPECT_EQ(WorldModel::Instance()->getConquerCount(), 1) << "he has freed himself";

    open(kSpentDepot);
    tap("More today");
    sync();
    EXPECT_EQ(record(kSpentDepot).count(), 3);
    // The menu's price of 20 is paid from 500 diamonds; the shift ended below costs 10 more and
    // leaves 470.
    EXPECT_EQ(human().diamond(), 480);

    open(kSite);
    tap("Finish now");
    ASSERT_TRUE(sees("Spend 10 of your diamonds to end the shift*"));
    tap("btn_yes");
    sync();
    EXPECT_EQ(human().diamond(), 470);

    findLord();
    open(kOwnBase);
    picture("menu_home_with_lord");
    tap("Find the lord");
    ASSERT_TRUE(sees("Your lord"));
    picture("menu_lord");
    tap("Buy free");
    ASSERT_TRUE(sees("8400"));
    EXPECT_TRUE(module(ModuleId::ResAskDialog));
    picture("ransom");
    // The question about diamonds comes only when gold is short, so the test would prove nothing
    // with 8400 or more. With 5000 gold, for example, the question would have to name 3400.
    ASSERT_LT(human().gold(), 8400);
    tap("OK");
    ASSERT_TRUE(sees(std::to_string(8400 - human().gold()))) << "diamonds pay for the rest";
    tap("btn_yes");
    sync();
    EXPECT_FALSE(WorldModel::Instance()->getMyFortress()->has_owner());
    EXPECT_LT(human().diamond(), 470);

    // The site's oil and the subject's last tribute wait at home.
    open(kOwnBase);
    tap("Enter");
    // The oil is two hours' worth at the 350 an hour that the site's menu shows.
    for (const auto& [id, currency, load] : {std::tuple(kSite, CurrencyType::Oil, 700), {kSubject, CurrencyType::Gold, 1120}}) {
        const int64_t before = *PlayerModel::Instance()->getStock(currency);
        ActorUnit* carrier = ResCollectManager::Instance()->truckOf(id);
        // The carrier may be missing, and the check for null comes first so that the wait never
        // touches it.
        ASSERT_TRUE(carrier && stepUntil([carrier] { return find("btn_collect", carrier->getResUI()); }, 60, 0.25));
        lookAt(carrier);
        picture("truck_" + std::to_string(id));
        tap(find("btn_collect", carrier->getResUI()));
        sync();
        EXPECT_EQ(PlayerModel::Instance()->getStock(currency), before + load);
    }
}

TEST_F(MenusTest, AnOpenMenuFollowsItsPlace)
{
    open(kSubject);
    // News about another place must leave the open menu alone.
    change(kGarrison, [](server::Place& city) { city.set_type(server::Site); });
    change(kSubject, [](server::Place& city) { city.set_prestige(75); });
    EXPECT_TRUE(sees("75", 0.2));
    // The first tap on Raze only asks; the second one, on the same word, does it.
    tap("Raze");
    tap("Raze");
    sync();
    EXPECT_EQ(record(kSubject).type(), FortressType::Site);
    EXPECT_FALSE(isMenuOpen());

    open(kBesieged);
    tap("Conquer");
    // The change arrives while the lord's menu stands beside the city's. The city's buttons must
    // lock, and the lord's menu must stay.
    change(kBesieged, [&](server::Place& city) { city.set_leftfortresstimestamp(server.world().now() + 60'000); });
    EXPECT_FALSE(isEnabled("Plunder"));
    EXPECT_TRUE(find("is the lord of"));

    open(kStranger);
    change(kStranger, [](server::Place& city) { city.mutable_player()->set_id(1); });
    EXPECT_FALSE(isMenuOpen()) << "its buttons would mean somebody else";

    // The last three seconds run out with the menu open. No further news comes from the server, so
    // the menu has to unlock the attack by its own clock.
    change(kInvader, [&](server::Place& city) { city.set_leftfortresstimestamp(server.world().now() + 3000); });
    open(kInvader);
    EXPECT_TRUE(waitFor([] { return !find("txt_noattack"); }, 4));
    EXPECT_TRUE(dynamic_cast<engine::Widget&>(*find("btn_attack", find("menu_frame")->parent())).isEnabled());

    change(kMine, [&](server::Place& point) {
        point.set_type(server::Site);
        point.set_collectlefttimestamp(server.world().now() + 3000);
    });
    open(kMine);
    // Slowed only after the menu is open. The shift ends after three seconds, and the late answer
    // leaves the menu time to say "Collected" before it closes.
    server.behave({.delay = 3000});
    EXPECT_TRUE(sees("Collected", 4));
    EXPECT_FALSE(find("Finish now"));
    EXPECT_TRUE(waitFor([] { return !isMenuOpen(); }, 5)) << "its garrison is back";
    server.behave({});

    open(kMine);
    // A new login must take the old menu away, and the same place must open again afterwards.
    logInAgain();
    EXPECT_FALSE(isMenuOpen());
    goOut();
    open(kMine);
}

TEST_F(MenusTest, AttacksThatAreAskedAboutOrRefused)
{
    // Switches on the question that comes before an attack, which gives the tests below a moment
    // to change things between Attack and Confirm.
    ModuleManager::Instance()->showModule(ModuleId::DeveloperMenu);
    tap("Super weapon question");
    tap("btn_close");
    open(kGarrison);
    tap("Attack");
    tap("Cancel");
    EXPECT_TRUE(isMenuOpen());

    // Somebody else lives there by now, or moves in while the camera closes in.
    const float scale = map().scale();
    // The first pass changes the opponent before Confirm, the second right after it. The ids 1 and
    // 2 differ, so the second pass is a real change too. Either way no request may go out, and the
    // camera must return to its old scale.
    for (const bool late : {false, true}) {
        open(kStranger);
        tap("Attack");
        if (late) tap("Confirm");
        change(kStranger, [&](server::Place& city) { city.mutable_player()->set_id(late ? 2 : 1); });
        if (!late) tap("Confirm");
        ASSERT_TRUE(sees("Another opponent"));
        awaitMap();
        EXPECT_NEAR(map().scale(), scale, 0.01);
        EXPECT_TRUE(received<msg::CSAttackFortress>().empty());
    }
    open(kGarrison);

    // The place goes while the camera closes in.
    tap("Attack");
    say<msg::SCInvadeSuccess>(engine::format("id: %d", kBesieged)); // and its march asks for a menu
    tap("Confirm");
    // The request waits until the camera has closed in. That leaves room for the change below, so
    // here the request does go out and the server's refusal has to bring the camera back.
    EXPECT_TRUE(received<msg::CSAttackFortress>().empty());
    change(kGarrison, [](server::Place& city) { city.set_type(server::Site); });
    ASSERT_TRUE(sees("This place can't be attacked."));
    EXPECT_EQ(last<msg::CSAttackFortress>().id(), kGarrison);
    awaitMap();
    EXPECT_NEAR(map().scale(), scale, 0.01);

    // On a slow line the player has gone on by then.
    open(kInvader);
    say<msg::SCStartWorldBattleResult>("success: false");
    EXPECT_FALSE(isMenuOpen()) << "the camera would leave it behind";
    awaitMap();
    // A battle from another screen follows the refused attack. Its victory must not be credited to
    // the place on the map that was attacked before.
    ModuleManager::Instance()->showModule(ModuleId::Missions);
    tap("btn_attack");
    winBattle("Victory");
    ASSERT_TRUE(waitFor(isOnMap));
    EXPECT_FALSE(find("blast_1")) << "that victory was won elsewhere";
    awaitMap();
    ModuleManager::Instance()->removeModule(ModuleId::Missions);

    findLord();
    open(kLord);
    tap("Revolt");
    ASSERT_TRUE(module(ModuleId::SecondAskDialog));
    // A revolt asks twice: the first OK gives up the fortress, the second starts the battle
    // against the lord.
    tap("OK");
    ASSERT_TRUE(sees("Attack your lord's base*"));
    visitor.wait(0.5); // a hasty second tap confirms nothing
    tap("OK");
    ASSERT_TRUE(sees("Retreat"));
    EXPECT_EQ(last<msg::CSAbandonFortress>().id(), kLord);
}

TEST_F(MenusTest, DiamondsPayWhatAnAttackLacks)
{
    // The oil is taken on both sides: the client has to see the lack to offer diamonds, and the
    // server has to see it to charge them.
    say<msg::SCHumanInfoChange>("human { oil: 0 }");
    server.world().clientOf(human().id())->player()->mutable_human()->set_oil(0);
    open(kGarrison);
    tap("Attack");
    ASSERT_TRUE(sees("btn_yes"));
    picture("attack_for_diamonds");
    tap("btn_yes");
    ASSERT_TRUE(sees("Retreat"));
    EXPECT_LT(human().diamond(), 500);
}

TEST_F(MenusTest, ScoutsLookAtTheCityOrAtItsLord)
{
    // The same button scouts two people: from the city's menu the player who lives there, from the
    // lord's menu the owner. Name, price and kind of attack must all follow that choice.
    for (const bool lord : {false, true}) {
        open(kBesieged);
        if (lord) tap("Conquer");
        if (lord) picture("menu_invaded_lord");
        tap("Scout");
        ASSERT_TRUE(waitFor([] { return module(ModuleId::ScoutUi); }));
        EXPECT_TRUE(sees((lord ? record(kBesieged).owner() : record(kBesieged).player()).name()));
        EXPECT_TRUE(sees(lord ? "400" : "150")) << "the price of a conquest, or of plunder";
        EXPECT_EQ(WorldModel::Instance()->getAttackType(), lord ? 4 : 2) << "diamonds would pay for another attack";
        tap("btn_world");
        awaitMap();
    }
    open(kBesieged);
    tap("Conquer");
    // Closes the lord's menu alone. Conquer then has to be tapped twice: once to open that menu
    // again, once to attack.
    tap("btn_close");
    EXPECT_FALSE(find("is the lord of"));
    tap("Conquer");
    tap("Conquer");
    ASSERT_TRUE(sees("Retreat"));
    EXPECT_EQ(WorldModel::Instance()->getAttackType(), 4);
}

TEST_F(MenusTest, FromTheLordsBaseTheLordIsAttacked)
{
    open(kBesieged);
    tap("Conquer");
    tap("Scout");
    ASSERT_TRUE(waitFor([] { return module(ModuleId::ScoutUi); }));
    tap("btn_attack");
    ASSERT_TRUE(sees("Retreat"));
    // The choice made before scouting must survive it: an attack from the scouting screen still
    // counts as a conquest.
    EXPECT_TRUE(last<msg::CSAttackFortress>().isconquer());
}

TEST_F(MenusTest, ATakenLandIsEnteredAndItsWallsAreMoved)
{
    open(kOthersLand);
    tap("Attack");
    winBattle("Victory");
    ASSERT_TRUE(sees("Your Iron Hill"));
    picture("fortress");
    // Looked up on each call, because the test leaves the fortress and enters it again, and a kept
    // reference would outlive its module.
    const auto fortress = []() -> ResCity& { return *dynamic_cast<ResCityModule&>(*module(ModuleId::ResourceCity)).getCity(); };

    const auto select = [&](BuildingUnit* unit) {
        fortress().touchUnit(unit);
        visitor.wait(0.4);
    };
    select(fortress().getBuildingByType(BuildingType::Headquarters));
    EXPECT_TRUE(sees("Headquarters(lv 2)"));
    EXPECT_EQ(Eyes::middleOf(find("btn_info")).x, 568);
    tap("btn_info");
    ASSERT_TRUE(module(ModuleId::BuildingDetail));
    picture("fortress_building");
    tap(find("btn_close", module(ModuleId::BuildingDetail)));
    ASSERT_FALSE(module(ModuleId::BuildingDetail));

    const auto& walls = fortress().getWalls();
    // Takes the first wall with exactly two neighbours. The fortress must have one, since the
    // result is dereferenced without a check.
    select(*std::ranges::find(walls, 2, &WallUnit::getNeibourCount));
    // Buttons are centred around 568: a single one stands there, while two stand 45 to either
    // side.
    EXPECT_EQ(Eyes::middleOf(find("btn_wall_row")).x, 568 + 45);
    tap("btn_wall_row");
    auto* row = dynamic_cast<WallGroupUnit*>(fortress().getCurrentBuilding());
    ASSERT_TRUE(row);
    EXPECT_FALSE(find("btn_wall_row"));
    picture("fortress_wall_row");
    // The id is kept instead of a pointer, so the same wall can be found after the fortress has
    // been left and loaded again.
    const int64_t wall = row->getWalls().front()->getUUID();
    // The view moves first. Read before that, the grip would be a point where the wall no longer
    // is.
    fortress().setToPos(row->toWorld({}));
    const Vec2 grip = row->getWalls().front()->toWorld({});
    const Vec2 aside = fortress().getMapLayer(MapLayer::Units)->toWorld(fortress().getMapUtils().cellToWorld({6, 6}));
    visitor.drag(grip, aside);
    tap("btn_wall_turn");
    select(nullptr);
    EXPECT_FALSE(find("btn_info"));
    // Read after the row has been let go, so this is the place where the wall finally stands. The
    // same cell must come back when the fortress is entered again.
    const Vec2 cell = fortress().getBuildingUnitByID(wall)->getGridPos();
    sync();
    EXPECT_EQ(last<msg::CSMoveContestedBuildings>().fortressid(), kOthersLand);

    tap("btn_buy");
    tap("btn_yes");
    sync();
    // The purchase fills the power to its maximum, and with nothing left to buy the plus sign has
    // to go.
    EXPECT_EQ(human().power(), model().getResMax(CurrencyType::Power));
    EXPECT_TRUE(waitFor([] { return !find("icon_plus", module(ModuleId::ResourceCityUi)); }));

    tap("World");
    awaitMap();
    EXPECT_FALSE(module(ModuleId::ResourceCityUi));
    open(kOthersLand);
    tap("Enter the fortress");
    ASSERT_TRUE(sees("Your Iron Hill"));
    EXPECT_EQ(fortress().getBuildingUnitByID(wall)->getGridPos(), cell);
}

class UnarmedTest : public MenusTest {
protected:
    UnarmedTest() : MenusTest(commander(false)) {}
};

TEST_F(UnarmedTest, NobodyAttacksWithoutTroops)
{
    const std::pair<int32_t, const char*> deeds[] = {
        {kGarrison, "Attack"}, {kBesieged, "Plunder"}, {kMine, "Attack"}, {kFreeLand, "Attack"}};
    for (const auto& [id, button] : deeds) {
        open(id);
        tap(button);
        EXPECT_TRUE(sees("You have no units*"));
        // Without units the attack must stop before it begins: the menu closes and the camera
        // doesn't start to move.
        EXPECT_FALSE(isMenuOpen());
        EXPECT_FALSE(map().isInAnyAni());
        visitor.wait(3);
    }

    // What a march lacks is bought, and a full list of conquests is pointed out.
    server.world().players.find(human().id())->mutable_human()->set_power(0);
    // Two of two makes the list of conquests full. Invade then puts two questions, first about the
    // list and then about paying for the missing power, and the march begins only after both.
    say<msg::SCConquerQueueInfo>("count: 2 totalCount: 2");
    open(kStranger);
    tap("Invade");
    ASSERT_TRUE(sees("You hold or besiege*"));
    tap("OK");
    tap("btn_yes");
    EXPECT_TRUE(sees("Your army is marching"));
}

} // namespace
