// How long ago the server said what is being taken in. The line may have held it up, and the times that it tells have run on
// since; everything else that it brings about happens now.
#pragma once

#include <cstdint>
#include <utility>

namespace varn {

class MessageAge {
public:
    // As long as it lives, what is taken in was said so many milliseconds ago.
    explicit MessageAge(int64_t milliseconds) : m_outer(std::exchange(s_current, milliseconds)) {}
    ~MessageAge() { s_current = m_outer; }
    MessageAge(const MessageAge&) = delete;
    MessageAge& operator=(const MessageAge&) = delete;

    static int64_t current() { return s_current; }

private:
    int64_t m_outer;
    inline static int64_t s_current = 0;
};

} // namespace varn
