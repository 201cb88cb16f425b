// The player's state without the screens: all models and tables, filled by real messages and by rows that the test
// writes, with a connection on which the server notes every request.
#pragma once

#include "engine/base/Clock.h"
#include "game/config/DataManager.h"
#include "game/config/ServerConfig.h"
#include "game/core/config/GameConfig.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/event/Time.h"
#include "game/core/script/ScriptManager.h"
#include "game/net/MsgManager.h"
#include "server/Server.h"
#include "tests/support/EngineTest.h"

#include <algorithm>
#include <optional>

namespace test {

// Notes the events of one test in their order.
class EventLog : public varn::IResponder {
public:
    using Handler = std::function<void(int id, const varn::EventArgs& args)>;
    explicit EventLog(std::vector<int> ids, Handler handler = {});
    void listResponder() override {}
    void handleResponder(int id, const varn::EventArgs& args) override;
    // What was raised since the last call.
    std::vector<int> take() { return std::exchange(m_seen, {}); }

private:
    Handler m_handler;
    std::vector<int> m_seen;
};

class ModelTest : public EngineTest {
protected:
    ModelTest();
    ~ModelTest() override;
    void SetUp() override;
    void TearDown() override;

    void run(const std::string& chunk);
    // Rows of some tables: "ConfTech = { { sn = 1 }, { sn = 2 } }, ConfDeco = { ... }". What a row lacks is 0 or empty.
    void tables(const std::string& rows);
    void texts(const std::string& entries)
    {
        run("Lang = { " + entries + " }");
        lang.init();
    }
    // The clock goes on, and a frame comes.
    void pass(double seconds)
    {
        engine::advanceTime(seconds);
        processes.process(static_cast<float>(seconds));
    }
    // The ids of the requests since the last call.
    std::vector<int> sent();
    template <class Message>
    Message lastRequest() const
    {
        Message message;
        EXPECT_TRUE(!requests.empty() && message.ParseFromString(requests.back().body));
        return message;
    }
    int64_t logged(const std::string& line) const { return std::count(log.begin(), log.end(), line); }

    struct Request {
        int id;
        std::string body;
    };
    std::vector<Request> requests;
    server::Server server;
    varn::ScriptManager scripts;
    varn::ResponderManager bus;
    varn::ProcessManager processes;
    varn::Time time;
    varn::GameConfig config;
    varn::ServerConfig settings;
    varn::LangManager lang;
    varn::MsgManager connection;
    std::optional<varn::DataManager> data;

private:
    size_t m_read = 0;
};

} // namespace test
