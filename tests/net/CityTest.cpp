// The local server's city: what the content's tables say is what an upgrade costs and how long it takes, and what
// was reached is there after the next start.
#include "game/config/ConfBuilding.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/ResourceCSHelper.h"
#include "host/NewFolder.h"
#include "tests/net/Connected.h"

#include <account.fwd.h>
#include <city.fwd.h>
#include <session.fwd.h>
#include <shared.fwd.h>
#include <shop.fwd.h>
#include <shop.pb.h>
#include <tech.fwd.h>

#include <build_paths.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

using namespace varn;

// Plays a city against the local server and holds its answers against the building tables: prices,
// times, refusals, and diamonds taken for missing money. A test enters the game, keeps the
// buildings it is told of as its starting point, sends requests through the helpers and reads the
// answers with await. Since await drops what lies before the message it wants, answers have to be
// awaited in the order they come. The folder's path is held on to, because a second server started
// on it must find what the first one saved.
class CityTest : public test::Connected {
protected:
    // The parameter goes to the base and to kept alike, so a folder made by the default argument
    // is made once and both mean the same one.
    explicit CityTest(const std::string& folder = newFolder()) : Connected({.folder = folder}), kept(folder) {}

    const std::string kept;
    static const ConfBuilding& row(int sn) { return *ConfBuilding::Instance()->get(sn); }
};

TEST_F(CityTest, UpgradesForThePriceInTheTables)
{
    const msg::DHuman human = enterGame().human();
    const msg::DCommonBuilding base = await<msg::SCBuildingHeadQuarters>().building();
    await<msg::SCBuildingInfoEnd>();
    const ConfBuilding& level = row(base.confid());

    BuildingCSHelper::CSUpgradeBuilding(base.id(), 0);
    const auto paid = await<msg::SCHumanInfoChange>().human();
    EXPECT_EQ(paid.gold(), human.gold() - level.upgradeCost1);
    EXPECT_EQ(paid.steel(), human.steel() - level.upgradeCost2);
    EXPECT_EQ(await<msg::SCBuildingHeadQuarters>().building().status(), 2);
    const auto worker = await<msg::SCBuildingWorker>().workers();
    EXPECT_EQ(worker.buildingid(), base.id());
    // The table counts in seconds and the message in milliseconds: an upgradeTime of 30 is told as
    // 30000.
    EXPECT_EQ(worker.lefttime(), level.upgradeTime * 1000);

    // The one builder is busy now, and the next one costs more diamonds than there are after him.
    BuildingCSHelper::CSUpgradeBuilding(base.id(), 0);
    EXPECT_FALSE(await<msg::SCErrorNotice>().content().empty());

    // Half the upgrade passes in steps of one second. await has already taken the worker message
    // from the start, so one in the queue now would mean an early end.
    step(static_cast<int>(level.upgradeTime / 2), 1);
    EXPECT_TRUE(std::none_of(frames.begin(), frames.end(), [](const Request& frame) { return frame.id == MsgId::SCBuildingWorker; }))
        << "too early";
    EXPECT_EQ(await<msg::SCBuildingWorker>().workers().status(), 0);
    const auto raised = await<msg::SCBuildingHeadQuarters>().building();
    EXPECT_EQ(raised.confid(), level.nextLevelSn);
    EXPECT_EQ(raised.status(), 0);
    EXPECT_EQ(await<msg::SCHumanInfoChange>().human().expcur(), level.buildExp);

    // The next server finds what this one has kept.
    server::Options options;
    options.folder = kept;
    options.content = CONTENT_FOLDER;
    options.clock = engine::now;
    server::Server next(options);
    // connect returns true at once while a connection stands, so without this the client would
    // stay with the old server.
    connection()->disconnect();
    ASSERT_TRUE(connection()->connect("127.0.0.1", static_cast<unsigned>(next.port())));
    // The second server has to be stepped by hand while the test waits. Unlike await, this leaves
    // the frames in the queue for later.
    const auto ask = [&](int answer) {
        EXPECT_TRUE(stepUntil([&] {
            next.step();
            return std::any_of(frames.begin(), frames.end(), [answer](const Request& frame) { return frame.id == answer; });
        })) << answer;
    };
    frames.clear();
    logIn("anna", "secret");
    ask(MsgId::SCLoginResult);
    LoginCSHelper::CSCharacterLogin(human.id());
    ask(MsgId::SCBuildingInfoEnd);
    EXPECT_EQ(await<msg::SCBuildingHeadQuarters>().building().confid(), level.nextLevelSn);
}

TEST_F(CityTest, RefusesWhatThePlayerCannotHave)
{
    enterGame();
    const msg::DCommonBuilding base = await<msg::SCBuildingHeadQuarters>().building();
    const msg::DCommonBuilding lab = await<msg::SCBuildingResearchAgency>().building();
    await<msg::SCBuildingInfoEnd>();

    // Nothing rises above the headquarters.
    BuildingCSHelper::CSCompleteUpgradeBuilding(lab.id(), 0);
    EXPECT_EQ(await<msg::SCBuildingResearchAgency>().building().confid(), lab.confid() + 1);
    BuildingCSHelper::CSUpgradeBuilding(lab.id(), 0);
    EXPECT_FALSE(await<msg::SCErrorNotice>().content().empty());
    BuildingCSHelper::CSUpgradeBuilding(123456, 0);
    EXPECT_FALSE(await<msg::SCErrorNotice>().content().empty());

    // No building stands in another.
    BuildingCSHelper::CSMoveBuilding(lab.id(), base.x(), base.y() + 24);
    EXPECT_FALSE(await<msg::SCMoveBuildingResult>().success());
    // The lab is sent to the headquarters' place and then to its own, both shifted by 24: the
    // first is refused, the second granted.
    for (const msg::DCommonBuilding* place : {&base, &lab}) {
        std::vector<msg::DBuildingMove> moves(1);
        moves[0].set_id(lab.id());
        moves[0].set_x(place->x());
        moves[0].set_y(place->y() + 24);
        BuildingCSHelper::CSMoveBuildings(moves);
        EXPECT_EQ(await<msg::SCMoveBuildingsResult>().success(), place == &lab);
    }

    // Raise the headquarters until the money is gone: the server says what is missing and takes diamonds for it.
    int conf = base.confid();
    const auto heard = [](int id) { return std::ranges::count(frames, id, &Request::id) > 0; };
    for (int i = 0; i < 9; ++i) {
        frames.clear();
        BuildingCSHelper::CSUpgradeBuilding(base.id(), 0);
        ASSERT_TRUE(stepUntil([&] { return heard(MsgId::SCBuildingWorker) || heard(MsgId::SCAlertNotEnoughCurrencys); }));
        if (heard(MsgId::SCAlertNotEnoughCurrencys)) break;
        // Two seconds beyond the upgrade's time leave the builder free for the next round; an
        // upgradeTime of 30 means 32 steps.
        step(static_cast<int>(row(conf).upgradeTime) + 2, 1);
        conf = row(conf).nextLevelSn;
    }
    const auto alert = await<msg::SCAlertNotEnoughCurrencys>();
    ASSERT_GT(alert.currencys_size(), 0);
    EXPECT_EQ(alert.type(), 2);
    EXPECT_EQ(alert.params(0), base.id());
    EXPECT_GT(alert.diamond(), 0);
    // The alert's type and params go back unchanged; they tell the server which upgrade to pay for
    // and start.
    ResourceCSHelper::CSExchangeFunc(alert.type(), {alert.params().begin(), alert.params().end()});
    const auto paid = await<msg::SCHumanInfoChange>().human();
    EXPECT_TRUE(paid.has_diamond());
    EXPECT_EQ(await<msg::SCBuildingWorker>().workers().buildingid(), base.id());
}

TEST(ServerFolder, ABrokenFileIsPutAside)
{
    const std::filesystem::path folder = newFolder();
    // The temporary stream closes at the end of the statement, so the unfinished text is in the
    // file before a server reads it.
    std::ofstream(folder / "players.txt") << "accounts { name: \"half";
    server::Options options;
    options.folder = folder;
    {
        // This server is gone at the closing brace, before another opens the folder and refuses
        // anna because it has read her back.
        server::Server server(options);
        EXPECT_TRUE(std::filesystem::exists(folder / "players.txt.broken"));
        EXPECT_TRUE(server.addAccount("anna", "secret"));
    }
    EXPECT_FALSE(server::Server(options).addAccount("anna", "secret")) << "she was kept";
}
