#include "game/core/app/GameLibrary.h"

#include "engine/audio/Audio.h"
#include "engine/base/Director.h"
#include "engine/base/GameThread.h"
#include "engine/base/Object.h"
#include "engine/base/PlainNumbers.h"
#include "engine/files/Files.h"
#include "engine/net/DebugConsole.h"
#include "engine/net/Http.h"
#include "engine/platform/Window.h"
#include "engine/render/Program.h"
#include "engine/render/Texture.h"
#include "engine/script/ScriptEngine.h"
#include "engine/text/Font.h"
#include "game/core/app/AppDelegate.h"

#include <SDL.h>

#include <atomic>
#include <memory>

static std::unique_ptr<varn::AppDelegate> application;

// What the host has said since the last frame, on whatever thread.
enum Said { Leaves = 1, Returns = 2 };
static std::atomic<int> said;

// The game's thread is within one of these functions, where a pause can't be carried out.
static bool working;
struct Work {
    Work() { working = true; }
    ~Work() { working = false; }
    const engine::PlainNumbers plain;
};

int game_launch(const game_options* options)
{
    const Work work;
    if (application || !options || !options->content || !options->writable) return 0;
    engine::files::setPackagedRoot(options->content);
    engine::files::setWritablePath(options->writable);
    engine::Window::setOffscreen(options->offscreen != 0);
    if (options->silent) engine::audio::useNullOutput();
    if (options->console_port) engine::DebugConsole::instance().listen(options->console_port);
    engine::gameThread = std::this_thread::get_id();
    application = std::make_unique<varn::AppDelegate>();
    // Nobody can play what can't be seen.
    if (application->onLaunch() && (options->offscreen || engine::Director::instance().window())) return 1;
    game_end();
    return 0;
}

int game_frame(double seconds)
{
    const Work work;
    engine::Director& director = engine::Director::instance();
    if (!application || director.isEnding()) return 0;
    const int news = said.exchange(0);
    if (news & Leaves) application->onBackground();
    // What was pressed during the pause is read before it ends.
    if (director.window() && !director.window()->pollInput()) return 0;
    if (news & Returns) {
        engine::audio::setMuted(false);
        if (said & Leaves) engine::audio::setMuted(true); // the player has left again meanwhile
        application->onForeground();
    }
    director.step(static_cast<float>(seconds));
    return !director.isEnding();
}

void game_pause(void)
{
    said = Leaves;
    engine::audio::setMuted(true);
    if (!engine::isGameThread() || working) return; // the next frame does the rest
    const Work work;
    application->onBackground();
}

void game_resume(void) { said |= Returns; }

// The scene goes before the game that its destructor uses, the scripts go last.
void game_end(void)
{
    if (!application) return;
    const Work work;
    engine::Director& director = engine::Director::instance();
    engine::DebugConsole::instance().close();
    director.shutDown();
    application.reset();
    engine::drainAutoreleasePool();
    engine::HttpClient::destroy();
    engine::ScriptEngine::destroy();
    engine::audio::shutDown();
    engine::FrameCache::instance().clear();
    engine::TextureCache::instance().clear();
    engine::ProgramCache::instance().clear();
    director.setWindow(nullptr);
    SDL_Quit();
    said = 0;
    engine::gameThread = std::thread::id();
}

int game_save_picture(const char* path)
{
    engine::Window* window = engine::Director::instance().window();
    return window && path && window->savePicture(path);
}
