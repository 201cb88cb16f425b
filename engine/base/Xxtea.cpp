/*
 * Encrypts and decrypts byte strings as rows of 32-bit words. Encryption appends the byte length
 * as a last word and mixes each word with its two neighbours, round after round; decryption undoes
 * the rounds in reverse and uses the length to cut off the padding.
 */
#include "engine/base/Xxtea.h"

#include <array>
#include <cstdint>
#include <vector>

namespace engine {

namespace {

constexpr uint32_t kDelta = 0x9e3779b9;

using Words = std::vector<uint32_t>;
using Key = std::array<uint32_t, 4>;

// Words are little-endian, the last one filled up with zeros.
template <class List>
void toWords(std::string_view bytes, List& words)
{
    // The words must start as zeros, since bytes are or-ed in. Bytes beyond the list are dropped,
    // which cuts a long key to 16. The cast to uint8_t keeps a negative char from setting higher
    // bits.
    for (size_t i = 0; i < bytes.size() && i / 4 < words.size(); ++i)
        words[i / 4] |= static_cast<uint32_t>(static_cast<uint8_t>(bytes[i])) << (i % 4 * 8);
}

std::string toBytes(const Words& words)
{
    std::string bytes(words.size() * 4, '\0');
    for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<char>(words[i / 4] >> (i % 4 * 8));
    return bytes;
}

Key toKey(std::string_view bytes)
{
    Key key{};
    toWords(bytes, key);
    return key;
}

uint32_t mix(uint32_t before, uint32_t after, uint32_t sum, uint32_t key)
{
    return (((before >> 5) ^ (after << 2)) + ((after >> 3) ^ (before << 4))) ^ ((sum ^ after) + (key ^ before));
}

} // namespace

std::string encryptXxtea(std::string_view data, std::string_view keyBytes)
{
    // Rounded up to whole words, plus one for the length: 5 bytes take 2 + 1 words, so 12 bytes
    // come out.
    Words v((data.size() + 3) / 4 + 1);
    toWords(data, v);
    v.back() = static_cast<uint32_t>(data.size());
    const Key key = toKey(keyBytes);
    const size_t n = v.size();
    if (n > 1) {
        uint32_t sum = 0;
        for (size_t rounds = 6 + 52 / n; rounds > 0; --rounds) {
            sum += kDelta;
            // The row is a ring: the first word's left neighbour is the last. The key word changes
            // with place and round: for p = 5 in the first round, 1 ^ 2 picks key[3].
            for (size_t p = 0; p < n; ++p) v[p] += mix(v[(p + n - 1) % n], v[(p + 1) % n], sum, key[(p & 3) ^ (sum >> 2 & 3)]);
        }
    }
    return toBytes(v);
}

std::optional<std::string> decryptXxtea(std::string_view data, std::string_view keyBytes)
{
    Words v((data.size() + 3) / 4);
    if (v.size() < 2) return std::nullopt;
    toWords(data, v);
    const Key key = toKey(keyBytes);
    const size_t n = v.size();
    // Starts at the sum where encryption ended, 23 * kDelta for 3 words, and goes from the last
    // word to the first, so that each meets the neighbours it was mixed with.
    for (uint32_t sum = static_cast<uint32_t>(6 + 52 / n) * kDelta; sum != 0; sum -= kDelta)
        for (size_t p = n; p-- > 0;) v[p] -= mix(v[(p + n - 1) % n], v[(p + 1) % n], sum, key[(p & 3) ^ (sum >> 2 & 3)]);

    const size_t room = n * 4 - 4;
    const size_t length = v.back();
    // Padding is at most 3 bytes: with room 8, only lengths 5 to 8 can be right.
    if (length > room || length + 3 < room) return std::nullopt;
    std::string bytes = toBytes(v);
    bytes.resize(length);
    return bytes;
}

} // namespace engine
