// From the launch to the first screen and one answered request.
#include "engine/base/Director.h"
#include "engine/node/Layer.h"
#include "engine/script/ScriptEngine.h"
#include "game/core/app/Game.h"
#include "tests/support/GameTest.h"

#include <account.pb.h>
#include <lua.hpp>

#include <clocale>
#include <cstdlib>
#include <fstream>

using StartTest = test::GameTest;

// The request is built in C++ and sent from Lua, so it passes through the script binding, the
// connection and the test server. The scene must run right after launch, before the game reports
// Started.
TEST_F(StartTest, ReachesTheFirstScreenAndTheServerAnswers)
{
    ASSERT_TRUE(launch());
    engine::Scene* stage = engine::Director::instance().runningScene();
    ASSERT_NE(stage, nullptr);

    ASSERT_TRUE(stepUntil([&] { return varn::Game::Instance()->stage() == varn::Game::Started; }));

    varn::msg::CSLogin login;
    login.set_loginstr("{}");
    login.set_logintype("test");
    login.set_device("desktop");
    engine::ScriptEngine* scripts = engine::ScriptEngine::current();
    // Serialized bytes may contain zeros, so they are pushed as a std::string with its length,
    // which #login then hands to the connection.
    scripts->stack()->pushText(login.SerializeAsString());
    lua_setglobal(scripts->state(), "login");
    scripts->execute("local connection = varn.MsgManager:Instance() "
                     "connection:connect('127.0.0.1', " +
                     std::to_string(server.port()) +
                     ") "
                     "connection:sendLuaMsg(111, #login, login)");
    // The request has id 111. The answer is recognised by id 112 in the log.
    EXPECT_TRUE(stepUntil([&] { return logged("msgid:[112]"); }));

    const std::string picture = folder / "screen.png";
    ASSERT_TRUE(game_save_picture(picture.c_str()));
    EXPECT_GT(std::filesystem::file_size(picture), 1000u);
}

// The host has set it, or a script does. The test's end looks for pictures that are missing.
TEST_F(StartTest, ADecimalCommaInTheLocaleChangesNothing)
{
    std::ofstream(folder / "source") << "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \"\"\ngrouping -1\nEND LC_NUMERIC\n";
    const std::string make = "localedef -c -i " + (folder / "source").string() + " " + (folder / "comma").string() + " 2>/dev/null";
    // localedef may report warnings and still write the locale with -c. Its status is ignored, and
    // the setlocale check below decides whether the locale can be used.
    [[maybe_unused]] const int warnings = std::system(make.c_str());
    // LOCPATH makes the C library look for locales in the test folder, so it must be set before
    // setlocale.
    setenv("LOCPATH", folder.c_str(), 1);
    ASSERT_TRUE(std::setlocale(LC_NUMERIC, "comma"));
    ASSERT_TRUE(launch());
    ASSERT_TRUE(stepUntil([&] { return varn::Game::Instance()->stage() == varn::Game::Started; }));

    engine::ScriptEngine* scripts = engine::ScriptEngine::current();
    engine::postToMainThread([&] {
        // The script switches the locale itself too, then reads and writes fractions in four ways.
        // A comma in one of them would break the expected text.
        scripts->execute("os.setlocale('C') os.setlocale('comma') texts = cjson.encode({1.5}) .. cjson.decode('[2.5]')[1] .. ' ' .. "
                         "varn.StringUtil:ParseFloat('3.5') .. string.format(' %.1f', 4.5)");
    });
    // The posted function runs during this step. It holds scripts by reference, so it has to run
    // before the test returns.
    step();
    lua_getglobal(scripts->state(), "texts");
    EXPECT_STREQ(lua_tostring(scripts->state(), -1), "[1.5]2.5 3.5 4.5");
}
