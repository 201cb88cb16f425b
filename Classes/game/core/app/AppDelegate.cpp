#include "game/core/app/AppDelegate.h"

#include "engine/base/Director.h"
#include "engine/files/Files.h"
#include "engine/platform/Window.h"
#include "game/core/app/Game.h"
#include "game/core/script/LuaEntry.h"

namespace varn {

AppDelegate::AppDelegate() : m_game(std::make_unique<Game>()) { engine::Window::setContextAttributes({8, 8, 8, 8, 24, 8}); }

AppDelegate::~AppDelegate() = default;

bool AppDelegate::onLaunch()
{
    engine::files::loadNameDictionary("cfs.plist");
    engine::Director& director = engine::Director::instance();
    if (!director.window()) director.setWindow(engine::Window::create("ZEL", {0, 0, 1136, 640}, 1.0f).release());
    director.setAnimationInterval(1.0f / 60);
    LuaEntry::init();
    if (!director.runningScene()) m_game->showSplashOnly();
    return true;
}

void AppDelegate::onBackground()
{
    engine::Director::instance().stopAnimation();
    m_game->pause();
}

void AppDelegate::onForeground()
{
    engine::Director::instance().startAnimation();
    m_game->resume();
}

} // namespace varn
