/*
 * Holds the pointer to the application that was constructed last, so that other code can reach it,
 * and answers requests about language, web pages and clipboard through SDL.
 */
#include "engine/platform/Application.h"

#include <SDL.h>

#include <algorithm>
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
    SDL_Locale* const preferred = SDL_GetPreferredLocales();
    const std::string language = preferred && preferred->language ? preferred->language : "";
    SDL_free(preferred);
    // The place in the table is the result: "de" stands fifth and gives 4. A language that is not
    // listed, or none at all, gives 0 as "en" does.
    const auto* code = std::find(std::begin(codes), std::end(codes), language);
    return code == std::end(codes) ? 0 : static_cast<int>(code - std::begin(codes));
}

// Addresses come from the server too: only those of web pages are opened.
bool Application::openUrl(const std::string& url)
{
    return (url.starts_with("https://") || url.starts_with("http://")) && SDL_OpenURL(url.c_str()) == 0;
}

void Application::copyToClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

} // namespace engine
