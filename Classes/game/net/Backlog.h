// When the server said what arrives. It may have waited: while the game was away, or because the line stalled; and the times
// in it have run on since. A frame doesn't say when it was sent; but now and then the server tells its time, and whatever
// comes before that word is at least as old.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace varn {

class Backlog {
public:
    // Of the first frame, with all that has come after it: how many milliseconds ago it was said.
    int64_t ageOf(std::string_view frames);
    // It has been taken in.
    void passed(size_t length) { m_dated -= length; }
    // All that had come was read. What comes next is new until a word tells otherwise.
    void caughtUp() { m_isBehind = false; }

private:
    void date(std::string_view frames);

    size_t m_dated = 0; // so many bytes were said at that moment
    int64_t m_said = 0;
    bool m_isBehind = false;
    int64_t m_lead = 0; // of the server's clock before ours
    bool m_knowsLead = false;
};

} // namespace varn
