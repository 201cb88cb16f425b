/*
 * Holds the part of a byte buffer that allocates, copies and checks bounds, with one read and one
 * write position over a single block. The write position is also the length of the content, so
 * moving it back cuts the content off. Plain numbers and texts are written through
 * writeDataAtIndex(), which makes room with growTo() and reserve(); sequential reads go through
 * take(), which alone decides whether enough is left. The binding at the end hands the same
 * methods to scripts, with texts in place of pointers.
 */
#include "game/core/base/ByteArray.h"

#include "engine/script/Binder.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <limits>
#include <stdexcept>

namespace varn {

// The big-endian forms rest on this too: they reverse the bytes without asking for the processor's
// order.
static_assert(std::endian::native == std::endian::little, "plain numbers are stored as they lie in memory");

ByteArray::~ByteArray()
{
    if (m_owns) delete[] m_data;
}

void ByteArray::clear()
{
    // Has to come before reset(), which sets m_length to 0 and would leave nothing to fill.
    if (m_data) std::memset(m_data, 0, m_length);
    reset();
}

void ByteArray::moveReadTo(uint32_t index)
{
    // An index past the end lands on the end. Shortening the content later can still leave m_read
    // beyond it, which take() checks for.
    m_read = std::min(index, m_length);
    m_failed = false;
}

void ByteArray::reserve(uint32_t capacity)
{
    if (capacity <= m_capacity) return;
    // The parentheses fill the new block with zeros, so what is reserved but not yet written reads
    // as 0.
    char* bigger = new char[capacity]();
    // Only the content moves over: bytes placed through getWritePtr() are lost here unless
    // moveWriteTo() has counted them. Pointers taken from the buffer earlier no longer lead to its
    // data.
    if (m_length > 0) std::memcpy(bigger, m_data, m_length);
    // A borrowed block stays with its owner; the copy belongs to the buffer, hence m_owns below.
    if (m_owns) delete[] m_data;
    m_data = bigger;
    m_capacity = capacity;
    m_owns = true;
}

void ByteArray::growTo(uint64_t needed)
{
    constexpr uint64_t kStep = 256;
    if (needed <= m_capacity) return;
    // Adds whole steps to the present capacity rather than rounding the total: with 10 bytes there
    // and 300 needed, 290 are lacking, which makes two steps and a capacity of 522.
    const uint64_t capacity = m_capacity + (needed - m_capacity + kStep - 1) / kStep * kStep;
    if (capacity > std::numeric_limits<uint32_t>::max()) throw std::length_error("byte buffer above 4 GB");
    reserve(static_cast<uint32_t>(capacity));
}

void ByteArray::writeData(const void* source, uint32_t count) { writeDataAtIndex(source, count, m_length); }

// Reverses the whole run, so a call must carry exactly one number: the int 1 lies in memory as 01
// 00 00 00 and goes out as 00 00 00 01.
void ByteArray::writeBigEndianData(const void* source, uint32_t count)
{
    growTo(uint64_t{m_length} + count);
    const auto* bytes = static_cast<const char*>(source);
    std::reverse_copy(bytes, bytes + count, getWritePtr());
    m_length += count;
}

void ByteArray::writeString(std::string_view text)
{
    // Without a zero byte find() gives npos and the limit wins. The limit keeps the length
    // positive in 16 signed bits, because readString() takes a negative one for an empty text.
    const std::string_view bytes = text.substr(0, std::min<size_t>(text.find('\0'), std::numeric_limits<int16_t>::max()));
    writeShort(static_cast<int16_t>(bytes.size()));
    writeData(bytes.data(), static_cast<uint32_t>(bytes.size()));
}

// The source must lie outside this buffer, since growing may free the old block before the copy.
void ByteArray::writeDataAtIndex(const void* source, uint32_t count, uint32_t index)
{
    if (count == 0) return;
    const uint64_t end = uint64_t{index} + count;
    growTo(end);
    std::memcpy(m_data + index, source, count);
    // With a length of 10, four bytes at index 8 make it 12, while four at index 2 leave it at 10.
    m_length = std::max(m_length, static_cast<uint32_t>(end));
}

const char* ByteArray::take(uint32_t count)
{
    // The first test guards the subtraction, which is unsigned and would wrap if the content had
    // been cut to before the read position. Adding count to m_read instead could overflow.
    if (m_read > m_length || m_length - m_read < count) {
        // Going to the end makes the reads that follow fail as well: after a failed readInt() with
        // three bytes left, readByte() does not pick up one of the three.
        m_read = m_length;
        m_failed = true;
        return nullptr;
    }
    const char* bytes = m_data + m_read;
    m_read += count;
    return bytes;
}

void ByteArray::readData(void* target, uint32_t count)
{
    if (count == 0) return;
    if (const char* bytes = take(count)) std::memcpy(target, bytes, count);
    else std::memset(target, 0, count);
}

void ByteArray::readBigEndianData(void* target, uint32_t count)
{
    // A failed read leaves zeros, and those reversed are still 0.
    readData(target, count);
    std::reverse(static_cast<char*>(target), static_cast<char*>(target) + count);
}

std::string ByteArray::readString()
{
    // A missing length reads as 0 and so ends as an empty text, like a negative one.
    const int16_t count = readShort();
    if (count <= 0) return {};
    const char* bytes = take(static_cast<uint32_t>(count));
    return bytes ? std::string(bytes, static_cast<size_t>(count)) : std::string();
}

// Leaves the read position and failed() alone. What lies past the content comes out as zeros: 8
// bytes from index 6 of a content of 10 are four real ones and four zeros.
void ByteArray::readDataAtIndex(void* target, uint32_t count, uint32_t index)
{
    const uint32_t there = index < m_length ? std::min(count, m_length - index) : 0;
    if (there > 0) std::memcpy(target, m_data + index, there);
    if (there < count) std::memset(static_cast<char*>(target) + there, 0, count - there);
}

namespace {

// The scripts see the bytes as a text that ends at the first zero.
std::string textFrom(const ByteArray& bytes, uint32_t index)
{
    // The index must not exceed the capacity, or the difference wraps. The search for a zero is
    // bounded because the block need not contain one.
    const size_t room = bytes.fullSize() - index;
    return room == 0 ? std::string() : std::string(bytes.getData() + index, strnlen(bytes.getData() + index, room));
}

// What is too wide wraps as it does in memory: 255 and -1 are the same byte.
template <class Number, void (ByteArray::*Write)(Number)>
void writeBits(ByteArray& self, int64_t value)
{
    (self.*Write)(static_cast<Number>(value));
}

int refuseMemory(lua_State* L) { return luaL_error(L, "invalid arguments: scripts have no memory to point to"); }

} // namespace

// The integer writers that go through writeBits() take 64 bits and keep the low ones, so
// writeByte(300) stores 44.
static const auto binding =
    engine::ScriptClass<ByteArray>("varnutils", "varn.ByteArray")
        .fn<&ByteArray::clear>("clear")
        .fn<&ByteArray::reset>("reset")
        .fn<&ByteArray::resetRead>("resetRead")
        .fn<&ByteArray::resetWrite>("resetWrite")
        .fn<&ByteArray::moveReadTo>("moveReadTo")
        .fn<&ByteArray::moveWriteTo>("moveWriteTo")
        .fn<&ByteArray::reserve>("reserve")
        .fn<&ByteArray::size>("size")
        .fn<&ByteArray::fullSize>("fullSize")
        .fn<&ByteArray::getReadIndex>("getReadIndex")
        .fn<&ByteArray::getWriteIndex>("getWriteIndex")
        .fn<[](ByteArray& self) { return textFrom(self, 0); }>("getData")
        .fn<[](ByteArray& self) { return textFrom(self, 0); }>("getMutableData")
        .fn<[](ByteArray& self) { return textFrom(self, self.size()); }>("getWritePtr")
        .fn<&ByteArray::available>("available")
        .fn<&ByteArray::isEqual>("isEqual")
        .raw("readData", refuseMemory)
        .raw("readDataAtIndex", refuseMemory)
        .raw("readBigEndianData", refuseMemory)
        .raw("writeData", refuseMemory)
        .raw("writeDataAtIndex", refuseMemory)
        .raw("writeBigEndianData", refuseMemory)
        .fn<&ByteArray::writeChar>("writeChar")
        .fn<&writeBits<uint8_t, &ByteArray::writeByte>>("writeByte")
        .fn<&ByteArray::writeBool>("writeBool")
        .fn<&writeBits<int16_t, &ByteArray::writeShort>>("writeShort")
        .fn<&writeBits<int32_t, &ByteArray::writeInt>>("writeInt")
        .fn<&ByteArray::writeFloat>("writeFloat")
        .fn<&ByteArray::writeDouble>("writeDouble")
        .fn<&ByteArray::writeInt64>("writeInt64")
        .fn<&ByteArray::writeLong>("writeLong")
        .fn<&writeBits<int32_t, &ByteArray::writeBigEndianInt>>("writeBigEndianInt")
        .fn<&ByteArray::writeBigEndianFloat>("writeBigEndianFloat")
        .fn<&ByteArray::writeString>("writeString")
        .fn<&ByteArray::readChar>("readChar")
        .fn<&ByteArray::readByte>("readByte")
        .fn<&ByteArray::readBool>("readBool")
        .fn<&ByteArray::readShort>("readShort")
        .fn<&ByteArray::readInt>("readInt")
        .fn<&ByteArray::readFloat>("readFloat")
        .fn<&ByteArray::readDouble>("readDouble")
        // No ids: scripts count with these.
        .fn<[](ByteArray& self) { return static_cast<double>(self.readInt64()); }>("readInt64")
        .fn<[](ByteArray& self) { return static_cast<double>(self.readLong()); }>("readLong")
        .fn<&ByteArray::readBigEndianInt>("readBigEndianInt")
        .fn<&ByteArray::readBigEndianFloat>("readBigEndianFloat")
        .fn<[](ByteArray& self) { return std::string(self.readString().c_str()); }>("readString");

} // namespace varn
