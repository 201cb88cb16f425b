#include "engine/platform/Application.h"

#include "engine/base/Director.h"

#include <SDL.h>

#include <cstdlib>
#include <string_view>

namespace engine {

namespace {

Application* application = nullptr;

} // namespace

Application* Application::instance() { return application; }

Application::Application() { application = this; }

Application::~Application()
{
    if (application == this) application = nullptr;
}

int Application::currentLanguage() const
{
    static constexpr std::string_view codes[] = {"en", "zh", "fr", "it", "de", "es", "nl", "ru", "ko", "ja", "hu", "pt", "ar"};
    const char* locale = std::getenv("LANG");
    const std::string_view code = std::string_view(locale ? locale : "").substr(0, 2);
    for (size_t i = 0; i < std::size(codes); ++i)
        if (codes[i] == code) return static_cast<int>(i);
    return 0;
}

bool Application::openUrl(const std::string& url)
{
    return (url.starts_with("https://") || url.starts_with("http://")) && SDL_OpenURL(url.c_str()) == 0;
}

void Application::copyToClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

// The host leaves its loop after this frame; nothing is torn down while callbacks are still running.
void Application::quit()
{
    Director::instance().end();
    if (m_exitHook) m_exitHook();
}

} // namespace engine
