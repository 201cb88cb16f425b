// A real session against the local server: what the player owns beside his city, as models and scripts read it.
#include "game/config/ConfCreateGuild.h"
#include "game/config/ConfFortress.h"
#include "game/config/ConfItem.h"
#include "game/config/DataManager.h"
#include "game/model/GuildModel.h"
#include "game/model/ItemModel.h"
#include "game/model/MailModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/WorldModel.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/net/requests/MailCSHelper.h"
#include "game/net/requests/WorldCSHelper.h"
#include "tests/net/Connected.h"

#include <league.pb.h>
#include <mail.pb.h>
#include <shared.pb.h>
#include <world.pb.h>

using namespace varn;

// Logs in to the test's own server and checks items, mails, world and league after real requests
// and answers. Requests leave through the CS helpers or a script, the answers fill the shared
// models while the connection is stepped, and only then are the getters and the scripts asked. So
// a test must await a message, or step until a model is loaded, before it reads. Both tests log in
// a second time, to show what comes back from the server and not from memory.
class SessionTest : public test::Connected {
protected:
    static bool holds(const std::string& script) { return engine::ScriptEngine::current()->execute(script); }
    static const msg::DHuman& player() { return PlayerModel::Instance()->getHuman(); }
    static GuildModel& league() { return *GuildModel::Instance(); }

    // Emptying the models first makes sure that later reads come from the new login. The wait lets
    // the server drop the old client before the new one connects. The function is void because the
    // ASSERT macros return without a value; on failure they leave this helper, not the calling
    // test.
    void logInAgain()
    {
        connection()->disconnect();
        DataManager::Instance()->reset();
        ASSERT_TRUE(stepUntil([this] { return server.clients() == 0; }));
        ASSERT_TRUE(connect());
        enterGame();
    }
};

TEST_F(SessionTest, BagMailAndWorldAreReadBack)
{
    enterGame();
    const ItemModel& bag = *ItemModel::Instance();
    // A new player owns up to three of each item, fewer if a stack holds less, and none of those
    // that need a level above 1.
    for (const auto& [sn, item] : ConfItem::m_rows)
        EXPECT_EQ(bag.getItemNumBySnId(sn, false), item.needHumanLevel > 1 ? 0 : std::min<int>(item.overlap, 3)) << item.name;
    EXPECT_EQ(bag.getByItemType(1).size(), 3u);
    EXPECT_TRUE(holds(R"(
        local bag = varn.ItemModel:Instance()
        local items = bag:getItems()
        assert(#items > 3 and items[1].sn == 10001 and bag:getItemByStrId(items[2].itemid).sn == 10002 and bag:getItemNumBySnId(10003) == 3)
    )"));

    const MailModel& mail = *MailModel::Instance();
    // Entering the game doesn't load the mails; they have to be asked for.
    EXPECT_FALSE(mail.isLoaded());
    MailCSHelper::CSOpenMailList();
    ASSERT_TRUE(stepUntil([&] { return mail.isLoaded(); }));
    ASSERT_EQ(mail.getByItemType(1, -1).size(), 2u);
    // The id is kept by value because the later reset empties the model. The size was asserted
    // above, so index 0 exists.
    const int64_t welcome = mail.getByItemType(1, -1)[0]->id();
    EXPECT_EQ(mail.getItem(welcome)->title(), "Welcome, commander");
    EXPECT_TRUE(holds(
        "local mail = varn.MailModel:Instance() assert(mail:getUnreadCountsByType(1, -1) == 2 and mail:getUnreadCountsByType(2, 3) == 0)"));

    const WorldModel& world = *WorldModel::Instance();
    WorldCSHelper::CSEnterWorld();
    await<msg::SCConquerQueueInfo>();
    EXPECT_EQ(world.getMyFortress()->player().id(), player().id());
    EXPECT_EQ(world.getOpenedClouds(), (std::vector<int32_t>{1001000, 1002000}));
    // Places under clouds from 1003000 on are still hidden, so the model has no entry for them and
    // -1 is expected.
    for (const auto& [sn, place] : ConfFortress::m_rows) {
        const msg::DFortress* fortress = world.getFortressById(sn);
        EXPECT_EQ(fortress ? fortress->type() : -1, place.cloud >= 1003000 ? -1 : place.type) << place.name;
    }
    EXPECT_TRUE(holds(R"(
        local world, me = varn.WorldModel:Instance(), varn.PlayerModel:Instance():getHuman()
        assert(world:isEnterWorld() and world:getMyFortress().player.id == me.id and world:getMyFortress().player.name == me.name)
        assert(world:getFortressById(1001001).type == 2 and world:getFortressById(1003001) == nil and world:getOilPointCount() == 1)
        assert(world:getConquerTotalCount() == 2 and world:getConquerCount() == 1 and world:getLordCity() == nil)
    )"));

    // The next login brings the places, the mails are asked for anew, and nothing is given twice.
    const size_t stacks = bag.getItems().size();
    logInAgain();
    EXPECT_FALSE(mail.isLoaded());
    MailCSHelper::CSOpenMailList();
    WorldCSHelper::CSEnterWorld();
    await<msg::SCConquerQueueInfo>();
    EXPECT_EQ(bag.getItems().size(), stacks);
    ASSERT_EQ(mail.getByItemType(1, -1).size(), 2u);
    EXPECT_EQ(mail.getByItemType(1, -1)[0], mail.getItem(welcome));
    EXPECT_EQ(world.getFortresses().size(), 16u);
}

TEST_F(SessionTest, AFoundedLeagueIsReadBack)
{
    const int64_t diamonds = enterGame().human().diamond();
    LeagueCSHelper::CSInitLeagueInfo();
    await<msg::SCInitLeagueInfo>();
    EXPECT_EQ(league().getMyGuildInfo()->id(), 0);

    // A refusal counts only if the server answers with a notice that has text. Each call waits for
    // its own notice, so the attempts don't overlap.
    const auto isRefused = [this](const std::string& name, const std::string& description, int32_t flag) {
        LeagueCSHelper::CSCreateLeague(name, description, 0, 0, 0, flag);
        return !await<msg::SCErrorNotice>().content().empty();
    };
    EXPECT_TRUE(isRefused("", "", 1));
    EXPECT_TRUE(isRefused("Owls", std::string(401, 'x'), 1));
    EXPECT_TRUE(isRefused("Owls", "", 99));
    LeagueCSHelper::CSCreateLeague("Owls", "By night", 1, 0, 2, 1);
    EXPECT_TRUE(isRefused("Larks", "", 1)) << "one league at a time";
    // Exactly one price is gone: the refused attempts before and after the founding cost nothing.
    EXPECT_EQ(player().diamond(), diamonds - rowOf<ConfCreateGuild>(1)->resourceNum);

    logInAgain();
    // The listener must be in place before the request. It still passes each message on to hear()
    // and keeps the league's body in the global told, which the last script decodes.
    listen("function(id, body) hear(id, body) if id == require('message_ids').SCInitLeagueInfo then told = body end end");
    ASSERT_TRUE(holds("require('wire').send('CSInitLeagueInfo')"));
    LeagueCSHelper::CSPushLeague();
    // Only the second answer is awaited; the test counts on the first having arrived by then,
    // because told and the league model are read next.
    await<msg::SCPushLeague>();
    const msg::DLeague& own = *league().getMyGuildInfo();
    // The league's id must match the one in the player's record, which ties both answers to the
    // same league. The founder is its only member.
    EXPECT_EQ(std::tuple(own.id(), own.name(), own.description(), own.needlevel(), own.memberamount()),
              std::tuple(player().unionid(), "Owls", "By night", 2, 1));
    ASSERT_TRUE(league().getGuildMemberById(player().id()));
    EXPECT_EQ(league().getGuildMemberById(player().id())->name(), player().name());
    EXPECT_TRUE(league().checkJob(1));
    EXPECT_EQ(league().getGuildListPush().back()->id(), own.id());

    // The scripts know the league from the player's record and from the frames.
    EXPECT_TRUE(holds(R"(
        local me, info = varn.PlayerModel:Instance():getHuman(), require('protobuf').decode('varn.msg.SCInitLeagueInfo', told)
        assert(me.unionName == 'Owls' and me.unionRole == 1 and me.unionId == tostring(info.leagueInfo.id))
        assert(#info.leagueMembersInfo == 1 and info.leagueMembersInfo[1].name == me.name)
    )"));
}
