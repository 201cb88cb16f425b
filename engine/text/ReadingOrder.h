// How a text is shown that holds letters written from right to left: in which order each of its lines stands, and with
// the letters joined where their script does so.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

class ReadingOrder {
public:
    // Null when the whole text runs from left to right. Joining changes letters, never their number.
    static std::unique_ptr<ReadingOrder> of(std::u32string& text);

    // Once for each line, when it is known where the lines break.
    void arrange(size_t begin, size_t end);
    // The character that stands there, when the line's places are counted from the left.
    size_t characterAt(size_t place) const { return m_characters[place]; }
    bool runsLeft(size_t character) const { return m_levels[character] % 2 != 0; }

private:
    std::vector<uint32_t> m_types;
    std::vector<int8_t> m_levels; // how often the direction has changed up to here
    std::vector<int> m_characters;
    uint32_t m_direction = 0;
};

} // namespace engine
