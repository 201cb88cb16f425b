/*
 * Cuts single fields out of raw bytes and appends fields to a string, low bytes first. The readers
 * check the size before they take bytes and report cut-off input by 0 or null.
 */
#include "game/core/script/codec/Wire.h"

namespace varn::codec {

// Seven bits per byte, lowest first: 0xAC 0x02 gives 44 + (2 << 7) = 300 and returns 2.
size_t readVarint(const uint8_t* bytes, size_t size, uint64_t& value)
{
    constexpr size_t kLongest = 10;
    value = 0;
    for (size_t i = 0; i < size && i < kLongest; ++i) {
        value |= uint64_t{bytes[i] & 0x7fu} << 7 * i;
        if (bytes[i] < 0x80) return i + 1;
    }
    return 0;
}

static uint64_t readFixed(const uint8_t* bytes, int count)
{
    uint64_t value = 0;
    for (int i = 0; i < count; ++i) value |= uint64_t{bytes[i]} << 8 * i;
    return value;
}

const uint8_t* codec_read_field(const uint8_t* bytes, size_t size, FieldAtom& atom, uint32_t start)
{
    uint64_t key = 0;
    const size_t keySize = readVarint(bytes, size, key);
    // A larger key would not fit into wireId.
    if (keySize == 0 || key > UINT32_MAX) return nullptr;
    atom.wireId = static_cast<uint32_t>(key);
    const uint8_t* at = bytes + keySize;
    const size_t left = size - keySize;

    switch (atom.wireType()) {
    case Varint: {
        const size_t length = readVarint(at, left, atom.number);
        return length ? at + length : nullptr;
    }
    case Fixed64:
        if (left < 8) return nullptr;
        atom.number = readFixed(at, 8);
        return at + 8;
    case Fixed32:
        if (left < 4) return nullptr;
        atom.number = readFixed(at, 4);
        return at + 4;
    case Bytes: {
        uint64_t length = 0;
        const size_t lengthSize = readVarint(at, left, length);
        // Compared with what is left, not added to a position, so a huge length cannot overflow.
        if (lengthSize == 0 || length > left - lengthSize || length > UINT32_MAX) return nullptr;
        atom.begin = start + static_cast<uint32_t>(keySize + lengthSize);
        atom.end = atom.begin + static_cast<uint32_t>(length);
        return at + lengthSize + length;
    }
    default: return nullptr;
    }
}

// 300 becomes 0xAC 0x02; 0 still takes one byte.
void writeVarint(std::string& out, uint64_t value)
{
    for (; value >= 0x80; value >>= 7) out += static_cast<char>(value | 0x80);
    out += static_cast<char>(value);
}

// Field 1 with Bytes gives 1 << 3 | 2 = 10.
void writeKey(std::string& out, int32_t fieldNumber, WireType type) { writeVarint(out, static_cast<uint32_t>(fieldNumber) << 3 | type); }

void writeFixed(std::string& out, uint64_t value, int bytes)
{
    for (int i = 0; i < bytes; ++i) out += static_cast<char>(value >> 8 * i);
}

void writeBytes(std::string& out, int32_t fieldNumber, std::string_view bytes)
{
    writeKey(out, fieldNumber, Bytes);
    writeVarint(out, bytes.size());
    out += bytes;
}

} // namespace varn::codec
