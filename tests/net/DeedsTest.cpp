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

#include <account.fwd.h>
#include <monument_shop.fwd.h>
#include <monument_shop.pb.h>
#include <world.fwd.h>
#include <world.pb.h>

using namespace varn;

namespace {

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
        server.sendRaw(frames + test::numbered(1));
        EXPECT_TRUE(stepUntil([] { return diary().find("native 4088:1") != std::string::npos; }));
    }
    template <class M>
    static std::string frameOf(const std::string& text)
    {
        const M message = test::messageOf<M>(text);
        return test::frame(idOfMessage(message), message.SerializePartialAsString());
    }
    static std::string time() { return frameOf<msg::SCServerTime>("time: " + std::to_string(engine::now())); }
    static std::string dealtWith() { return time() + time(); }

    static Deeds& deeds() { return connection()->deeds(); }
};

TEST_F(DeedsTest, ADeedIsUnderWayUntilTheServerHasDealtWithIt)
{
    ShopCSHelper::CSRefreshShop();
    BuildingCSHelper::CSUpgradeBuilding(501, 0);
    const auto refreshes = [] { return isUnderWay(MsgId::CSRefreshShop); };
    const auto raises = [] { return isUnderWay(MsgId::CSUpgradeBuilding, 501); };
    EXPECT_FALSE(isUnderWay(MsgId::CSUpgradeBuilding, 502));

    say(frameOf<msg::SCErrorNotice>("content: 'Received: 1000 gold'") + frameOf<msg::SCRefreshShop>(""));
    step(1, 0.6);
    EXPECT_TRUE(refreshes());
    say(time());
    step(1, 5);
    say(time());
    EXPECT_TRUE(refreshes()) << "it tells its time by itself";
    ASSERT_TRUE(deeds().answered());
    EXPECT_EQ(deeds().answered()->request, MsgId::CSRefreshShop);
    say(dealtWith());
    EXPECT_FALSE(refreshes());
    EXPECT_TRUE(raises());
    say(frameOf<msg::SCErrorNotice>("content: 'No.'") + dealtWith());
    EXPECT_FALSE(raises());
    say(dealtWith());
    EXPECT_FALSE(deeds().answered());

    // A fast answer does not let a hasty finger pay twice. A busy server needs two turns for it.
    step(1, 1);
    say(time());
    ShopCSHelper::CSRefreshShop();
    say(time());
    EXPECT_TRUE(deeds().answered()) << "before it was asked the server spoke by itself";
    step(1, 0.2);
    say(time());
    EXPECT_FALSE(deeds().answered());
    EXPECT_TRUE(refreshes());
    step(1, 0.6);
    EXPECT_FALSE(refreshes());
}

TEST_F(DeedsTest, ItAlsoEndsWithTheConnectionOrHalfAMinuteOfSilence)
{
    ShopCSHelper::CSRefreshShop();
    for (int i = 0; i < 6; ++i) {
        EXPECT_TRUE(isUnderWay(MsgId::CSRefreshShop));
        step(5, 1);
        say("");
    }
    EXPECT_FALSE(isUnderWay(MsgId::CSRefreshShop));
    ShopCSHelper::CSRefreshShop();
    connection()->disconnect();
    ASSERT_TRUE(connect());
    EXPECT_FALSE(isUnderWay(MsgId::CSRefreshShop));
}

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
    ResourceCSHelper::CSExchangeFunc(kWalls, {502, 503});
    EXPECT_TRUE(isUnderWay(MsgId::CSUpgradeBuilding, 503));
    EXPECT_FALSE(isUnderWay(MsgId::CSUpgradeBuilding, 501));
    say(dealtWith());

    constexpr int kEveryYard = 6, kYard = 7;
    ResourceCSHelper::CSExchangeFunc(kEveryYard, {});
    EXPECT_TRUE(isUnderWay(MsgId::CSBuildActors, 11)) << "it is about them all";
    say(dealtWith());
    step(1, 0.6);
    ResourceCSHelper::CSExchangeFunc(kYard, {12, 1, 1001});
    EXPECT_TRUE(isUnderWay(MsgId::CSChangeActor, 12));
    EXPECT_FALSE(isUnderWay(MsgId::CSBuildActors, 11));
    connection()->sendLuaMsg(MsgId::CSExchangeFunc, 0, ""); // scripts may leave out what they like
}

// In two messages, and neither says what was refused: the scripts are told too.
TEST_F(DeedsTest, ARefusalNamesWhatItRefuses)
{
    constexpr int kMission = 25;
    ResourceCSHelper::CSExchangeFunc(kMission, {7});
    say(frameOf<msg::SCErrorNotice>("content: 'No.'") + frameOf<msg::SCAlertNotEnoughCurrencys>("type: 25 diamond: 0"));
    const auto alert = await<msg::SCAlertNotEnoughCurrencys>();
    ASSERT_EQ(alert.params_size(), 1);
    EXPECT_EQ(alert.params(0), 7);
    say(frameOf<msg::SCAlertNotEnoughCurrencys>("type: 26 diamond: 0"));
    EXPECT_EQ(await<msg::SCAlertNotEnoughCurrencys>().params_size(), 0) << "that of something else";
}

TEST_F(DeedsTest, AnAcceptedAttackIsUnderWayUntilItsBattle)
{
    const auto attacks = [] { return isUnderWay(MsgId::CSAttackFortress); };
    const struct {
        const char* name;
        std::string end;
        double seconds;
    } cases[] = {
        {"the battle", frameOf<msg::SCBattleInfo>("") + time(), 10},
        {"a refusal after all", frameOf<msg::SCStartWorldBattleResult>("success: false"), 10},
        {"it never comes", "", 31},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        WorldCSHelper::CSAttackFortress(11, false);
        say(frameOf<msg::SCStartWorldBattleResult>("success: true") + dealtWith());
        step(1, 9);
        EXPECT_TRUE(attacks());
        step(1, each.seconds);
        say(each.end);
        EXPECT_FALSE(attacks());
    }
}

// Somebody's base, the player's own land and a replay open for who still waits for them.
TEST_F(DeedsTest, OnlyTheLastViewThatWasAskedForIsAwaited)
{
    const auto seen = [] { return deeds().isAwaited(deeds().bringer()); };
    EXPECT_TRUE(seen()) << "the server means it to be seen";
    WorldCSHelper::CSViewFortress(11, false);
    CommonCSHelper::CSViewPlayer(22);
    EXPECT_FALSE(seen());
    say(dealtWith());
    EXPECT_TRUE(seen());
    say(dealtWith());

    CommonCSHelper::CSViewPlayer(22);
    say(dealtWith());
    WorldCSHelper::CSEnterContestedFortress(33);
    say(dealtWith());
    EXPECT_TRUE(seen()) << "it took its time; the one before was refused without a word";

    WorldCSHelper::CSViewFortress(11, false);
    say(dealtWith());
    WorldCSHelper::CSViewFortress(12, false);
    const Deed* late = deeds().bringer([](const Deed& deed) { return deed.numbers[0] == 11; });
    EXPECT_FALSE(deeds().isAwaited(late)) << "it took its time; he waits for another";
    EXPECT_TRUE(seen());
    say(dealtWith());

    WorldCSHelper::CSViewFortress(11, false);
    turnAway(MsgId::CSViewPlayer);
    EXPECT_TRUE(deeds().isAwaited(deeds().answered()));
    turnAway();
    EXPECT_FALSE(seen());
}

} // namespace
