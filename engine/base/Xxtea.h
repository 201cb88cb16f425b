// The Corrected Block TEA cipher on byte strings, for what scripts and script archives carry. It hides, it
// does not protect: whoever has the program has the key.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

// The first 16 bytes of the key count; a shorter one is filled up with zeros. The length travels along in a
// last word, so the result is longer than the data.
std::string encryptXxtea(std::string_view data, std::string_view key);
// Nothing when the data were not made with this key.
std::optional<std::string> decryptXxtea(std::string_view data, std::string_view key);

} // namespace engine
