// Damaged copies of good files, the same ones in every run.
#pragma once

#include <algorithm>
#include <random>
#include <string>

namespace test {

class Damage {
public:
    // A few bytes changed, often near the start where formats say their sizes; now and then a digit made huge or the end cut off.
    std::string operator()(std::string bytes)
    {
        for (size_t left = 1 + below(4); left > 0; --left) {
            const size_t at = below(below(3) ? bytes.size() : std::min<size_t>(bytes.size(), 64));
            if (bytes[at] >= '0' && bytes[at] <= '9' && below(2)) bytes.replace(at, 1, below(2) ? "-1e300" : "1e38");
            else bytes[at] = static_cast<char>(m_chance());
        }
        return below(4) ? bytes : bytes.substr(0, below(bytes.size()));
    }

private:
    size_t below(size_t limit) { return m_chance() % limit; }
    std::mt19937 m_chance{7};
};

} // namespace test
