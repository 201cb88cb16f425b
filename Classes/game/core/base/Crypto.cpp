/*
 * Turns bytes into Base64 and back, and passes XXTEA on to the engine. The C++ functions work on
 * views and return new strings. The script versions take a length beside each text, cut the text
 * with head() and, where they return bytes, turn an empty result into no value.
 */
#include "game/core/base/Crypto.h"

#include "engine/base/Xxtea.h"
#include "engine/script/Binder.h"

#include <algorithm>

namespace varn {

namespace {

constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// The padding sign is outside the alphabet, so it ends the text like any foreign character, a line
// break included.
std::string_view leading(std::string_view text) { return text.substr(0, text.find_first_not_of(kAlphabet)); }

} // namespace

std::string b64_encode(std::string_view data)
{
    std::string text;
    // Each started group of three bytes takes four characters: 4 bytes need 8.
    text.reserve((data.size() + 2) / 3 * 4);
    for (size_t i = 0; i < data.size(); i += 3) {
        const size_t count = std::min<size_t>(3, data.size() - i);
        uint32_t bits = 0;
        // Missing bytes count as zeros to fill the 24 bits. The unsigned cast keeps a byte above
        // 127 from spreading its sign over the others.
        for (size_t k = 0; k < 3; ++k) bits = bits << 8 | (k < count ? static_cast<uint8_t>(data[i + k]) : 0);
        // A group of n bytes fills n + 1 characters and the rest is padding: the single byte "M"
        // becomes "TQ==".
        for (size_t k = 0; k < 4; ++k) text += k <= count ? kAlphabet[bits >> (18 - 6 * k) & 63] : '=';
    }
    return text;
}

std::string Crypto::decodeBase64(std::string_view text)
{
    std::string data;
    uint32_t bits = 0;
    int count = 0;
    for (const char c : leading(text)) {
        bits = bits << 6 | static_cast<uint32_t>(kAlphabet.find(c));
        count += 6;
        if (count < 8) continue;
        count -= 8;
        // Takes the oldest eight pending bits; the cast drops the used ones above them. Bits left
        // over at the end are discarded: "TQ" holds 12, which give one byte and four spare bits.
        data += static_cast<char>(bits >> count);
    }
    return data;
}

// Depends on the size alone: 4 bytes give 8 characters and the zero, 9 in all. The 64-bit sum
// cannot overflow near the largest size.
int32_t Crypto::encodeBase64Len(std::string_view, int32_t size) { return static_cast<int32_t>((int64_t{size} + 2) / 3 * 4 + 1); }
// An upper bound, not the exact count: 6 characters decode to 4 bytes but give 7 here.
int32_t Crypto::decodeBase64Len(std::string_view text) { return static_cast<int32_t>((leading(text).size() + 3) / 4 * 3 + 1); }

std::string Crypto::encryptXXTEA(std::string_view data, std::string_view key) { return engine::encryptXxtea(data, key); }
std::optional<std::string> Crypto::decryptXXTEA(std::string_view data, std::string_view key) { return engine::decryptXxtea(data, key); }

namespace {

// Scripts give the length beside the text: never more than there is.
std::string_view head(const std::string& text, int32_t size)
{
    // A negative size has to become 0 first, as it would turn into a huge count and take the whole
    // text.
    return std::string_view(text).substr(0, static_cast<size_t>(std::max(size, 0)));
}

std::optional<std::string> unlessEmpty(std::optional<std::string> text)
{
    // After this a script cannot tell a failed decryption from one that gave an empty text.
    if (text && text->empty()) text.reset();
    return text;
}

} // namespace

static const auto binding =
    engine::ScriptClass<Crypto>("varnutils", "varn.Crypto")
        .fn<[](const std::string& data, int32_t size, const std::string& key, int32_t keySize) {
            return unlessEmpty(Crypto::encryptXXTEA(head(data, size), head(key, keySize)));
        }>("encryptXXTEALua")
        .fn<[](const std::string& data, int32_t size, const std::string& key, int32_t keySize) {
            return unlessEmpty(Crypto::decryptXXTEA(head(data, size), head(key, keySize)));
        }>("decryptXXTEALua")
        .fn<&Crypto::encodeBase64Len>("encodeBase64Len")
        .fn<&Crypto::decodeBase64Len>("decodeBase64Len")
        .fn<[](const std::string& data, int32_t size) { return unlessEmpty(b64_encode(head(data, size))); }>("encodeBase64Lua")
        .fn<[](const std::string& text) { return unlessEmpty(Crypto::decodeBase64(text)); }>("decodeBase64Lua")
        // These answer only the count: with the terminating zero, and without it.
        .fn<[](const std::string& data, int32_t size, std::optional<std::string>, std::optional<int32_t>) {
            return b64_encode(head(data, size)).size() + 1;
        }>("encodeBase64")
        .fn<[](const std::string& text, std::optional<std::string>, std::optional<int32_t>) { return Crypto::decodeBase64(text).size(); }>(
            "decodeBase64");

} // namespace varn
