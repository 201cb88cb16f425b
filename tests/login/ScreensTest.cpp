// The login's screens beside the main way: server list, roles, platform accounts, pictures, the developers' login.
#include "engine/audio/Audio.h"
#include "engine/net/Http.h"
#include "game/config/ServerConfig.h"
#include "game/core/base/JsonField.h"
#include "game/core/config/GameConfig.h"
#include "game/core/layer/LayerManager.h"
#include "game/login/LoginEvents.h"
#include "game/login/LoginHelper.h"
#include "game/login/LoginModule.h"
#include "game/model/GuideModel.h"
#include "game/model/PlayerModel.h"
#include "game/net/requests/LoginCSHelper.h"
#include "game/login/PlayerHeaderItem.h"
#include "game/ui/PanelKit.h"
#include "tests/support/Visitor.h"

#include <account.pb.h>
#include <profile.pb.h>

using namespace varn;

class ScreensTest : public test::Visitor {
protected:
    ScreensTest() : Visitor({.platformLogins = true}) {}
};

TEST_F(ScreensTest, TheServerListHasGroupsAndRecentServers)
{
    std::string west;
    for (int id = 20; id > 10; --id)
        west += StringUtil::Format(R"(<server id="%d" name="West %d" state="%d" order="%d"/>)", id, id - 10, id % 4, id);
    deliver("../res/settings.xml",
            R"(<s><client><f><channel aid="0"/></f><updateControl note="New!"><dl f=""/></updateControl></client><servers>
        <group order="1" state="1" name="Home"><server id="2" name="Second" state="1" order="2"/><server id="1" name="First" state="2" order="1"/></group>
        <group order="2" state="1" name="West">)" +
                west + "</group></servers></s>");
    launchWithSettingsAt("", "local");
    ASSERT_TRUE(sees("serverlist_1"));
    EXPECT_EQ(screen(find("serverlist_1")), "First | Busy | ") << "none is new, so the first in order";
    run("assert(varn.ServerConfig:Instance():getLink().note == 'New!')");

    tap("btn_serverlist");
    EXPECT_EQ(std::ranges::count(engine::audio::played(), "sounds/sys_qran.ogg", &engine::audio::Played::path), 1);
    EXPECT_EQ(screen(find("node_lastbest")), "All servers | First | Busy | Second | Free | ");
    picture("servers-first");
    tap("West");
    picture("servers-group");
    EXPECT_FALSE(find("Second"));
    auto* list = dynamic_cast<engine::ScrollView*>(find("scroll"));
    const engine::Vec2 top = list->innerPosition();
    list->jumpToBottom();
    tap("Home");
    tap("West");
    EXPECT_EQ(list->innerPosition(), top) << "a tab begins at its top";
    const engine::Vec2 row = find("West 3")->toWorld({0, 0});
    using Phase = engine::EventDispatcher::Phase;
    for (const auto& [phase, right] : {std::pair(Phase::Began, 0.0f), {Phase::Moved, 20.0f}, {Phase::Ended, 20.0f}})
        engine::Director::instance().events().touch(phase, {{0, row + engine::Vec2(right, 0)}});
    ASSERT_TRUE(find("serverlist_2")) << "a drag picks nothing";
    tap("West 3");
    EXPECT_FALSE(find("serverlist_2"));
    EXPECT_EQ(screen(find("serverlist_1")), "West 3 | Free | ");
    EXPECT_EQ(server.clients(), 0);

    for (const char* id : {"2", "12", "13", "99"}) GameConfig::Instance()->saveIpAndUsername("127.0.0.1", "anna", "1", id);
    ModuleManager::Instance()->showModule(ModuleId::EnterGame);
    tap("btn_serverlist");
    EXPECT_EQ(screen(find("node_currents")), "West 3 | Free | West 2 | Closed | Second | Free | ");
    picture("servers-recent");
    EXPECT_EQ(screen(find("serverlist_1")), "West 3 | Free | ") << "server 99 is not listed any more";
}

TEST_F(ScreensTest, OneOfSeveralRolesIsChosen)
{
    settle();
    LoginCSHelper::CSCharacterCreate("Berta", 1002);
    ASSERT_TRUE(waitFor([&] { return received<msg::CSCharacterCreate>().size() == 2; }));
    const int64_t anna = PlayerModel::Instance()->getHuman().id();
    switchServer();
    tap("Start");
    ASSERT_TRUE(sees("Choose your commander"));
    visitor.wait(25);
    tap("Berta");
    picture("roles");
    server.behave({.delay = 7000});
    tap(find("Start", module(ModuleId::SelectRole)));
    EXPECT_FALSE(find("Start")) << "a tap would begin the login anew";
    ASSERT_TRUE(waitFor([] { return module(ModuleId::MainCity) && find("Berta"); }, 30));
    server.behave({});
    EXPECT_NE(last<msg::CSCharacterLogin>().humanid(), anna);

    msg::SCQueryCharactersResult roles;
    for (const int level : {5, 30, 12}) {
        msg::DCharacter& role = *roles.add_characters();
        role.set_id(level * 100);
        role.set_level(level);
    }
    PlayerModel::Instance()->saveRoleList(roles);
    ModuleManager::Instance()->showModule(ModuleId::SelectRole);
    EXPECT_EQ(screen(find("scroll", module(ModuleId::SelectRole))), "LV. | 30 | LV. | 12 | LV. | 5 | ");
    tap(find("Start", module(ModuleId::SelectRole)));
    EXPECT_EQ(last<msg::CSCharacterLogin>().humanid(), 3000) << "the highest is chosen already";
}

TEST_F(ScreensTest, APlatformAccountLogsInThroughTheScripts)
{
    deliver("SDKConfig.xml", "<sdk/>");
    arrive();
    EXPECT_FALSE(find("Change account"));
    run(R"(local events = varn.ScriptEventManager:Instance()
           events:removeEventName("normalMsg")
           events:setEventName("normalMsg", function(event)
               if event.msgid ~= 970701 then return end
               print("platform login for server " .. event.data)
               varn.GameConfig:Instance():saveSDKLoginInfo("token", "77", "Anna", "77", "10", "store", "secret")
               varn.ResponderManager:Instance():dispatchInLua(980100)
           end))");
    tap("Start");
    ASSERT_TRUE(logged("platform login for server 1"));

    server.behave({.answers = {{"/platform", "ok:1:secret"}}});
    tap("Start");
    EXPECT_TRUE(sees("The server can't be reached.")) << "an answer without a password";
    server.behave({.refusal = "Your login has expired."});
    for (size_t logins = 2; logins <= 3; ++logins) {
        tap("Start");
        EXPECT_EQ(timesLogged("platform login for server 1"), logins) << "what was refused is renewed";
        tap("Start");
        ASSERT_TRUE(waitFor([&] { return received<msg::CSLogin>().size() == logins - 1 && find("Start"); }));
        EXPECT_TRUE(find("Your login has expired."));
    }
    server.behave({});
    tap("Start");
    ResponderManager::dispatch(Event::LoginAsked);
    ResponderManager::dispatch(Event::ServerPicked, 2);
    ASSERT_TRUE(waitFor([] { return engine::HttpClient::instance().isIdle(); }));
    EXPECT_TRUE(find("Start")) << "the answer came after another server was picked";
    tap("Start");
    ASSERT_TRUE(sees("Your commander"));
    EXPECT_STREQ(parseJson(last<msg::CSLogin>().loginstr())["account"].GetString(), "platform-77");
    EXPECT_EQ(last<msg::CSLogin>().platformname(), "store");
    EXPECT_EQ(LoginHelper::getUserName(), "");
}

TEST_F(ScreensTest, WhoChangesHisPlatformAccountLandsInItsCity)
{
    deliver("SDKConfig.xml", "<sdk/>");
    arrive();
    const auto enterAs = [](const std::string& uid) {
        GameConfig::Instance()->saveSDKLoginInfo("token", uid, "", uid, "10", "store", "secret");
        ResponderManager::dispatch(Event::PlatformLoginSucceeded);
    };
    enterAs("");
    EXPECT_FALSE(GameConfig::Instance()->getSDKLogined()) << "all who have none would share a city";

    enterAs("77");
    server.behave({.delay = 3000});
    tap("Start");
    ASSERT_TRUE(waitFor([&] { return !received<msg::CSLogin>().empty(); }));
    enterAs("78");
    EXPECT_FALSE(waitFor([] { return module(ModuleId::MainCity); }, 15));
    server.behave({});
    tap("Start");
    ASSERT_TRUE(sees("Your commander"));
    EXPECT_STREQ(parseJson(last<msg::CSLogin>().loginstr())["account"].GetString(), "platform-78");

    LoginCSHelper::CSCharacterCreate("Berta", 1002);
    ASSERT_TRUE(waitFor([&] { return received<msg::CSCharacterCreate>().size() == 2; }));
    switchServer();
    tap("Start");
    ASSERT_TRUE(sees("Choose your commander"));
    enterAs("77");
    EXPECT_FALSE(find("Choose your commander"));
    tap("Start");
    EXPECT_TRUE(sees("Your commander")) << "the other account has none yet";
}

TEST_F(ScreensTest, TheNamingScreenClosesAsTheTutorialAllows)
{
    struct Counter : IResponder {
        void listResponder() override { m_ids = {Event::RolePanelClosed}; }
        void handleResponder(int, const EventArgs&) override { ++count; }
        int count = 0;
    } closed;
    server.addAccount("anna", "secret");
    arrive();
    logInAs("anna", "secret");
    ASSERT_TRUE(sees("Your commander"));
    ResponderManager::add(&closed);
    EXPECT_FALSE(find("btn_close"));
    tap("Your name");
    ASSERT_TRUE(module(ModuleId::CreateRole)) << "a tap inside the window";
    tapAt({10, 10});
    EXPECT_FALSE(module(ModuleId::CreateRole));
    EXPECT_EQ(closed.count, 1);

    for (const int step : {21002, 21003}) GuideModel::Instance()->addFinishId(step);
    ModuleManager::Instance()->showModule(ModuleId::CreateRole);
    tap("btn_close");
    EXPECT_FALSE(module(ModuleId::CreateRole));
    EXPECT_EQ(closed.count, 1);

    ModuleManager::Instance()->showModule(ModuleId::CreateRole);
    takeName("Anna");
    EXPECT_TRUE(waitFor([] { return !module(ModuleId::CreateRole); }));
    EXPECT_EQ(last<msg::CSChangeNameAndPhoto>().imageid(), 1001) << "no picture was touched";
    ResponderManager::remove(&closed);
}

TEST_F(ScreensTest, APaidPictureIsOfferedForItsPrice)
{
    settle();
    const auto paid = [](int sn, int currency, int price) {
        ConfHeadImg row = *ConfHeadImg::Instance()->get(1007);
        row.sn = sn;
        row.costType = currency;
        row.useCost = price;
        return row;
    };
    auto* grid = makeFlowGrid<PlayerHeaderItem::Grid>(nullptr, 6);
    grid->setPosition(300, 400);
    LayerManager::PanelLayer()->addChild(grid);
    grid->setDatas({paid(1001, 2, 5), paid(7, 2, 99999), paid(8, 3, 100000), paid(9, 1, 300)});
    EXPECT_FALSE(find("node_buy", grid->item(0))) << "the player's own";
    picture("heads");

    tap("99999");
    EXPECT_TRUE(sees("You don't have enough diamonds. See where to get more?"));
    tap("Cancel");
    EXPECT_TRUE(find("100k"));
    msg::DHuman& human = PlayerModel::Instance()->getMutableHuman();
    human.set_diamond(200);
    human.set_chargediamond(100);
    tap("300");
    EXPECT_TRUE(sees("Buy this picture for 300 of your diamonds?"));
    tap("OK");
    EXPECT_EQ(last<msg::CSChangeImageId>().imageid(), 9);
}

TEST_F(ScreensTest, TheDevelopersLogInByName)
{
    arrive();
    auto& login = dynamic_cast<LoginModule&>(*ModuleManager::Instance()->showModule(ModuleId::DeveloperLogin));
    type(0, "  ");
    EXPECT_TRUE(find("user name or ip is null..."));
    EXPECT_FALSE(find("Server list"));
    type(0, "dev\"1");
    tap("Server list");
    EXPECT_TRUE(sees("The server can't be reached.")) << "this build knows no address of the list";
    picture("developers");

    login.onRequestComplete({true, 200, R"({"ok":true,"ip":"127.0.0.1","port":)" + std::to_string(server.port()) + "}", {}});
    EXPECT_TRUE(sees("Wrong name or password."));
    EXPECT_EQ(last<msg::CSLogin>().loginstr(), R"({"account":"dev\"1","password":""})");
    EXPECT_EQ(GameConfig::Instance()->getServerId(), "999");
    EXPECT_TRUE(ServerConfig::Instance()->getBattleReadUrl().ends_with("/login/battle/"));

    server.send(msg::SCQueryCharactersResult());
    ASSERT_TRUE(waitFor([&] { return !received<msg::CSCharacterCreate>().empty(); }));
    EXPECT_EQ(last<msg::CSCharacterCreate>().profession(), 1001);
}
