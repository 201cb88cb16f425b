#include "host/Visit.h"

#include <SDL2/SDL.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <sstream>

namespace {

constexpr int kHeight = 640;
constexpr double kTap = 0.1; // seconds that a finger stays down

void pushMouse(Uint32 type, int x, int y)
{
    SDL_Event event{};
    event.type = type;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.state = type == SDL_MOUSEBUTTONDOWN ? SDL_PRESSED : SDL_RELEASED;
    event.button.clicks = 1;
    event.button.x = x;
    event.button.y = kHeight - y;
    SDL_PushEvent(&event);
}

// One event holds a few letters only.
void pushText(const std::string& text)
{
    for (const char letter : text) {
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        event.text.text[0] = letter;
        SDL_PushEvent(&event);
    }
}

} // namespace

Visit::Visit(const std::string& path, std::function<void(const std::string&)> takePicture) : m_takePicture(std::move(takePicture))
{
    std::ifstream file(path);
    if (!file) {
        std::fprintf(stderr, "%s cannot be read\n", path.c_str());
        std::exit(2);
    }
    double now = 0;
    for (std::string line; std::getline(file, line);) {
        std::istringstream words(line.substr(0, line.find('#')));
        Deed deed{now, {}, {}, 0, 0};
        if (!(words >> deed.what)) continue;
        if (deed.what == "wait") {
            double seconds = 0;
            words >> seconds;
            now += seconds;
            continue;
        }
        if (deed.what == "tap") {
            words >> deed.x >> deed.y;
            m_deeds.push_back(deed);
            deed.what = "lift";
            now = deed.at += kTap;
        } else {
            std::getline(words >> std::ws, deed.text);
            deed.text.erase(deed.text.find_last_not_of(' ') + 1);
        }
        m_deeds.push_back(deed);
    }
}

bool Visit::step(double seconds)
{
    for (; m_next < m_deeds.size() && m_deeds[m_next].at <= seconds; ++m_next) {
        const Deed& deed = m_deeds[m_next];
        if (deed.what == "tap") pushMouse(SDL_MOUSEBUTTONDOWN, deed.x, deed.y);
        else if (deed.what == "lift") pushMouse(SDL_MOUSEBUTTONUP, deed.x, deed.y);
        else if (deed.what == "type") pushText(deed.text);
        else if (deed.what == "picture") m_takePicture(deed.text);
        else std::fprintf(stderr, "visit: nobody can %s\n", deed.what.c_str());
    }
    return m_next < m_deeds.size();
}
