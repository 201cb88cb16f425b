// Threads for what would hold up the game. The system may have none left: then there is nothing to join, and the caller
// does without.
#pragma once

#include <system_error>
#include <thread>
#include <utility>

namespace engine {

template <class... Work>
std::thread startThread(Work&&... work)
{
    try {
        return std::thread(std::forward<Work>(work)...);
    } catch (const std::system_error&) {
        return {};
    }
}

} // namespace engine
