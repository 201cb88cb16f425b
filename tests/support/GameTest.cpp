#include "tests/support/GameTest.h"

#include "engine/base/Log.h"
#include "engine/net/Http.h"
#include "game/core/app/Game.h"
#include "tests/support/KeepLibraries.h"

#include <build_paths.h>

#include <unistd.h>

#include <algorithm>
#include <chrono>

namespace test {

static server::Options complete(server::Options options, std::function<void(int, const std::string&)> onRequest)
{
    options.clock = engine::now;
    options.content = CONTENT_FOLDER;
    options.certificate = SERVER_CERTIFICATE;
    options.key = SERVER_KEY;
    options.onRequest = std::move(onRequest);
    return options;
}

GameTest::GameTest(server::Options options)
    : server(complete(std::move(options), [this](int id, const std::string& body) {
          requests.push_back({id, body});
      }))
{}

void GameTest::SetUp()
{
    folder = std::filesystem::temp_directory_path() / ("game-test-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    engine::setManualTime(1'700'000'000'000);
    engine::setLogToConsole(false);
    engine::setLogListener([this](const std::string& line) { log.push_back(line); });
}

void GameTest::TearDown()
{
    keepLibrariesLoaded();
    game_end();
    engine::setLogListener(nullptr);
    std::filesystem::remove_all(folder);
    if (HasFailure())
        for (const std::string& line : log) std::fprintf(stderr, "%s\n", line.c_str());
}

bool GameTest::launch()
{
    const std::string writable = folder / "saved";
    const game_options options{CONTENT_FOLDER, writable.c_str(), 1, 1, 0};
    return game_launch(&options) != 0;
}

void GameTest::step(int frames, double frame)
{
    for (int i = 0; i < frames; ++i) {
        server.step();
        game_frame(frame);
    }
}

bool GameTest::stepUntil(const std::function<bool()>& condition, double seconds, double frame)
{
    using Clock = std::chrono::steady_clock;
    const auto patience = Clock::now() + std::chrono::seconds(120);
    for (double passed = 0; !condition();) {
        if (passed >= seconds || Clock::now() > patience) return false;
        const varn::Game* game = varn::Game::Instance();
        const bool transferring = game && !engine::HttpClient::instance().isIdle();
        step(1, transferring ? 0 : frame);
        if (!transferring && !(game && game->stage() == varn::Game::Preloading)) passed += frame;
    }
    return true;
}

bool GameTest::logged(const std::string& text) const
{
    return std::any_of(log.begin(), log.end(), [&](const std::string& line) { return line.find(text) != std::string::npos; });
}

} // namespace test
