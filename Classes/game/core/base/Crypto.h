// Base64 and XXTEA on byte strings, mostly for the scripts.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace varn {

// With "=" at the end.
std::string b64_encode(std::string_view data);

class Crypto {
public:
    static std::string encryptXXTEA(std::string_view data, std::string_view key);
    // Nothing when the data were not made with this key.
    static std::optional<std::string> decryptXXTEA(std::string_view data, std::string_view key);

    static std::string encodeBase64(std::string_view data) { return b64_encode(data); }
    // Ends at the first character outside the alphabet.
    static std::string decodeBase64(std::string_view text);
    // Room for the result and a zero byte.
    static int32_t encodeBase64Len(std::string_view data, int32_t size);
    static int32_t decodeBase64Len(std::string_view text);
};

} // namespace varn
