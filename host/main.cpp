// The desktop program: loads the game's library and steps its frames.
#include "game/core/app/GameLibrary.h"
#include "host/FreedMemory.h"

#include <dlfcn.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <thread>

namespace {

constexpr const char* kHelp = R"(usage: play [options]
  --content DIR     the packaged files (default: content beside the program)
  --writable DIR    where the game saves (default: ~/.local/share/game)
  --offscreen       opens no window and uses no sound
  --step SECONDS    time of a frame (default: real time at 60 frames a second)
  --console PORT    takes developers' commands on the loopback address
The mouse is a finger; with Ctrl or Alt held a second one mirrors it, to pinch. Escape is the back key.
)";

bool playing = false;
volatile std::sig_atomic_t stopped = 0;

template <class Function>
Function* find(void* library, const char* name)
{
    auto* function = reinterpret_cast<Function*>(dlsym(library, name));
    if (!function) {
        std::fprintf(stderr, "the library has no %s\n", name);
        std::exit(1);
    }
    return function;
}

} // namespace

int main(int argc, char** argv)
{
    namespace fs = std::filesystem;
    // A browser that the game opens would keep ./play's server running.
    ::close_range(3, ~0U, CLOSE_RANGE_CLOEXEC);
    giveFreedMemoryBack();
    const fs::path here = fs::read_symlink("/proc/self/exe").parent_path();
    const char* home = std::getenv("HOME");
    std::string content = here / "../content/game/packaged";
    std::string writable = fs::path(home ? home : "/tmp") / ".local/share/game";
    game_options options{};
    double step = 0;

    for (int i = 1; i < argc; ++i) {
        const std::string option = argv[i];
        const auto value = [&]() -> std::string {
            if (i + 1 < argc) return argv[++i];
            std::fprintf(stderr, "%s needs a value\n%s", option.c_str(), kHelp);
            std::exit(2);
        };
        if (option == "--content") content = value();
        else if (option == "--writable") writable = value();
        else if (option == "--offscreen") options.offscreen = options.silent = 1;
        else if (option == "--step") step = std::atof(value().c_str());
        else if (option == "--console") options.console_port = std::atoi(value().c_str());
        else {
            std::fputs(kHelp, option == "--help" ? stdout : stderr);
            return option == "--help" ? 0 : 2;
        }
    }
    options.content = content.c_str();
    options.writable = writable.c_str();

    void* library = dlopen((here / "../libgame.so").c_str(), RTLD_NOW | RTLD_GLOBAL);
    if (!library) {
        std::fprintf(stderr, "%s\n", dlerror());
        return 1;
    }
    auto* launch = find<int(const game_options*)>(library, "game_launch");
    auto* frame = find<int(double)>(library, "game_frame");
    auto* end = find<void()>(library, "game_end");
    // As when the window is closed. The second one ends also a game that hangs.
    for (const int signal : {SIGINT, SIGTERM}) {
        std::signal(signal, [](int received) {
            stopped = 1;
            std::signal(received, SIG_DFL);
        });
    }
    if (!launch(&options)) return 1;
    // The window system ends the process in the middle of a frame when its server goes away. The game cannot be
    // taken apart from there, and has saved what it keeps.
    std::atexit([] {
        if (playing) std::_Exit(EXIT_FAILURE);
    });
    playing = true;

    using Clock = std::chrono::steady_clock;
    constexpr auto kFrame = std::chrono::microseconds(16667);
    auto last = Clock::now(), due = last;
    for (;;) {
        const auto now = Clock::now();
        const double seconds = step > 0 ? step : std::chrono::duration<double>(now - last).count();
        last = now;
        if (!frame(seconds) || stopped) break;
        // Counted from when the frame was due: every sleep is a little too long, and that must not add up.
        due = std::max(due + kFrame, now);
        if (step <= 0) std::this_thread::sleep_until(due);
    }
    playing = false;
    end();
    return 0;
}
