// Reads what old versions of the game saved scrambled. Nothing new is stored this way: it hides from a
// glance, not from anybody who looks.
#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace varn {

class XOR {
public:
    using Key = std::array<int32_t, 5>;

    // Up to the first zero byte. The same operation scrambles and restores.
    static void Makecode(std::string& text, const Key& key)
    {
        for (size_t i = 0; i < text.size() && text[i] != '\0'; ++i) text[i] = MakecodeChar(text[i], key[i % key.size()]);
    }
    static void Cutecode(std::string& text, const Key& key) { Makecode(text, key); }
    static char MakecodeChar(char c, int32_t key) { return static_cast<char>(c ^ key); }
    static char CutcodeChar(char c, int32_t key) { return MakecodeChar(c, key); }
};

} // namespace varn
