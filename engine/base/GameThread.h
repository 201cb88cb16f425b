// Nodes, the bus, models and scripts belong to the thread that has launched the game and steps its frames.
#pragma once

#include <atomic>
#include <cassert>
#include <thread>

namespace engine {

// Nobody's while no game runs.
inline std::atomic<std::thread::id> gameThread;

inline bool isGameThread() { return gameThread == std::this_thread::get_id(); }

// Ends the test build, the one with the sanitizers, where another thread comes by.
inline void assertGameThread()
{
#if __has_feature(address_sanitizer)
    assert(gameThread == std::thread::id() || isGameThread());
#endif
}

} // namespace engine
