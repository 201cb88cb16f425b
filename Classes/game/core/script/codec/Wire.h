// Reading and writing the fields of the protocol's wire format, one at a time.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace varn::codec {

enum WireType : uint32_t { Varint = 0, Fixed64 = 1, Bytes = 2, Fixed32 = 5 };

// One field cut out of a message.
struct FieldAtom {
    uint32_t wireId = 0;         // field number * 8 + wire type
    uint64_t number = 0;         // of varint and fixed fields
    uint32_t begin = 0, end = 0; // of the payload of the others, counted from the start of the whole message

    int32_t fieldNumber() const { return static_cast<int32_t>(wireId >> 3); }
    uint32_t wireType() const { return wireId & 7; }
};

// `start` is the place of `bytes` in the whole message. Gives the position behind the field, or null when the
// field is cut off or malformed.
const uint8_t* codec_read_field(const uint8_t* bytes, size_t size, FieldAtom& atom, uint32_t start);
// How many bytes the number takes; 0 when it does not end within `size`.
size_t readVarint(const uint8_t* bytes, size_t size, uint64_t& value);

void writeVarint(std::string& out, uint64_t value);
void writeKey(std::string& out, int32_t fieldNumber, WireType type);
void writeFixed(std::string& out, uint64_t value, int bytes);
void writeBytes(std::string& out, int32_t fieldNumber, std::string_view bytes);

inline uint64_t zigzag(int64_t value) { return (static_cast<uint64_t>(value) << 1) ^ static_cast<uint64_t>(value >> 63); }
inline int64_t unzigzag(uint64_t value) { return static_cast<int64_t>(value >> 1) ^ -static_cast<int64_t>(value & 1); }

} // namespace varn::codec
