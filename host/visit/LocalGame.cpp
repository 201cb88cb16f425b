/*
 * Runs the game and the server in one thread of steps, on a manual clock. The constructor sets the
 * clock before it builds the server; then settings are delivered, the game is launched, and step()
 * alternates server and frame until end(). stepUntil() and savePicture() are built on step(),
 * while putAway() moves the clock and the server without the game. Requests and log lines gather
 * in public lists as they come.
 */
#include "host/visit/LocalGame.h"

#include "engine/base/Clock.h"
#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/net/Http.h"
#include "engine/platform/Window.h"
#include "engine/render/Renderer.h"
#include "game/core/app/Game.h"
#include "host/FreedMemory.h"
#include "host/NewFolder.h"
#include "host/visit/KeepLibraries.h"

#include <build_paths.h>
#include <session.fwd.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <thread>

namespace visit {

namespace {

constexpr int64_t kDawn = 1'700'000'000'000;

// Runs inside the initializer of the server member, so the clock is already manual when the server
// is built.
server::Options complete(server::Options options, std::function<void(int, const std::string&)> onRequest)
{
    engine::setManualTime(kDawn);
    options.clock = engine::now;
    options.content = CONTENT_FOLDER;
    options.certificate = SERVER_CERTIFICATE;
    options.key = SERVER_KEY;
    options.onRequest = std::move(onRequest);
    return options;
}

} // namespace

LocalGame::LocalGame(server::Options options)
    : server(complete(std::move(options),
                      [this](int id, const std::string& body) {
                          // The list is declared before the server and so is constructed first and
                          // destroyed last, which this callback relies on.
                          if (id != varn::MsgId::CSServerTime) requests.push_back({id, body}); // it follows each of them
                      })),
      folder(newFolder())
{
    giveFreedMemoryBack();
    engine::setLogToConsole(false);
    engine::setLogListener([this](const std::string& line) { log.push_back(line); });
}

// The listener holds a pointer to this object and must not outlive the log it writes to.
LocalGame::~LocalGame() { engine::setLogListener(nullptr); }

bool LocalGame::launch(const engine::Size& screen)
{
    // An empty size makes no window here and leaves that to the launch.
    if (screen.width > 0) {
        engine::Window::setOffscreen(!onScreen);
        engine::Director::instance().setWindow(engine::Window::create("Visit", {{}, screen}).release());
    }
    // The options keep only a pointer into this string, so it must stay a named variable until the
    // launch returns.
    const std::string writable = folder / "saved";
    const game_options options{CONTENT_FOLDER, writable.c_str(), !onScreen, !onScreen, 0};
    return game_launch(&options) != 0;
}

bool LocalGame::launchOnline(const engine::Size& screen)
{
    // The port is known only once the server stands, and the settings must be in place before the
    // game starts.
    setSettingsAddress("http://127.0.0.1:" + std::to_string(server.httpPort()) + "/settings.xml");
    return launch(screen);
}

void LocalGame::setSettingsAddress(const std::string& url, const std::string& type) const
{
    deliver("GameConfig.xml", R"(<config><serverXmlUrl value=")" + url + R"(" type=")" + type +
                                  R"("/><firstView value="2"/><guideOpen value="1"/></config>)");
}

void LocalGame::end()
{
    // Must come before the game ends, while the libraries are still loaded.
    keepLibrariesLoaded();
    game_end();
}

void LocalGame::deliver(const std::string& name, const std::string& text) const
{
    // Lies under the folder that launch() passes as the writable one.
    const std::filesystem::path path = folder / "saved/1.0.0/res" / name;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path) << text;
}

void LocalGame::step(int frames, double frame)
{
    for (int i = 0; i < frames; ++i) {
        server.step();
        game_frame(frame);
    }
}

void LocalGame::putAway(double seconds)
{
    // The absence is cut into equal parts, so the server lives through it gradually: 60 seconds
    // become 30 steps of 2.
    constexpr int kSteps = 30;
    game_pause();
    for (int i = 0; i < kSteps; ++i) {
        engine::advanceTime(seconds / kSteps);
        server.step();
    }
    // Gives the server up to 1000 short sleeps of real time for something to arrive, then resumes
    // in either case.
    for (int patience = 1000; !server.hasArrived() && patience > 0; --patience) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    game_resume();
}

bool LocalGame::stepUntil(const std::function<bool()>& condition, double seconds, double frame)
{
    using Clock = std::chrono::steady_clock;
    // A limit in real time, since the simulated time may stand still for as long as other threads
    // work.
    const auto patience = Clock::now() + std::chrono::seconds(240);
    // The condition is tested before the first step, so one that already holds costs no frame.
    for (double passed = 0; !condition();) {
        if (passed >= seconds || Clock::now() > patience) return false;
        const varn::Game* game = varn::Game::Instance();
        // What other threads do takes no time of the game's, however busy the machine is.
        const bool isWorking = game && (game->stage() == varn::Game::Preloading || !engine::HttpClient::instance().isIdle());
        // A frame of length 0 still lets the game take in what has arrived.
        step(1, isWorking ? 0 : frame);
        if (isWorking) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        else passed += frame;
    }
    return true;
}

void LocalGame::draw(bool on) { engine::Director::instance().renderer().setDrawing(on); }

bool LocalGame::savePicture(const std::filesystem::path& path)
{
    // The former state is put back afterwards, so a picture taken while drawing is off does not
    // leave it on.
    const bool before = engine::Director::instance().renderer().isDrawing();
    draw(true);
    step(1, 0);
    std::filesystem::create_directories(path.parent_path());
    const bool saved = game_save_picture(path.c_str()) != 0;
    draw(before);
    return saved;
}

bool LocalGame::logged(const std::string& text) const
{
    return std::any_of(log.begin(), log.end(), [&](const std::string& line) { return line.find(text) != std::string::npos; });
}

} // namespace visit
