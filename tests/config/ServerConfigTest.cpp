// The settings document: which servers, groups and switches come out of it.
#include "game/config/ServerConfig.h"
#include "game/core/config/GameConfig.h"
#include "game/core/config/LangManager.h"

#include <gtest/gtest.h>

using namespace varn;

// Feeds settings documents to the configuration and checks the servers, groups, addresses, headers
// and switches that come out. A test passes its XML through load, which wraps it in a root element
// and runs init, and then asks for the results; several tests also set the server, version or
// channel in the game's configuration and see the answers change. Loading again adds to what is
// known and updates it, so tests with two documents depend on their order.
class ServerConfigTest : public testing::Test {
protected:
    // The root element's name doesn't matter, hence the odd one. The parts in rest stand before
    // the servers.
    void load(const std::string& servers, const std::string& rest = {})
    {
        settings.setXmlString("<anything>" + rest + servers + "</anything>");
        settings.init();
        ASSERT_TRUE(settings.isLoadComplete());
    }

    // Members are built in this order and destroyed in reverse, so the texts and the game's
    // configuration exist for as long as the settings, whose answers follow the game's server and
    // version.
    LangManager texts;
    GameConfig game;
    ServerConfig settings;
};

TEST_F(ServerConfigTest, GroupsServers)
{
    // Server 1 comes twice, and two groups share the order 1. The group with state 0 is listed
    // last but is found at 0.
    load(R"(<servers battle_read="r/" battle_upload="u/">
              <group order="1" state="1" name="first"><server id="1" name="One" state="2" ip="a" port="1" order="3"/></group>
              <group order="1" state="1" name="second"><server id="2" name="Two" state="1" ip="b" port="2" order="1"/></group>
              <group order="5" state="0" name="closed"/>
              <server id="1" name="Again"/>
              <server id="3" state="4" ip="c" port="3" order="2" battle_read="own/"><s_server id="31" ip="d" port="4"/><switch httpBattle="1"/></server>
            </servers>)");
    std::vector<ServerData> list;
    settings.getServerListInGroup(1, list);
    ASSERT_EQ(list.size(), 1u);
    EXPECT_EQ(settings.getServerGroup().at(0).name, "closed") << "a closed group stands first";
    ASSERT_EQ(settings.getServerGroup().at(0).servers.size(), 2u);
    settings.getServerList(list);
    ASSERT_EQ(list.size(), 3u);
    EXPECT_EQ(list[0].name, "One") << "the first of an id counts";
    // Reads the same document again: servers already known by their id must not be added twice.
    settings.loadSetting();
    EXPECT_EQ(settings.getServerGroup().at(0).servers.size(), 2u) << "a second load adds none again";

    // All three strings are written to, the id as well: the unknown 7 is replaced by server 2 with
    // its own ip and port, hence 2b2.
    std::string id = "7", ip, port;
    settings.getServerInfo(id, ip, port);
    EXPECT_EQ(id + ip + port, "2b2");
    // Server 3 has an s_server inside it, and that one's ip and port are given instead of its own
    // c and 3.
    id = "3";
    settings.getServerInfo(id, ip, port);
    EXPECT_EQ(id + ip + port, "3d4");
    EXPECT_EQ(settings.checkSId("1"), "1");
    // An unknown id falls back to the same server that getLegalSId names, while a known one is
    // kept.
    EXPECT_EQ(settings.checkSId("x"), "3");
    EXPECT_EQ(settings.getLegalSId(), "3");

    EXPECT_EQ(settings.checkHttpBattle(), 0);
    game.setServerIdAndName("3", "");
    EXPECT_EQ(settings.checkHttpBattle(), 1);
    // Server 3 has a reading address of its own but none for uploads, so the latter comes from the
    // servers element: own/ and u/.
    settings.updateBattleUrl();
    EXPECT_EQ(settings.getBattleReadUrl() + settings.getBattleUploadUrl(), "own/u/");
    game.setServerIdAndName("1", "");
    // The addresses have to be worked out again after a change of server. Server 1 has none of its
    // own and must not keep server 3's.
    settings.updateBattleUrl();
    EXPECT_EQ(settings.getBattleReadUrl(), "r/") << "the next server's records are elsewhere";
}

TEST_F(ServerConfigTest, ALaterDocumentBringsWhatIsKnownUpToDate)
{
    load(
        R"(<servers><group order="1" state="1" name="West"><server id="1" name="One" port="1"/><server id="2" name="Two" port="2"/></group></servers>)",
        R"(<client><f><channel aid="0" f="old"/></f></client>)");
    EXPECT_EQ(settings.getServerGroup().size(), 1u) << "no tab without servers";
    // The second document changes the port of server 1 and no longer mentions server 2.
    load(R"(<servers><group order="1" state="1" name="East"><server id="1" name="One" port="9"/></group></servers>)",
         R"(<client><f><channel aid="0" f="new"/></f></client>)");
    std::string id = "1", ip, port;
    settings.getServerInfo(id, ip, port);
    EXPECT_EQ(port, "9");
    id = "2";
    settings.getServerInfo(id, ip, port);
    // The ip was never given for this server, so the port alone is compared: id 2 and port 2 make
    // 22.
    EXPECT_EQ(id + port, "22") << "what it leaves out stays";
    EXPECT_EQ(settings.getServerGroup().at(1).name + settings.getF(), "Eastnew");
}

TEST_F(ServerConfigTest, ShowsAVersionUnderReviewOtherServers)
{
    // The document marks version 2.0 with check 1, so a client of that version gets the list in
    // check_servers in place of the usual one.
    game.setClientVersion("2.0");
    game.setAid("app");
    load(R"(<servers><server id="1"/></servers><check_servers><server id="2"/></check_servers>)",
         R"(<client startURL="s"><f><channel aid="app" f="77"/></f><updateControl note="n"><dl f="77" link="l"/></updateControl></client>
            <app gameId="9"><android><version versionId="2.0" check="1"/></android></app>)");
    std::vector<ServerData> list;
    settings.getServerList(list);
    ASSERT_EQ(list.size(), 1u);
    EXPECT_EQ(list[0].id, "2");
    // Three answers in one string: 77 for the channel of aid app, 1 for the report and s for the
    // start address.
    EXPECT_EQ(settings.getF() + settings.getReport() + settings.getStartUrl(), "771s");
    // The key picks the dl entry with the same f; the note comes from the element around it.
    game.setSDKFKey("77");
    EXPECT_EQ(settings.getLink().link + settings.getLink().note, "ln");
}

TEST_F(ServerConfigTest, KeepsHeadersByType)
{
    settings.setBattleHttp("S_HEADER", "a", "1");
    settings.setBattleHttp("G_HEADER", "b", "2");
    // CLEAR is no type of its own: the second argument names the type whose headers are dropped.
    settings.setBattleHttp("CLEAR", "S_HEADER", "");
    std::unordered_map<std::string, std::string> headers{{"kept", "yes"}};
    settings.getBattleHttpForType("S_HEADER", headers);
    // A type without headers leaves the caller's map alone. One that has some replaces the
    // contents, so kept is gone after the next call.
    EXPECT_EQ(headers.count("kept"), 1u);
    settings.getBattleHttpForType("G_HEADER", headers);
    EXPECT_EQ(headers, (std::unordered_map<std::string, std::string>{{"b", "2"}}));
}

TEST_F(ServerConfigTest, Switches)
{
    EXPECT_TRUE(settings.getSwitchBool("k", true));
    EXPECT_EQ(settings.getSwitchInt("k", 7), 7);
    const struct {
        const char* value;
        bool flag;
        int32_t whole;
        float broken;
    } cases[] = {
        {"true", true, 7, 7}, {"TRUE", false, 7, 7},     {"1", false, 1, 1}, {"0", false, 0, 0},
        {"abc", false, 7, 7}, {" 2.5x", false, 2, 2.5f}, {"", false, 7, 7},
    };
    for (const auto& c : cases) {
        settings.setSwitch("k", c.value);
        // The default is the opposite of the expected flag, so a switch that was ignored would be
        // noticed.
        EXPECT_EQ(settings.getSwitchBool("k", !c.flag), c.flag) << c.value;
        EXPECT_EQ(settings.getSwitchInt("k", 7), c.whole) << c.value;
        EXPECT_EQ(settings.getSwitchFloat("k", 7), c.broken) << c.value;
        EXPECT_EQ(settings.getSwitchStr("k", "x"), c.value);
    }
}
