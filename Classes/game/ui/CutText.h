// For words that other players have typed: names, lines and titles of any length, in a text of a fixed size.
#pragma once

#include <functional>
#include <string>

namespace varn {

class PanelPart;

// Of UTF-8: a text is not cut before such a byte.
constexpr bool continuesCharacter(char byte) { return (byte & 0xc0) == 0x80; }
// Line breaks and other control characters become spaces.
std::string oneLine(std::string text);
// The longest beginning of whole characters that fits, as long as a longer one never fits better than a shorter one. In
// bytes. Nothing of more than some thousand bytes fits, so that a flood is not measured.
size_t fittingPart(const std::string& text, const std::function<bool(const std::string&)>& fits);
// As one paragraph, in as many lines as the text's size in the layout holds; what is too much gives way to "...".
void showCut(const PanelPart& part, const std::string& path, std::string words);

} // namespace varn
