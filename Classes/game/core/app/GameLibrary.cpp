#include "game/core/app/GameLibrary.h"

#include "engine/audio/Audio.h"
#include "engine/base/Director.h"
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

int game_launch(const game_options* options)
{
    const engine::PlainNumbers plain;
    if (application || !options || !options->content || !options->writable) return 0;
    engine::files::setPackagedRoot(options->content);
    engine::files::setWritablePath(options->writable);
    engine::Window::setOffscreen(options->offscreen != 0);
    if (options->silent) engine::audio::useNullOutput();
    if (options->console_port) engine::DebugConsole::instance().listen(options->console_port);
    said = 0;
    application = std::make_unique<varn::AppDelegate>();
    // Nobody can play what can't be seen.
    if (application->onLaunch() && (options->offscreen || engine::Director::instance().window())) return 1;
    game_end();
    return 0;
}

int game_frame(double seconds)
{
    const engine::PlainNumbers plain;
    engine::Director& director = engine::Director::instance();
    if (!application || director.isEnding()) return 0;
    const int news = said.exchange(0);
    if (news & Leaves) application->onBackground();
    if (news & Returns) application->onForeground();
    if (director.window() && !director.window()->pollInput()) return 0;
    director.step(static_cast<float>(seconds));
    return !director.isEnding();
}

void game_pause(void) { said = Leaves; }
void game_resume(void) { said |= Returns; }

// The scene goes before the game that its destructor uses, the scripts go last.
void game_end(void)
{
    if (!application) return;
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
}

int game_save_picture(const char* path)
{
    engine::Window* window = engine::Director::instance().window();
    return window && path && window->savePicture(path);
}
