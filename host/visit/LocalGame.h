// The real game off-screen and the real local server in one process, on a clock that moves only with the frames that
// are stepped. Tests, the visit and the gallery stand on it. One process holds one game.
#pragma once

#include "engine/base/Geometry.h"
#include "game/core/app/GameLibrary.h"
#include "host/visit/Gaps.h"
#include "server/Server.h"

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace visit {

class LocalGame {
public:
    // The server follows the game's clock and reads its content.
    explicit LocalGame(server::Options options = {});
    ~LocalGame();

    // In a window of that size, or of the usual one.
    bool launch(const engine::Size& screen = {});
    // As ./play has it: the game finds its settings at that address, by default at the local server's HTTP service.
    bool launchOnline(const engine::Size& screen = {});
    void setSettingsAddress(const std::string& url, const std::string& type = "http") const;
    // Before the launch: in a window that can be seen and heard.
    bool onScreen = false;
    void end();
    // A file as an update leaves it: it hides the packaged one.
    void deliver(const std::string& name, const std::string& text) const;

    // Steps frames until the condition holds; false when it still does not after so many simulated seconds.
    // Other threads take real time: the preloader's is not counted, and the clock stands during an HTTP request.
    bool stepUntil(const std::function<bool()>& condition, double seconds = 30, double frame = 1.0 / 60);
    void step(int frames = 1, double frame = 1.0 / 60);
    // As a phone has it: the game draws no frame for so long, while the server goes on.
    void putAway(double seconds);
    // Drawing takes most of the time, and few frames are looked at.
    static void draw(bool on);
    // Draws one more frame, in which no time passes.
    bool savePicture(const std::filesystem::path& path);
    bool logged(const std::string& text) const;

    // What the server was asked, in order.
    struct Request {
        int id;
        std::string body;
    };
    std::vector<Request> requests;
    server::Server server;
    std::filesystem::path folder; // gone with this process
    std::vector<std::string> log;
    Gaps gaps;
};

} // namespace visit
