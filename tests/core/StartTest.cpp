// From the launch to the first screen and one answered request.
#include "engine/base/Director.h"
#include "engine/node/Layer.h"
#include "engine/script/ScriptEngine.h"
#include "game/core/app/Game.h"
#include "tests/support/GameTest.h"

#include <account.pb.h>
#include <lua.hpp>

using StartTest = test::GameTest;

TEST_F(StartTest, ReachesTheFirstScreenAndTheServerAnswers)
{
    ASSERT_TRUE(launch());
    engine::Scene* stage = engine::Director::instance().runningScene();
    ASSERT_NE(stage, nullptr);

    ASSERT_TRUE(stepUntil([&] { return logged("configuration: 176 tables") && varn::Game::Instance()->stage() == varn::Game::Started; }));

    varn::msg::CSLogin login;
    login.set_loginstr("{}");
    login.set_logintype("test");
    login.set_device("desktop");
    engine::ScriptEngine* scripts = engine::ScriptEngine::current();
    scripts->stack()->pushText(login.SerializeAsString());
    lua_setglobal(scripts->state(), "login");
    scripts->execute("local connection = varn.MsgManager:Instance() "
                     "connection:connect('127.0.0.1', " +
                     std::to_string(server.port()) +
                     ") "
                     "connection:sendLuaMsg(111, #login, login)");
    EXPECT_TRUE(stepUntil([&] { return logged("msgid:[112]"); }));

    const std::string picture = folder / "screen.png";
    ASSERT_TRUE(game_save_picture(picture.c_str()));
    EXPECT_GT(std::filesystem::file_size(picture), 1000u);
}
