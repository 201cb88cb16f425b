// What the server said while the game was away. It waits in the socket, and the times in it have run on since. A frame
// doesn't say when it was sent; but now and then the server tells its time, and whatever comes before that word is older.
#pragma once

#include "engine/base/Clock.h"

#include <cstdint>
#include <optional>
#include <string_view>

namespace varn {

class Backlog {
public:
    // 0 when the game was not away.
    explicit Backlog(int64_t awaySince) : m_age(awaySince > 0 ? engine::now() - awaySince : 0) {}

    // Before each frame, with it and all that has come after it: puts the clock back to when it was said.
    void reach(std::string_view frames);

private:
    int64_t ageOfNextWord(std::string_view frames);

    int64_t m_age;
    size_t m_dated = SIZE_MAX; // so many bytes come after the word by which the clock was put back
    std::optional<engine::Earlier> m_clock;
};

} // namespace varn
