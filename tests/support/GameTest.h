// Starts the real game off-screen against the real local server and steps its frames by hand. One process
// holds one game, so every such test runs in a process of its own.
#pragma once

#include "engine/base/Clock.h"
#include "game/core/app/GameLibrary.h"
#include "server/Server.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace test {

class GameTest : public testing::Test {
protected:
    // The server follows the game's clock and reads its content.
    explicit GameTest(server::Options options = {});
    void SetUp() override;
    void TearDown() override;

    // Steps frames until the condition holds; false when it still does not after so many simulated seconds.
    // Other threads take real time: the preloader's is not counted, and the clock stands during an HTTP request.
    bool stepUntil(const std::function<bool()>& condition, double seconds = 30, double frame = 1.0 / 60);
    void step(int frames = 1, double frame = 1.0 / 60);
    bool launch();
    bool logged(const std::string& text) const;

    // What the server was asked, in order.
    struct Request {
        int id;
        std::string body;
    };
    std::vector<Request> requests;
    server::Server server;
    std::filesystem::path folder;
    std::vector<std::string> log;
};

} // namespace test
