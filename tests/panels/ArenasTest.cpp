// Both arenas, by touches against the local server.
#include "tests/panels/ArenaTest.h"

#include "game/model/SettingModel.h"
#include "game/net/requests/ArenaCSHelper.h"
#include "game/net/requests/NarenaCSHelper.h"
#include "server/Neighbours.h"
#include "tests/support/PeerPlayer.h"

#include <arena.pb.h>
#include <battle.pb.h>
#include <kept/arenas.pb.h>

namespace {

using namespace varn;
using test::progressOf;
namespace saved = server::saved;

// Plays both arenas through the game's panels, with some requests made directly where the server's
// own answer is wanted. A test opens an arena from the city, acts, and then compares the words on
// the panel with the server's saved record and with the messages that it received. classic() and
// climber() reach into that record, so cups or used tries can be set without playing for them.
// Time is moved with pauseFor and pauseUntil. Steps within a test depend on the earlier ones,
// since diamonds, tries, cups and the clock carry over.
constexpr ModuleType kClassic = ModuleId::ClassicArena, kElite = ModuleId::Arena;
constexpr int32_t kWinning = 3, kInTheArena = 9, kOnTheLadder = 10; // daily quests

class ArenasTest : public test::ArenaTest {
protected:
    // The card's words end in a wildcard because just their beginning is needed to pick the right
    // button among several of the same name. The sync lets the server's answer fill the panel
    // before a test reads it.
    void open(const std::string& card)
    {
        tapNear("btn_chat", "War room");
        tapNear("btn_1", card);
        sync();
    }
    void openClassic() { open("Fight commanders of your own*"); }
    void openElite() { open("Challenge the best*"); }
    // A reference into the server's live record, created on first use if she has none. Writing to
    // it sends nothing, so a panel that is already open may show the old value until the server
    // speaks again.
    saved::ClassicArena& classic() { return *held().MutableExtension(saved::classicArena); }
    saved::Climber& climber() { return *held().MutableExtension(saved::climber); }

    // Her tanks against the base that has just been loaded.
    void win()
    {
        // An ASSERT in here leaves this helper but not the test that called it. Callers therefore
        // wrap it in ASSERT_NO_FATAL_FAILURE, or they would go on without a won battle.
        ASSERT_TRUE(sees("Retreat"));
        visitor.wait(2);
        // Trees may stand on some of these spots.
        for (const Vec2 spot : {Vec2(640, 90), Vec2(230, 510), Vec2(960, 500), Vec2(260, 110)}) tapAt(spot);
        // The battle plays itself out once her tanks have landed, hence the long limit.
        ASSERT_TRUE(sees("Victory", 200));
    }
    // The text is what stands under the cup node of the result panel: "20 | " after a victory in
    // the classic arena, and empty after one on the ladder.
    static std::string cupsWon() { return screen(find("node_arena", module(ModuleId::BattleResult))); }
    void watchReplay()
    {
        // The speed button marks a running replay. It has to appear first, or its absence in the
        // next wait would pass before the replay had even begun.
        tap("Replay");
        ASSERT_TRUE(sees("btn_speed"));
        ASSERT_TRUE(waitFor([] { return !find("btn_speed"); }, 200)) << screen();
    }

    // He reports that he has razed all of the base, or nothing.
    static msg::SCBattleResult finish(test::Peer& bert, bool razed)
    {
        // The report must carry the id and type of this very battle, so the battle has to be
        // awaited before anything can be said about it.
        const auto battle = bert.await<msg::SCBattleInfo>();
        std::string report = engine::format("battleId: %lld battleType: %d", battle.battleid(), battle.battletype());
        // A razed base is reported with hp 0 for all its buildings. Otherwise the report names
        // none, which counts as a lost attack.
        for (const msg::DBattleBuilding& building : battle.buildings())
            if (razed) report += " buidlings { id: '" + building.id() + "' hp: 0 }";
        bert.say<msg::CSBattleResult>(report);
        return bert.await<msg::SCBattleResult>();
    }
};

// Follows one season: a box from the start, a victory worth 20 cups, its report and replay, the
// ranking, and the boxes that midnight brings.
TEST_F(ArenasTest, AVictoryBringsCupsAReportAndAtTheSeasonsEndBoxes)
{
    openClassic();
    EXPECT_EQ(words(kClassic, "txt_record"), "150");
    EXPECT_EQ(words(kClassic, "txt_cup_num"), "100-399");
    EXPECT_EQ(words(kClassic, "txt_active_time"), "1:00-24:00");
    tap("Open a box");
    ASSERT_TRUE(sees("Received: Crate of gold x2 and 10 diamonds"));
    tap("Open a box");
    ASSERT_TRUE(sees("You have no box to open."));
    EXPECT_EQ(human().diamond(), 110);

    // Both taps land before the server can answer. The single match request counted further down
    // shows that the second tap starts nothing.
    tapTwice(find("Fight now"));
    ASSERT_NO_FATAL_FAILURE(win());
    visitor.wait(4);
    picture("arena_victory");
    EXPECT_EQ(cupsWon(), "20 | ");
    EXPECT_EQ(received<msg::CSArenaMatchPlayer>().size(), 1u);
    tap("Return");
    ASSERT_TRUE(sees("Resting. Tap to skip"));
    EXPECT_EQ(words(kClassic, "txt_record"), "170") << "two stars against her equal";
    EXPECT_EQ(words(kClassic, "txt_challenge_num"), "4/5");
    for (const int32_t quest : {kWinning, kInTheArena}) EXPECT_EQ(progressOf(quest), 1) << quest;

    tap("Reports");
    ASSERT_TRUE(sees("+20"));
    // The age of the fight has to grow while the panel stays open, and still be right after a
    // change of tabs.
    pauseFor(2 * server::kMinute);
    ASSERT_TRUE(sees("2 min ago"));
    tap("Defences");
    ASSERT_TRUE(sees("There have been no such fights yet."));
    tap("Attacks");
    ASSERT_TRUE(sees("2 min ago"));
    tapIn(ModuleId::ClassicArenaReport, "btn_info");
    ASSERT_TRUE(sees("Visit"));
    picture("arena_report_tip");
    tap("Arena reports");
    ASSERT_NO_FATAL_FAILURE(watchReplay());
    tapIn(ModuleId::ClassicArenaReport, "btn_close");

    // Read before the ranking opens, to be compared with the rank in her own row there.
    const std::string rank = words(kClassic, "txt_rank");
    tap("Ranking");
    ASSERT_TRUE(sees("No. 2 to 3"));
    EXPECT_EQ(wordsOf(find("txt_rank", find("node_rank", module(ModuleId::ClassicArenaRank)))), rank);
    tapIn(ModuleId::ClassicArenaRank, "btn_info");
    tap("Visit");
    // Going home from a visit has to bring back the ranking from which she left.
    tap("Home");
    ASSERT_TRUE(sees("Arena ranking"));
    tapIn(ModuleId::ClassicArenaRank, "btn_close");

    // 399 is the top of the range 100-399 shown above, so the season ends with her at the upper
    // edge of her group.
    classic().set_cups(399);
    pauseUntil(0);
    ASSERT_TRUE(sees("The arena is closed"));
    EXPECT_EQ(words(kClassic, "txt_rank"), "1");
    EXPECT_EQ(wordsOf(find("txt", find("icon_notice", module(kClassic)))), "2");
    tap("Open a box");
    ASSERT_TRUE(sees("Received: Night shift x2 and 35 diamonds"));
    // The clock is already a little past midnight, so this runs for almost a whole day to the next
    // season's end. Two boxes less the one opened leave one, and the season without a fight adds
    // none.
    pauseUntil(0);
    logInAgain();
    EXPECT_EQ(classic().boxes_size(), 1) << "a season without a fight brings none";
}

// Spends her 100 diamonds step by step: 10 to end a rest, then 20 and another 70 on challenges.
// After that come the turn of the day, too few cups and the closing hour.
TEST_F(ArenasTest, TheClassicArenaCountsTriesRestAndHours)
{
    openClassic();
    tap("btn_help");
    ASSERT_TRUE(sees("The arena finds you*"));
    tap("txt_tips");
    EXPECT_FALSE(find("The arena finds you*"));

    // The rest runs on while the game is paused.
    classic().set_restsuntil(engine::now() + 300'000);
    // The rest was written into the saved record behind the panel's back, so the panel has to be
    // asked for again. 300,000 ms show as 5 min.
    ArenaCSHelper::CSOpenArenaPanel();
    ASSERT_TRUE(sees("5 min"));
    // Sent past the panel, to see that the server refuses by itself.
    ArenaCSHelper::CSArenaMatchPlayer();
    ASSERT_TRUE(sees("Your troops are still resting."));
    // Leaves 30.5 seconds of rest. Half a second later the countdown falls below 30, so "2* s"
    // matches within the three seconds allowed.
    pauseFor(classic().restsuntil() - engine::now() - 30'500);
    ASSERT_TRUE(sees("2* s", 3));
    tap("btn_battle_wait");
    ASSERT_TRUE(sees("Spend 10 of your diamonds to fight again at once?"));
    tapTwice(find("btn_yes"));
    ASSERT_TRUE(sees("Fight now", 2));
    // The double tap and this further request all ask for the same thing, yet 100 diamonds become
    // 90: the rest is paid for once.
    ArenaCSHelper::CSClearChallengeCd();
    sync();
    EXPECT_EQ(human().diamond(), 90);

    classic().mutable_tries()->set_used(5);
    tap("Fight now");
    ASSERT_TRUE(sees("You have no challenges left today."));
    // Without the question a tap on the button buys at once. The double tap must still buy one
    // challenge: 90 diamonds become 70.
    SettingModel::Instance()->setConsumeConfirm(false);
    tapTwice(find("btn_buy", module(kClassic)));
    EXPECT_EQ(words(kClassic, "txt_challenge_num"), "1/5");
    EXPECT_EQ(human().diamond(), 70);
    // Purchases two and three use up the remaining 70 diamonds. The fourth meets the daily limit,
    // and that is what she is told, although she has no diamonds left either. The rest before each
    // lets the button count again.
    for (int bought = 2; bought <= 4; ++bought) {
        rest();
        tapIn(kClassic, "btn_buy");
        sync();
    }
    ASSERT_TRUE(sees("You can't buy any more challenges today."));
    EXPECT_EQ(human().diamond(), 0);

    // Three seconds before midnight the three bought challenges are left. At midnight the open
    // panel has to go to 5/5 by itself.
    pauseUntil(0, -3);
    EXPECT_EQ(words(kClassic, "txt_challenge_num"), "3/5");
    ASSERT_TRUE(sees("5/5", 4));
    tapIn(kClassic, "btn_buy");
    ASSERT_TRUE(sees("You don't have enough diamonds*"));
    tap("Cancel");
    // The same purchase without the panel brings the same dialog, which has to be cancelled again.
    // Nothing may be counted as bought.
    ArenaCSHelper::CSBuyChallengeTimes();
    tap("Cancel");
    EXPECT_EQ(classic().tries().bought(), 0);

    // One cup short of the 100 that a fight needs. The clock goes to 3:00 so that the closed hour
    // can't be the reason for the refusal.
    classic().set_cups(99);
    pauseUntil(3);
    const size_t asked = received<msg::CSArenaMatchPlayer>().size();
    tap("Fight now");
    ASSERT_TRUE(sees("You need 100 cups to fight.*"));
    // An unchanged count means that the game refused on its own, without asking the server.
    EXPECT_EQ(received<msg::CSArenaMatchPlayer>().size(), asked);
    ArenaCSHelper::CSBuyChallengeTimes();
    ASSERT_TRUE(sees("You have too few cups."));
    // The arena closes while its panel is open, so the button has to go without a tap.
    pauseUntil(0, -2);
    ASSERT_TRUE(sees("The arena is closed", 3));
    EXPECT_FALSE(find("Fight now"));
    ArenaCSHelper::CSArenaMatchPlayer();
    ASSERT_TRUE(sees("The arena is closed now."));
    pauseUntil(1);
    ASSERT_TRUE(sees("Fight now"));
    // She ended the season with 99 cups and starts the new one with 100, enough to fight again.
    EXPECT_EQ(words(kClassic, "txt_record"), "100");
}

// One climb from rank 37 to 35, with the reward, the reports and the ranking around it, then the
// purchase of challenges across midnight.
TEST_F(ArenasTest, SheClimbsTheLadder)
{
    openElite();
    EXPECT_EQ(words(kElite, "txt_rank_number"), "37");
    tapTwice(find("Claim"));
    EXPECT_EQ(words(kElite, "txt_res_num"), "120");
    NarenaCSHelper::CSReceiveDaliyRankReward();
    ASSERT_TRUE(sees("You have had today's reward."));
    // The last of the neighbours is too far from her rank, and the server has to say so when asked
    // directly.
    NarenaCSHelper::CSNArenaChallenge(server::neighbours(server.world()).back()->human().id());
    ASSERT_TRUE(sees("This commander is out of your reach now."));

    tapTwice(find("Mossback"));
    ASSERT_TRUE(sees("btn_arena_attack"));
    picture("elite_scouting");
    EXPECT_EQ(received<msg::CSViewNArenaChallengeHuman>().size(), 1u);
    tapTwice(find("btn_arena_attack"));
    ASSERT_NO_FATAL_FAILURE(win());
    visitor.wait(4);
    picture("elite_victory");
    EXPECT_EQ(cupsWon(), "") << "but coins";
    tap("Return");
    ASSERT_TRUE(waitFor([] { return !find("Victory"); }));
    picture("elite_best_rank");
    // The notice gives the old rank, the new one and the places gained: 37 less 35 is 2.
    EXPECT_EQ(words(ModuleId::ArenaRankNotice, "txt_rank_1"), "37");
    EXPECT_EQ(words(ModuleId::ArenaRankNotice, "txt_rank_2"), "35");
    EXPECT_EQ(words(ModuleId::ArenaRankNotice, "txt_rank_3"), "2");
    tap("OK");
    ASSERT_TRUE(sees("Daily reward of your rank"));
    EXPECT_EQ(words(kElite, "txt_rank_number"), "35");
    EXPECT_EQ(words(kElite, "txt_attack_num"), "4/5");
    EXPECT_EQ(words(kElite, "txt_res_num"), "160");
    EXPECT_EQ(human().diamond(), 106);
    EXPECT_EQ(progressOf(kOnTheLadder), 1);

    tap("Reports");
    // Here the reports open with the defences, unlike those of the classic arena, so her own
    // attack is found after a change of tabs.
    ASSERT_TRUE(sees("There have been no such fights yet."));
    tap("Attacks");
    ASSERT_TRUE(sees("+2"));
    ASSERT_NO_FATAL_FAILURE(watchReplay());
    tapIn(ModuleId::ArenaReport, "btn_close");
    tap("Ranking");
    ASSERT_TRUE(sees("Rank: 35"));
    tapNear("Visit", "Leviathan");
    tap("Home");
    ASSERT_TRUE(sees("Rank: 35"));
    tapIn(ModuleId::ArenaRank, "btn_close");

    climber().mutable_tries()->set_used(5);
    tapIn(kElite, "touch_size");
    ASSERT_TRUE(sees("You have no challenges left today."));
    visitor.wait(6);
    // The price rises with the purchases of the day: 106 less 20 and 30 leaves 56 diamonds.
    for (const std::string price : {"20", "30"}) {
        tap("btn_buy_attack_number");
        ASSERT_TRUE(sees("Spend " + price + " of your diamonds on another challenge today?"));
        tap("btn_yes");
        rest();
    }
    EXPECT_EQ(words(kElite, "txt_attack_num"), "2/5");
    EXPECT_EQ(human().diamond(), 56);
    // The question about a third purchase is still open when midnight comes. It has to close by
    // itself, as she has five free challenges again.
    pauseUntil(0, -3);
    tap("btn_buy_attack_number");
    ASSERT_TRUE(sees("Spend 40*"));
    ASSERT_TRUE(waitFor([] { return !find("Spend 40*"); }, 5)) << "five free ones have come";
    EXPECT_EQ(words(kElite, "txt_attack_num"), "5/5");
    // The new day allows another claim, even in the closed hour: 160 coins before it become 320.
    tap("Claim");
    tapIn(kElite, "touch_size");
    ASSERT_TRUE(sees("The arena is closed now."));
    EXPECT_EQ(human().challenge(), 320);
}

// Bert fights by messages alone while Anna's panels stay open, so whatever changes on her screen
// comes from the server's news.
TEST_F(ArenasTest, AnotherPlayerAttacksHerInBoth)
{
    openElite();
    test::PeerPlayer bert(server, "Bert");
    *bert.kept->mutable_buildings() = held().buildings();
    // The failed attack goes first because it leaves the ranks alone. The successful one then
    // moves her from 37 to 38.
    for (const bool razed : {false, true}) {
        bert.say<msg::CSNArenaChallenge>("targetId: 7700");
        EXPECT_EQ(finish(bert, razed).iswin(), razed);
        sync();
        EXPECT_EQ(words(kElite, "txt_rank_number"), razed ? "38" : "37");
        visitor.wait(2);
    }
    tap("Reports");
    ASSERT_TRUE(sees("Overrun"));
    EXPECT_GT(Eyes::middleOf(find("Overrun")).y, Eyes::middleOf(find("Held")).y) << "the latest comes first";
    EXPECT_TRUE(find("-1"));
    tapIn(ModuleId::ArenaReport, "btn_close");
    tapIn(kElite, "btn_close");

    // Nobody is as near to him in cups as she is.
    openClassic();
    // The match request names no opponent, so the cups have to lead him to her: 1900 against 2000.
    classic().set_cups(2000);
    bert.kept->mutable_human()->set_medals(1900);
    bert.say<msg::CSArenaMatchPlayer>();
    EXPECT_EQ(finish(bert, true).battlepoint(), 30);
    EXPECT_EQ(bert.kept->human().threestaramount(), 2) << "in either arena";
    // He gains 30 but she loses 15: 2000 become 1985 on the open panel.
    ASSERT_TRUE(sees("1985"));
    EXPECT_EQ(words(kClassic, "txt_cup_num"), "950+");
    tap("Reports");
    tap("Defences");
    ASSERT_TRUE(sees("Overrun"));
    EXPECT_TRUE(find("-15") && find("Bert") && find("100%"));
    // A razed base in the arenas costs her no gold.
    EXPECT_EQ(human().gold(), 2000);

    // His first fight started a rest, which has to be cleared before he can be matched again.
    bert.say<msg::CSClearChallengeCd>();
    bert.say<msg::CSArenaMatchPlayer>();
    EXPECT_EQ(finish(bert, false).battlepoint(), -15);
}

} // namespace
