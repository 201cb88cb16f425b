// The client's configuration and the saved settings: what a start reads, keeps and takes over.
#include "engine/files/CredentialStore.h"
#include "engine/files/Files.h"
#include "engine/files/Settings.h"
#include "engine/platform/Application.h"
#include "engine/script/Binder.h"
#include "game/core/config/GameConfig.h"
#include "game/core/platform/DeviceTools.h"
#include "game/core/platform/LocalStorage.h"
#include "tests/support/ServiceTest.h"

using namespace varn;
namespace settings = engine::settings;

class ConfigTest : public test::ServiceTest {
protected:
    class Phone : public engine::Application {
        bool onLaunch() override { return true; }
        void onBackground() override {}
        void onForeground() override {}
    };

    void SetUp() override
    {
        ServiceTest::SetUp();
        // Nothing of the packaged game.
        engine::files::setSearchPaths({folder});
    }

    Phone phone;
    GameConfig config;
    LocalStorage storage;
};

TEST_F(ConfigTest, ReadsThePackagedFileAndKeepsWhatItLeavesOut)
{
    save("GameConfig.xml", "<config><debug value='true'/><serverXmlUrl value='http://a' type='net'/><firstView value='2'/>"
                           "<guideOpen value='x'/><loginType/></config>");
    config.guideOpen = 1;
    config.init();
    EXPECT_TRUE(config.getDebug());
    EXPECT_EQ(config.getServerXmlUrl() + ' ' + config.getServerXmlUrlType(), "http://a net");
    EXPECT_EQ(config.getFirstView(), 2);
    EXPECT_EQ(config.getGuideOpen(), 0);
    EXPECT_EQ(config.getDevice(), "android");
    EXPECT_EQ(config.getSDKChannelId(), "0");
    EXPECT_FALSE(config.isSDKControl());
    const std::string token = config.getSDKToken();
    EXPECT_EQ(token.size(), 36u);
    EXPECT_EQ(token[8] == '-' && token[13] == '-' && token[18] == '-' && token[23] == '-', true) << token;

    for (const char* broken : {"", "<config><debug value='tr", "<!-- nothing -->"}) {
        save("GameConfig.xml", broken);
        save("SDKConfig.xml", "any content");
        config.init();
        EXPECT_FALSE(config.getDebug());
        EXPECT_EQ(config.getFirstView(), 2) << broken;
        EXPECT_TRUE(config.isSDKControl());
        EXPECT_NE(config.getSDKToken(), token);
    }
    EXPECT_TRUE(logged("GameConfig.xml cannot be used"));

    // What an update has damaged is taken from the package.
    engine::files::createFolder(folder + "package");
    save("package/GameConfig.xml", "<config><firstView value='3'/></config>");
    engine::files::setPackagedRoot(folder + "package");
    engine::files::setSearchPaths({folder, folder + "package"});
    config.init();
    EXPECT_EQ(config.getFirstView(), 3);
}

TEST_F(ConfigTest, RemembersTheServersPlayedLast)
{
    struct Case {
        const char* before;
        const char* played;
        const char* after;
    };
    const Case cases[] = {
        {"", "7", "7"},
        {"3,2,1", "2", "2,3,1"},
        {"9,8,7,6,5", "4", "4,9,8,7,6"},
        {"5,,7", "1", "1,5,7"},
    };
    for (const Case& c : cases) {
        settings::setText("currentSID", c.before);
        config.saveIpAndUsername("10.0.0.1", std::string("player of ") + c.played, "8000", c.played);
        settings::reload();
        EXPECT_EQ(settings::getText("currentSID"), c.after);
        EXPECT_EQ(settings::getText("currentPORT"), "8000");
    }
    EXPECT_EQ(config.getLastServerList(), (std::deque<std::string>{"1", "5", "7"}));
    config.saveIpAndUsername("10.0.0.1", "player of 1", "9000", "99");
    EXPECT_EQ(settings::getText("currentSID"), "99,1,5,7") << "another server behind the same address";
}

TEST_F(ConfigTest, ScriptsHandOverThePlatformLogin)
{
    engine::ScriptEngine* scripts = engine::ScriptEngine::instance();
    engine::registerScriptModule(scripts->state(), "varnmamager");
    const auto run = [&](const std::string& text) { scripts->execute("local config = varn.GameConfig:Instance() " + text); };
    run("config:saveSDKLoginInfo('token', 1000000000000000, 'name', 'user', '12ab', 'platform', 'key')");
    EXPECT_TRUE(config.getSDKLogined());
    EXPECT_EQ(config.getSDKUid(), "1000000000000000");
    EXPECT_EQ(SDKBridge::getPlatfromId(), 12);
    run("config:saveSDKLoginInfo('token', '007', 'name', 'user', 5, 'platform', 'key')");
    EXPECT_EQ(config.getDataSDKUid(), "007");
    run("config:setDeviceInfo('Type', 'Version', 'AA:BB', 'IMEI', 'Wifi', 'GUID') config:setServerIdAndName('12', 'twelve')");
    EXPECT_EQ(config.deviceType + config.deviceMac + config.deviceImei + config.deviceGuid, "Typeaa:bbIMEIguid");
    run("answer = config:getDataSDKSid() .. config:getLoginStr('Jane', 'a\"b\\\\')");
    lua_getglobal(scripts->state(), "answer");
    EXPECT_STREQ(lua_tostring(scripts->state(), -1), R"(12{"uname":"Jane","upass":"a\"b\\"})");
    engine::ScriptEngine::destroy();
}

TEST_F(ConfigTest, FirstStartWritesTheSettingsAndLaterOnesReadThem)
{
    storage.init();
    EXPECT_TRUE(storage.firstRun);
    settings::reload();
    EXPECT_TRUE(settings::getBool("used") && settings::has("queBattleFullTip") && settings::has("serverId"));
    EXPECT_EQ(settings::getFloat("soundVolume"), 1);
    EXPECT_FALSE(settings::has("resVersion"));

    storage.storeVolume(0.5f, 0.25f);
    storage.storeResVersion(100001);
    settings::remove("musicVolume");
    settings::flush();
    LocalStorage later;
    later.init();
    EXPECT_FALSE(later.firstRun);
    EXPECT_EQ(later.musicVolume, 0);
    EXPECT_EQ(later.soundVolume, 0.25f);
    EXPECT_EQ(later.resVersion, 100001);

    // What is stored already is not written again.
    save("settings.json", "untouched");
    later.storeResVersion(100001);
    EXPECT_EQ(saved("settings.json"), "untouched");
}

TEST_F(ConfigTest, LoginOfAnEarlierVersionMovesIntoTheProtectedStore)
{
    save("GameConfig.xml", "<config><savedLoginKey value='1, 2, 3, 4, 5'/></config>");
    config.init();
    settings::setText("username", "Kcma"); // each letter changed by its number of the key
    settings::setText("password", "nrfj%rgpehd");
    settings::flush();
    std::filesystem::create_directory(folder + "login.key");
    LocalStorage().init();
    EXPECT_NE(saved("settings.json").find("username"), std::string::npos) << "gone before it was saved elsewhere";
    std::filesystem::remove(folder + "login.key");
    settings::reload();
    storage.init();
    EXPECT_EQ(storage.userName, "Jane");
    EXPECT_EQ(storage.password, "open sesame");
    EXPECT_EQ(saved("settings.json").find("username"), std::string::npos);
    EXPECT_EQ(saved("settings.json").find("password"), std::string::npos);

    LocalStorage later;
    later.init();
    EXPECT_EQ(later.userName + ' ' + later.password, "Jane open sesame");
    later.storePassword("");
    EXPECT_EQ(engine::loadLogin().userName + '/' + engine::loadLogin().password, "Jane/");

    settings::setText("username", "Kcma"); // as where it could not be moved yet
    later.storeLogin("", "");
    storage.init();
    EXPECT_EQ(storage.userName, "") << "the old login is back in place of a later one";
    for (const char* secret : {"Jane", "open sesame"}) EXPECT_FALSE(logged(secret));
}
