/*
 * Sends each line to the console and to one listener, under a lock that keeps lines from several
 * threads apart. Both setters refresh an atomic flag under that lock, so isLogRead() can answer
 * without waiting for it.
 */
#include "engine/base/Log.h"

#include <SDL_log.h>

#include <atomic>
#include <mutex>

namespace engine {

namespace {

struct Sink {
    std::mutex mutex;
    std::function<void(const std::string&)> listener;
    bool console = true;
    std::atomic<bool> isRead = true;
    void update() { isRead = console || listener; }
};

// Lives to the very end: destructors log too.
Sink& sink()
{
    static auto* instance = new Sink();
    return *instance;
}

} // namespace

bool isLogRead() { return sink().isRead.load(std::memory_order_relaxed); }

void logLine(const std::string& line)
{
    Sink& s = sink();
    const std::lock_guard lock(s.mutex);
    if (s.console) SDL_Log("%s", line.c_str());
    // The mutex is held here and is not recursive, so a listener must not log or call the setters.
    if (s.listener) s.listener(line);
}

void setLogListener(std::function<void(const std::string&)> listener)
{
    const std::lock_guard lock(sink().mutex);
    sink().listener = std::move(listener);
    sink().update();
}

void setLogToConsole(bool on)
{
    const std::lock_guard lock(sink().mutex);
    sink().console = on;
    sink().update();
}

} // namespace engine
