// The order on the line says whose answer it is: what has been asked for is under way until the server has dealt with it,
// whatever it says meanwhile. The server here says only what the test says.
#include "game/net/Deeds.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/ResourceCSHelper.h"
#include "game/net/requests/ShopCSHelper.h"
#include "game/net/requests/WorldCSHelper.h"
#include "tests/net/Connected.h"
#include "tests/support/MessageTest.h"

#include <army.fwd.h>
#include <city.fwd.h>
#include <missions.fwd.h>
#include <session.fwd.h>
#include <shop.fwd.h>
#include <shop.pb.h>
#include <world.fwd.h>
#include <world.pb.h>

using namespace varn;

namespace {

// Drives the record of what the player has asked for, from the request helpers through the
// connection to the questions that screens put to it. A test sends a request, lets say() deliver
// exactly the frames it names, moves the clock with step() and then asks isUnderWay() or deeds()
// what is still open. A server time closes a request, and the other messages before it show that
// the server has spoken about something. So the order of news and time, the stamp inside the time
// and the seconds between them all decide the outcome. Requests left open in one part of a test
// would take the answers of the next, which is why many parts end with dealtWith().
class DeedsTest : public test::Connected {
protected:
    void SetUp() override
    {
        Connected::SetUp();
        server.behave({.silent = true});
    }

    // All at once, and heard.
    void say(const std::string& frames)
    {
        server.sendRaw(frames);
        // Bytes that are still on their way would make the next expectation look too early, so
        // this waits for them; the two steps after it let the game work through what has come.
        EXPECT_TRUE(stepUntil([this] { return server.hasArrived(); }));
        step(2);
    }
    // Builds a whole frame, id and body, from protobuf text. Serializing partially lets a test
    // leave out required fields that it doesn't care about.
    template <class M>
    static std::string frameOf(const std::string& text)
    {
        const M message = test::messageOf<M>(text);
        return test::frame(idOfMessage(message), message.SerializePartialAsString());
    }
    // Reads the clock when it is called, not when the frame is sent, so a string kept for later
    // carries an old stamp. The unit rounds down: at 12345 a unit of 1000 tells 12000.
    static std::string time(int64_t unit = 1) { return frameOf<msg::SCServerTime>("time: " + std::to_string(engine::now() / unit * unit)); }
    static std::string news() { return frameOf<msg::SCErrorNotice>("content: 'Received: 1000 gold'"); }
    // The order matters: news first, then the time that closes it. A time with the news behind it
    // doesn't end a request at once, as the first test shows.
    static std::string dealtWith() { return news() + time(); }

    // Asked of the connection at each call, because the record belongs to it and a new connection
    // starts without open requests.
    static Deeds& deeds() { return connection()->deeds(); }
};

// Follows two requests through one line: the shop refresh is sent first and closed by the first
// time, the upgrade of 501 needs a second one. Without a number isUnderWay() asks about the kind
// of request, with one about that building.
TEST_F(DeedsTest, ADeedIsUnderWayUntilTheServerHasDealtWithIt)
{
    ShopCSHelper::CSRefreshShop();
    const auto refreshes = [] { return isUnderWay(MsgId::CSRefreshShop); };
    const auto raises = [] { return isUnderWay(MsgId::CSUpgradeBuilding, 501); };
    EXPECT_TRUE(refreshes());
    step(1);
    BuildingCSHelper::CSUpgradeBuilding(501, 0);
    EXPECT_FALSE(isUnderWay(MsgId::CSUpgradeBuilding, 502));

    say(news() + frameOf<msg::SCRefreshShop>(""));
    // Even the message that belongs to the request doesn't close it; the time behind it has to
    // come first.
    EXPECT_TRUE(refreshes());
    say(time());
    EXPECT_TRUE(refreshes()) << "a fast answer does not let a hasty finger pay twice";
    // A request also rests for a short while after it was sent, however fast the answer is. After
    // another 0.6 seconds that is over and the time already heard counts.
    step(1, 0.6);
    EXPECT_FALSE(refreshes());
    EXPECT_TRUE(raises());
    say(dealtWith());
    EXPECT_FALSE(raises());

    // The layer that tells the time may know nothing yet of the answer, and what comes next may be about something else.
    BuildingCSHelper::CSUpgradeBuilding(501, 0);
    // This time has no news before it, so it isn't taken for the end at once. Two seconds later
    // the upgrade still rests, and after about three it is given up as refused.
    say(time());
    say(news());
    step(1, 2);
    EXPECT_TRUE(raises());
    step(1, 1);
    EXPECT_FALSE(raises()) << "refused without a word";
}

// Everybody else talks meanwhile, and the server tells its time.
TEST_F(DeedsTest, OnASlowLineNothingElseIsTakenForTheAnswer)
{
    BuildingCSHelper::CSUpgradeBuilding(500, 0);
    step(1, 4);
    say(dealtWith()); // the line has shown how slow it is
    say(time());
    // Twenty upgrades in a row, so that the times and news heard during one must not spoil what
    // the game knows of the line's delay for the next.
    constexpr int64_t kFirst = 501, kLast = 520;
    const auto rests = [](int64_t building) { return isUnderWay(MsgId::CSUpgradeBuilding, building); };
    for (int64_t building = kFirst; building <= kLast; ++building) {
        BuildingCSHelper::CSUpgradeBuilding(building, 0);
        for (int second = 0; second < 4; ++second) {
            // The first round brings a time without news, the other three bring news without a
            // time. Four rounds of 0.9 seconds make 3.6, less than the 4 that the first answer
            // took, so none of this may end the upgrade.
            say(second ? news() : time());
            step(1, 0.9);
            EXPECT_TRUE(rests(building)) << second;
        }
        say(dealtWith() + time());
        EXPECT_FALSE(rests(building));
    }
}

// He buys the next thing before the last one is answered.
TEST_F(DeedsTest, OnALineThatBecomesSlowEachWaitsForItsOwnAnswer)
{
    BuildingCSHelper::CSUpgradeBuilding(500, 0);
    say(dealtWith()); // at once
    // Purchases fall on seconds 0, 4, 8, 12 and 16, their answers on 5, 9, 13 and 17. From second
    // 4 on a purchase is therefore made while an earlier one is still open.
    constexpr int kDelay = 5, kEvery = 4;
    for (int second = 0; second < 20; ++second) {
        if (second % kEvery == 0) BuildingCSHelper::CSUpgradeBuilding(501 + second, 0);
        const int answered = second - kDelay;
        // The check for zero is needed: at second 1 answered is -4, which is also a multiple of
        // four, though nothing has been answered yet.
        say(answered >= 0 && answered % kEvery == 0 ? dealtWith() : news());
        // Goes through the purchases made so far. At second 8 answered is 3, so 501 is done while
        // 505 and 509 still wait.
        for (int bought = 0; bought <= second; bought += kEvery)
            EXPECT_EQ(isUnderWay(MsgId::CSUpgradeBuilding, 501 + bought), bought > answered) << bought << " after " << second;
        step(1, 1);
    }
    // The loop ends at second 19 with answered at 14, so the purchase of second 16, building 517,
    // is still open when the silence begins. The next answer belongs to it and not to 601.
    step(1, 12); // the line is away
    BuildingCSHelper::CSUpgradeBuilding(601, 0);
    say(dealtWith());
    step(1, 0.6);
    EXPECT_TRUE(isUnderWay(MsgId::CSUpgradeBuilding, 601)) << "that was about the last one";
}

// Each rests for as long as the line needs, but for the ten seconds after the loss.
TEST_F(DeedsTest, AfterALostWordTheGameIsInStepAgain)
{
    const auto rests = [](int64_t building) { return isUnderWay(MsgId::CSUpgradeBuilding, building); };
    for (const bool scriptsAsk : {false, true}) {
        SCOPED_TRACE(scriptsAsk);
        // Lets time pass in steps of three seconds with news after each, so that the line never
        // looks silent. In the second round the scripts ask for the time as well and get it, which
        // must not be mistaken for the lost answers.
        const auto pass = [&](int seconds) {
            for (; seconds > 0; seconds -= 3) {
                step(1, 3);
                say(news());
            }
            if (!scriptsAsk) return;
            connection()->sendLuaMsg(MsgId::CSServerTime, 0, "");
            say(time());
        };
        // Three upgrades get news but never their time. The game still expects three times that
        // will not come.
        for (int64_t lost = 1; lost <= 3; ++lost) {
            BuildingCSHelper::CSUpgradeBuilding(lost, 0);
            say(news());
            step(1, 0.6);
        }
        pass(6);
        // The single time that follows could be taken for one of the lost three. Twelve seconds
        // later all four must be over all the same.
        BuildingCSHelper::CSUpgradeBuilding(501, 0);
        say(dealtWith());
        pass(12);
        say(news());
        for (const int64_t building : {1, 2, 3, 501}) EXPECT_FALSE(rests(building)) << building;
        // Shows that no expected time is left over: 502 still rests after 0.6 seconds and its own
        // answer ends it at once.
        BuildingCSHelper::CSUpgradeBuilding(502, 0);
        step(1, 0.6);
        EXPECT_TRUE(rests(502));
        say(dealtWith());
        EXPECT_FALSE(rests(502));
    }
}

// Once a time has come that nobody asked for, a single time proves nothing any more. The first one
// after the request leaves 501 open and only the second closes it.
TEST_F(DeedsTest, AServerThatTellsItsTimeUnaskedIsAskedTwice)
{
    say(time());
    BuildingCSHelper::CSUpgradeBuilding(501, 0);
    step(1, 1);
    say(news() + time());
    EXPECT_TRUE(isUnderWay(MsgId::CSUpgradeBuilding, 501)) << "it told the time before it knew of this";
    say(time());
    EXPECT_FALSE(isUnderWay(MsgId::CSUpgradeBuilding, 501));

    // So it is when the scripts or the main screen ask: their word and one that it says unasked answer nobody else.
    connection()->sendLuaMsg(MsgId::CSServerTime, 0, "");
    BuildingCSHelper::CSUpgradeBuilding(502, 0);
    // Of these two times one belongs to the scripts' question and one may be unasked, so 502 has
    // to wait for the two that follow.
    say(news() + time() + time());
    step(1, 1);
    EXPECT_TRUE(isUnderWay(MsgId::CSUpgradeBuilding, 502));
    say(dealtWith() + time());
    EXPECT_FALSE(isUnderWay(MsgId::CSUpgradeBuilding, 502));

    // What it has said before it was asked, but the line has held up, answers nothing.
    const std::string early = time() + time();
    step(1, 5);
    BuildingCSHelper::CSUpgradeBuilding(501, 0);
    step(1, 1);
    // Both stamps are about six seconds old and lie before the request. The news in front of them
    // makes sure that it is the stamp which speaks against them.
    say(news() + early);
    EXPECT_TRUE(isUnderWay(MsgId::CSUpgradeBuilding, 501));
}

// The counterpart of the stale stamp above: a server that rounds down may tell a time slightly
// before the request and still be answering it.
TEST_F(DeedsTest, AHeldUpAnswerOfAServerThatTellsWholeSecondsCounts)
{
    constexpr int64_t kSecond = 1000;
    // Moves to the start of a second: at 12300 it steps 0.7 seconds. From there the rounding of
    // the following stamps is known.
    step(1, static_cast<double>(kSecond - engine::now() % kSecond) / kSecond);
    BuildingCSHelper::CSUpgradeBuilding(501, 0);
    say(news() + time(kSecond));
    step(1, 0.5);
    BuildingCSHelper::CSUpgradeBuilding(502, 0);
    // With 502 asked about half a second into the second, say at 12500, the stamp reads 12000. It
    // is delivered four seconds later and must count nevertheless.
    const std::string answer = news() + time(kSecond);
    step(1, 4);
    say(answer);
    EXPECT_FALSE(isUnderWay(MsgId::CSUpgradeBuilding, 502));
}

// Who asks again whenever he is told would else ask ever more often.
TEST_F(DeedsTest, ScriptsHearTheTimeThatTheyHaveAskedForOrNobody)
{
    // Counts the times handed on to the scripts and empties the list, so each call tells what came
    // since the last one.
    const auto heard = [] {
        const auto count = std::ranges::count(frames, MsgId::SCServerTime, &Request::id);
        frames.clear();
        return count;
    };
    BuildingCSHelper::CSUpgradeBuilding(501, 0);
    say(time());
    EXPECT_EQ(heard(), 0);
    connection()->sendLuaMsg(MsgId::CSServerTime, 0, "");
    BuildingCSHelper::CSUpgradeBuilding(502, 0);
    // One time is for the scripts and one for the game's own question about 502, so the scripts
    // hear one. The next has no question left to answer and goes to them as well.
    say(time() + time());
    EXPECT_EQ(heard(), 1);
    say(time());
    EXPECT_EQ(heard(), 1);
}

TEST_F(DeedsTest, ItAlsoEndsWithTheConnectionOrWhenNoWordComes)
{
    say(news());
    BuildingCSHelper::CSUpgradeBuilding(501, 0);
    const auto rests = [] { return isUnderWay(MsgId::CSUpgradeBuilding, 501); };
    // With news every 4 seconds the upgrade is open at 8 and over at 12; with news every 10 it is
    // open at 20 and over at 30. The seconds alone don't decide, the words heard meanwhile count
    // too.
    for (const double saysEvery : {4, 10}) {
        for (int i = 0; i < 3; ++i) {
            EXPECT_TRUE(rests());
            step(1, saysEvery);
            say(news());
        }
        EXPECT_FALSE(rests());
        // Asks again for the next round, and after the last one for the silent line below.
        BuildingCSHelper::CSUpgradeBuilding(501, 0);
    }
    step(1, 15);
    EXPECT_TRUE(rests()) << "the whole line is silent: its answer may still come";
    connection()->disconnect();
    ASSERT_TRUE(connect());
    EXPECT_FALSE(rests());
}

// An upgrade of walls and the purchase that pays for the missing part are both recorded as the
// upgrade of the buildings they name. The function number of CSExchangeFunc chooses the kind of
// request.
TEST_F(DeedsTest, DiamondsForWhatWasMissingAreTheSameDeed)
{
    constexpr int kWalls = 3;
    BuildingCSHelper::CSUpgradeWalls({501, 502}, 0);
    EXPECT_TRUE(isUnderWay(MsgId::CSUpgradeBuilding, 502));
    EXPECT_TRUE(deeds().isPaying());
    say(dealtWith());
    step(1, 0.6);
    EXPECT_FALSE(isUnderWay(MsgId::CSUpgradeBuilding, 502));
    EXPECT_FALSE(deeds().isPaying());
    ShopCSHelper::CSBuyShopItem(1);
    EXPECT_TRUE(deeds().isPaying()) << "its dialog has closed";
    say(dealtWith());
    ResourceCSHelper::CSExchangeFunc(kWalls, {502, 503});
    EXPECT_TRUE(isUnderWay(MsgId::CSUpgradeBuilding, 503));
    EXPECT_FALSE(isUnderWay(MsgId::CSUpgradeBuilding, 501));
    say(dealtWith());

    constexpr int kEveryYard = 6, kYard = 7;
    // Without numbers the request matches whichever building is asked about, here 11.
    ResourceCSHelper::CSExchangeFunc(kEveryYard, {});
    EXPECT_TRUE(isUnderWay(MsgId::CSBuildActors, 11)) << "it is about them all";
    say(dealtWith());
    step(1, 0.6);
    ResourceCSHelper::CSExchangeFunc(kYard, {12, 1, 1001});
    EXPECT_TRUE(isUnderWay(MsgId::CSChangeActor, 12));
    EXPECT_FALSE(isUnderWay(MsgId::CSBuildActors, 11));
    // An empty body names neither function nor numbers. Nothing is expected afterwards; the call
    // has to get through.
    connection()->sendLuaMsg(MsgId::CSExchangeFunc, 0, ""); // scripts may leave out what they like
}

// In two messages, and neither says what was refused: the scripts are told too.
TEST_F(DeedsTest, ARefusalNamesWhatItRefuses)
{
    constexpr int kMission = 25;
    BuildingCSHelper::CSUpgradeWalls({501, 502}, 1);
    WorldCSHelper::CSAbandonFortress(11);
    // Neither alert carries parameters. The game finds the open request by the function number, 3
    // for the walls and 8 for the fortress, and fills in its numbers before the scripts see the
    // message.
    for (const auto& [function, things] : {std::pair("3", "501 502"), {"8", "11"}}) {
        say(frameOf<msg::SCAlertNotEnoughCurrencys>(engine::format("diamond: 0 type: %s", function)));
        std::string named;
        const auto told = await<msg::SCAlertNotEnoughCurrencys>();
        for (const int64_t number : told.params()) named += (named.empty() ? "" : " ") + std::to_string(number);
        EXPECT_EQ(named, things);
    }
    // Two requests are open, so two times are needed to close them.
    say(dealtWith() + time());

    const std::string alert = frameOf<msg::SCAlertNotEnoughCurrencys>("type: 25 diamond: 0");
    ResourceCSHelper::CSExchangeFunc(kMission, {7});
    say(frameOf<msg::SCErrorNotice>("content: 'No.'") + alert);
    const auto told = await<msg::SCAlertNotEnoughCurrencys>();
    ASSERT_EQ(told.params_size(), 1);
    EXPECT_EQ(told.params(0), 7);
    say(time() + alert);
    EXPECT_EQ(await<msg::SCAlertNotEnoughCurrencys>().params(0), 7) << "it comes behind its time";

    frames.clear();
    const auto isTold = [] { return std::ranges::count(frames, MsgId::SCAlertNotEnoughCurrencys, &Request::id) > 0; };
    say(frameOf<msg::SCAlertNotEnoughCurrencys>("type: 26 diamond: 0"));
    EXPECT_FALSE(isTold()) << "nobody has asked for that";
    ResourceCSHelper::CSExchangeFunc(kMission, {8});
    ResourceCSHelper::CSExchangeFunc(kMission, {9});
    step(1, 0.6);
    // Two requests of function 25 are open, so the alert can't be given a number and isn't passed
    // on. It still counts as the news that the following time needs to close the first.
    say(alert + time());
    EXPECT_FALSE(isTold()) << "it may be the one or the other";
    EXPECT_FALSE(isUnderWay(MsgId::CSAttackElite, 8)) << "but it is an answer";
}

// An agreed attack outlasts the time that would close other requests. It ends with the battle,
// with a later refusal, or after about 40 seconds without either: 9 and then 31.
TEST_F(DeedsTest, AnAcceptedAttackIsUnderWayUntilItsBattle)
{
    const auto attacks = [] { return isUnderWay(MsgId::CSAttackFortress); };
    const std::string battle = frameOf<msg::SCBattleInfo>(""), agreed = frameOf<msg::SCStartWorldBattleResult>("success: true");
    const struct {
        const char* name;
        std::string end;
        double seconds;
    } cases[] = {
        {"the battle", battle, 10},
        {"a refusal after all", frameOf<msg::SCStartWorldBattleResult>("success: false"), 10},
        {"it never comes", "", 31},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        WorldCSHelper::CSAttackFortress(11, false);
        say(agreed + dealtWith());
        step(1, 9);
        EXPECT_TRUE(attacks());
        step(1, each.seconds);
        say(each.end);
        EXPECT_FALSE(attacks());
    }
    WorldCSHelper::CSAttackFortress(11, false);
    step(1, 1);
    // Here the battle overtakes the agreement, which must not open the attack once more.
    say(battle + agreed + time());
    EXPECT_FALSE(attacks()) << "it has begun already";
}

// Somebody's base, the player's own land and a replay open for who still waits for them.
TEST_F(DeedsTest, OnlyTheLastViewThatWasAskedForIsAwaited)
{
    // Plays the arrival of a view: takes the matching request out of the record by its first
    // number and asks whether the player still waits for it.
    const auto isSeen = [](int message, int64_t whose) {
        return deeds().isAwaited(deeds().takeView(message, [=](const Deed& deed) { return deed.numbers[0] == whose; }));
    };
    constexpr int kBase = MsgId::SCViewFortress, kLand = MsgId::SCEnterContestedFortress;
    EXPECT_TRUE(isSeen(kBase, 11)) << "the server means it to be seen";
    WorldCSHelper::CSViewFortress(11, false);
    CommonCSHelper::CSViewPlayer(22);
    // Both helpers are answered by the same message, so the number alone tells that 11 is no
    // longer wanted since 22 was asked for.
    EXPECT_FALSE(isSeen(kBase, 11));
    say(dealtWith());
    // Being dealt with doesn't end the wait for a view; it may come after the time.
    EXPECT_TRUE(isSeen(kBase, 22));
    say(dealtWith());

    CommonCSHelper::CSViewPlayer(22);
    say(dealtWith());
    WorldCSHelper::CSEnterContestedFortress(33);
    say(dealtWith());
    EXPECT_TRUE(isSeen(kLand, 33)) << "it took its time; the one before was refused without a word";

    WorldCSHelper::CSViewFortress(11, false);
    say(dealtWith());
    WorldCSHelper::CSViewFortress(12, false);
    EXPECT_FALSE(isSeen(kBase, 11)) << "it took its time; he waits for another";
    EXPECT_TRUE(isSeen(kBase, 12));
    say(dealtWith());

    WorldCSHelper::CSViewFortress(11, false);
    EXPECT_TRUE(deeds().isViewAwaited());
    // Turning away drops the wait, and the view that was asked for last stays shut. That differs
    // from the first check, where nothing had been asked for.
    turnAway();
    EXPECT_FALSE(isSeen(kBase, 11));
}

} // namespace
