// A game that is connected to the local server, and a diary of the frames that its native code and its scripts hear
// of: "native 4088:7" for the numbered message, "script 4088:2" with the length of the body.
#pragma once

#include "engine/base/Director.h"
#include "engine/node/Layer.h"
#include "engine/script/ScriptEngine.h"
#include "game/core/app/Game.h"
#include "game/net/MsgIDMgr.h"
#include "game/net/MsgManager.h"
#include "game/net/MsgSchema.h"
#include "game/net/requests/AccountCSHelper.h"
#include "game/net/requests/LoginCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "server/Reply.h"
#include "tests/support/GameTest.h"

#include <account.pb.h>
#include <city.fwd.h>
#include <city.pb.h>
#include <lua.hpp>
#include <session.pb.h>

#include <deque>
#include <string>
#include <utility>
#include <vector>

namespace test {

// No handler of the game's own wants this message, so it serves as a number on its way.
using Numbered = varn::msg::SCOpenBuildingFormationStart;

inline std::string frame(int32_t id, const std::string& body)
{
    std::string out;
    for (const int32_t value : {static_cast<int32_t>(body.size() + 8), id})
        for (const int shift : {24, 16, 8, 0}) out += static_cast<char>(static_cast<uint32_t>(value) >> shift);
    return out + body;
}

inline std::string numbered(int index)
{
    Numbered message;
    message.set_index(index);
    return frame(varn::MsgId::SCOpenBuildingFormationStart, message.SerializeAsString());
}

class Connected : public GameTest {
protected:
    using GameTest::GameTest;

    void SetUp() override
    {
        GameTest::SetUp();
        ASSERT_TRUE(launch());
        ASSERT_TRUE(stepUntil([] { return varn::Game::Instance()->stage() == varn::Game::Started; }));
        engine::Director::instance().runningScene()->setVisible(false);  // nobody looks, and drawing takes most of the time
        varn::ModuleManager::Instance()->getSceneModule()->clearEvent(); // the test logs in, not the enter-game screen
        varn::MsgIDMgr::Instance()->addGCCallback(varn::MsgId::SCOpenBuildingFormationStart, [](google::protobuf::Message* message) {
            entries.push_back("native " + std::to_string(varn::MsgId::SCOpenBuildingFormationStart) + ":" +
                              std::to_string(static_cast<Numbered*>(message)->index()));
        });
        listen("hear");
        ASSERT_TRUE(connect());
    }

    void TearDown() override
    {
        server.world().unanswered.clear(); // it says what no touch does
        GameTest::TearDown();
    }

    static varn::MsgManager* connection() { return varn::MsgManager::Instance(); }
    bool connect()
    {
        return connection()->connect("127.0.0.1", static_cast<unsigned>(server.port())) &&
               stepUntil([this] { return server.clients() > 0; });
    }

    static void run(const std::string& script) { engine::ScriptEngine::current()->execute(script); }
    // Puts a script function in the place of whoever listens to frames; "hear" is the diary's own.
    static void listen(const std::string& function)
    {
        lua_register(engine::ScriptEngine::current()->state(), "hear", &Connected::hear);
        run("local events = varn.ScriptEventManager:Instance() events:removeEventName('socketMsg') events:setEventName('socketMsg', " +
            function + ")");
    }
    // What the numbered messages and empty frames were heard as so far, in one line; it is empty afterwards.
    static std::string diary()
    {
        std::string text;
        for (const std::string& entry : std::exchange(entries, {})) text += (text.empty() ? "" : " ") + entry;
        return text;
    }
    // Waits for the next message of the class and takes it with all that came before it.
    template <class M>
    M await()
    {
        M message;
        const int id = varn::idOfMessage(message);
        EXPECT_TRUE(stepUntil([&] {
            while (!frames.empty()) {
                const Request frame = frames.front();
                frames.pop_front();
                if (frame.id == id) return message.ParseFromString(frame.body);
            }
            return false;
        })) << message.GetTypeName()
            << " has not come";
        return message;
    }

    static void logIn(const std::string& account, const std::string& password)
    {
        varn::AccountCSHelper::CSLogin(R"({"account":")" + account + R"(","password":")" + password + "\"}", "SINGLE", "DEFAULT", "1.0.0",
                                       "desktop", "", "", "", "", "", "", "", "", "");
    }
    // Logs the player in, with a new city the first time, up to the end of what the server tells by itself.
    varn::msg::SCInitData enterGame()
    {
        server.addAccount("anna", "secret");
        logIn("anna", "secret");
        EXPECT_EQ(await<varn::msg::SCLoginResult>().resultcode(), 1);
        varn::LoginCSHelper::CSQueryCharacters();
        const auto roles = await<varn::msg::SCQueryCharactersResult>();
        if (roles.characters_size() == 0) varn::LoginCSHelper::CSCharacterCreate("", 1002);
        varn::LoginCSHelper::CSCharacterLogin(
            roles.characters_size() ? roles.characters(0).id() : await<varn::msg::SCCharacterCreateResult>().humanid());
        EXPECT_EQ(await<varn::msg::SCCharacterLoginResult>().resultcode(), 0);
        return await<varn::msg::SCInitData>();
    }

    static inline std::vector<std::string> entries;
    static inline std::deque<Request> frames;

private:
    static int hear(lua_State* L)
    {
        size_t length = 0;
        const char* bytes = lua_tolstring(L, 2, &length);
        const auto id = static_cast<int>(lua_tointeger(L, 1));
        frames.push_back({id, std::string(bytes, length)});
        if (id == varn::MsgId::SCOpenBuildingFormationStart || length == 0)
            entries.push_back("script " + std::to_string(id) + ":" + std::to_string(length));
        return 0;
    }
};

} // namespace test
