// A battle's way through the local server, and its record on both of its ways: in custom frames and over HTTP.
#include "engine/net/Http.h"
#include "game/config/ServerConfig.h"
#include "game/core/app/MsgStoreManager.h"
#include "tests/support/WatchedScreens.h"
#include "game/core/base/ByteArray.h"
#include "game/core/config/GameConfig.h"
#include "game/core/config/LangManager.h"
#include "game/net/CustomMsgHelper.h"
#include "game/net/requests/FightCSHelper.h"
#include "game/net/requests/WorldCSHelper.h"
#include "tests/net/Connected.h"
#include "tests/support/LocalServer.h"
#include "tests/support/WatchedStage.h"

#include <battle.pb.h>
#include <battle_report.pb.h>
#include <world.pb.h>

using namespace varn;

// Takes battles from the request over the server's answer to their result, and sends their records
// out and back. Over the connection the record travels in custom frames; after goOverHttp() it is
// posted to an address instead. Whatever reaches the stage is kept in started and played, which
// the tests compare with what was sent. The switch save_release_msg decides whether battles and
// replays go straight to the stage or wait in the message store until a script asks for them.
class BattleRecordTest : public test::Connected {
protected:
    void SetUp() override
    {
        Connected::SetUp();
        stage.emplace().onReplay = [this](ByteArray& bytes) { played = bytes.content(); };
        stage->onBattle = [this](const msg::SCBattleInfo& info) { started.push_back(info.battleid()); };
        // Most tests want battles and replays on the stage at once. The test for the scripts turns
        // this on again.
        settings()->setSwitch("save_release_msg", "false");
    }

    static ServerConfig* settings() { return ServerConfig::Instance(); }

    // A server of the settings document whose records go over HTTP; with an address, they are sent there.
    void goOverHttp(const std::string& uploadUrl = {})
    {
        // Works on a copy of the settings' text. If a piece to be replaced is no longer in it,
        // find() gives npos and replace() throws, so a change of the document's wording can't pass
        // unnoticed.
        std::string document = server.settings();
        const auto replace = [&document](const std::string& from, const std::string& to) {
            document.replace(document.find(from), from.size(), to);
        };
        replace("httpBattle=\"0\"", "httpBattle=\"1\"");
        replace("server id=\"1\"", "server id=\"9\"");
        if (!uploadUrl.empty()) replace("http://127.0.0.1:" + std::to_string(server.httpPort()) + "/record/upload/", uploadUrl);
        settings()->setXmlString(document);
        settings()->init();
        // Must name the same id that was written into the document above, as the game finds its
        // server's entry by it.
        GameConfig::Instance()->setServerIdAndName("9", "");
    }

    // The length is given because of the zero byte in the middle: 8 + 1 + 15 + 1 = 25. Without it
    // the text would end after "a record".
    const std::string record{"a record\0with every byte\xff", 25};
    std::optional<test::WatchedStage> stage;
    std::string played;
    std::vector<int64_t> started;

    // Declared last and so destroyed first, before the values that a test's callbacks may refer
    // to.
    test::WatchedScreens screens;
};

TEST_F(BattleRecordTest, FollowsItsBattleOverTheConnection)
{
    const int64_t self = enterGame().human().id();
    // The id after the player's own belongs to nobody, so this is refused, and started stays empty
    // until the next request.
    FightCSHelper::CSBattleInfo(self + 1, 0, 1);
    EXPECT_EQ(await<msg::SCErrorNotice>().content(), "There is no such player.");
    FightCSHelper::CSBattleInfo(self, 0, 1);
    const auto battle = await<msg::SCBattleInfo>();
    EXPECT_EQ(started, std::vector<int64_t>{battle.battleid()});
    ASSERT_GT(battle.buildings_size(), 0);
    EXPECT_GT(battle.buildings(0).hp(), 0);

    // Only the battle that was begun has a result, and only once.
    std::vector<msg::DBattleBuildingResult> ruins(1);
    ruins[0].set_id(battle.buildings(0).id());
    ruins[0].set_hp(0);
    // The three results are answered in order: a refusal for the foreign id, the result, and a
    // refusal for the repeated one. The awaits below follow this order.
    for (const int64_t id : {battle.battleid() + 1, battle.battleid(), battle.battleid()})
        FightCSHelper::CSBattleResult(id, {}, ruins, {}, 1, 0, 60000, nullptr, {});
    await<msg::SCErrorNotice>();
    const auto result = await<msg::SCBattleResult>();
    EXPECT_TRUE(result.iswin() && result.uploadreport());
    await<msg::SCErrorNotice>();

    // Makes the report the first request in the list, which the checks below rely on.
    requests.clear();
    CustomMsgHelper::CSBattleReport(record, battle.battleid());
    CustomMsgHelper::CSBattleReview(battle.battleid(), "");
    ASSERT_TRUE(stepUntil([&] { return played == record; }));
    EXPECT_EQ(requests[0].id, 50);
    // Four bytes go ahead of the record. Their length is given too, as the text begins with zeros.
    EXPECT_EQ(requests[0].body, std::string("\0\0\x05\x66", 4) + record);
}

TEST_F(BattleRecordTest, OnlyPlacesOnTheOwnMapAreAttacked)
{
    enterGame();
    WorldCSHelper::CSEnterWorld();
    const int place = await<msg::SCFortress>().fortress(0).id();
    // The negative id stands for no place on the map. It gets a failed start and no battle, so the
    // single entry in started comes from the second attack.
    WorldCSHelper::CSAttackFortress(-place, false);
    EXPECT_FALSE(await<msg::SCStartWorldBattleResult>().success());
    WorldCSHelper::CSAttackFortress(place, false);
    const auto battle = await<msg::SCBattleInfo>();
    EXPECT_TRUE(!battle.conquermode() && battle.buildings_size() > 0);
    EXPECT_EQ(started.size(), 1u);
}

TEST_F(BattleRecordTest, BattleAndReplayMayWaitForTheScripts)
{
    settings()->setSwitch("save_release_msg", "true");
    run("varn.ScriptEventManager:Instance():removeEventName('enterReport')");
    const int64_t self = enterGame().human().id();
    FightCSHelper::CSBattleInfo(self, 0, 1);
    // Two battles are asked for while nothing fetches them. The store keeps the latest, so the
    // script below starts the second battle and the first is dropped.
    FightCSHelper::CSBattleInfo(self, 0, 1);
    // Sent straight from the server's side, as a replay that nobody has asked for. It has to wait
    // in the store like the battles.
    server.sendRaw(test::frame(51, std::string("\0\0\x05\x67", 4) + record));
    await<msg::SCBattleInfo>();
    const int64_t newest = await<msg::SCBattleInfo>().battleid();
    EXPECT_TRUE(started.empty() && played.empty());
    run("local store = varn.MsgStoreManager:Instance() store:doSCBattleInfo() store:doReportByteArray()");
    EXPECT_EQ(started, std::vector<int64_t>{newest});
    EXPECT_EQ(played, record);
}

TEST_F(BattleRecordTest, TravelsOverHttp)
{
    const auto isAwaited = [] { return MsgManager::Instance()->deeds().isViewAwaited(); };
    goOverHttp();
    requests.clear();
    // The record of 25 bytes is repeated 8000 times, which makes exactly 200,000 bytes.
    std::string large;
    while (large.size() < 200'000) large += record;
    CustomMsgHelper::CSBattleReport(large, -77);
    // Either outcome ends the wait, so a failed upload doesn't run into the time limit but shows
    // in the replay check. The upload must be over before the record is asked for.
    ASSERT_TRUE(stepUntil([&] { return logged("send success") || logged("send faild"); }));
    CustomMsgHelper::CSBattleReview(-77, "");
    EXPECT_TRUE(isAwaited());
    EXPECT_TRUE(stepUntil([&] { return played == large; }));
    EXPECT_FALSE(isAwaited());
    // With HTTP on, neither the report nor the review may go out as a custom frame.
    EXPECT_TRUE(requests.empty());

    played.clear();
    CustomMsgHelper::CSBattleReview(-77, "");
    // The request is still under way when the connection ends. Its answer arrives later and must
    // be dropped. Waiting for the idle client makes sure that it had the chance to be played.
    connection()->disconnect();
    ASSERT_TRUE(stepUntil([] { return engine::HttpClient::instance().isIdle(); }));
    EXPECT_TRUE(played.empty()) << "the player has left the game";

    // One that is gone only makes a notice.
    std::string notice;
    played.clear();
    screens.onShowNotice = [&notice](const std::string& text, engine::Color3B) { notice = text; };
    // No record was uploaded under this id. The wait for the view has to end with the failure as
    // well, or it would stay open.
    CustomMsgHelper::CSBattleReview(78, "");
    EXPECT_TRUE(isAwaited());
    EXPECT_TRUE(stepUntil([&] { return !notice.empty(); }));
    EXPECT_FALSE(isAwaited());
    EXPECT_EQ(notice, LangManager::Instance()->getStr("battle_reportact"));
    notice.clear();
    // An empty record is treated like a missing one: the same notice appears, and nothing reaches
    // the stage.
    CustomMsgHelper::SCBattleReport("");
    EXPECT_EQ(notice, LangManager::Instance()->getStr("battle_reportact")) << "an empty one";
    EXPECT_EQ(played, "");
}

TEST_F(BattleRecordTest, CarriesTheHeadersOfItsDirection)
{
    // Uploads are answered with an error and other requests with a record, so one service shows
    // both outcomes.
    const test::LocalServer service([](const std::string& request) {
        return request.starts_with("POST /up/") ? test::httpAnswer("500 Broken", "") : test::httpAnswer("200 OK", "from elsewhere");
    });
    goOverHttp(service.url("/up/"));
    // S_HEADER goes with records that are sent and G_HEADER with those that are fetched. Each must
    // be absent from the other direction.
    settings()->setBattleHttp("S_HEADER", "X-Up", "1");
    settings()->setBattleHttp("G_HEADER", "X-Down", "2");
    // An id of 2^53 + 1 would change if it passed through a double. It must appear digit by digit
    // in the address.
    CustomMsgHelper::CSBattleReport(record, 9007199254740993);
    ASSERT_TRUE(stepUntil([&] { return logged("send faild"); }));
    // An address given with the review is used instead of the one from the settings, with the
    // battle's id added at its end.
    CustomMsgHelper::CSBattleReview(5, service.url("/other/"));
    ASSERT_TRUE(stepUntil([&] { return played == "from elsewhere"; }));

    const std::vector<std::string> asked = service.requests();
    // Two requests in all: the failed upload has not been sent a second time.
    ASSERT_EQ(asked.size(), 2u);
    const auto has = [](const std::string& request, const char* line) { return request.find(line) != std::string::npos; };
    EXPECT_TRUE(asked[0].starts_with("POST /up/9007199254740993 ") && asked[0].ends_with("\r\n\r\n" + record)) << asked[0];
    EXPECT_TRUE(has(asked[0], "\r\nX-Up:1\r\n") && !has(asked[0], "X-Down")) << asked[0];
    EXPECT_TRUE(asked[1].starts_with("POST /other/5 ") && has(asked[1], "\r\nX-Down:2\r\n") && !has(asked[1], "X-Up")) << asked[1];
}
