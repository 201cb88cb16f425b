// The growable byte buffer of frames, battle records and animation banks. Plain numbers are little-endian;
// the frame header and the battle record use the big-endian forms. A text is a 16-bit length and its bytes.
//
// Reading past the content gives 0 or an empty text, moves to the end and sets failed(), until the read
// position is set again.
//
// The capacity is what was asked for, to the byte, and grows in steps of 256: a request reserves its frame,
// fills it through getWritePtr() and sends fullSize() bytes.
#pragma once

#include "engine/base/Object.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace varn {

class ByteArray : public engine::ScriptObject {
public:
    ByteArray() = default;
    explicit ByteArray(uint32_t capacity) { reserve(capacity); }
    // Wraps a block; without `owns` it is left alone, and copied when the buffer has to grow.
    ByteArray(char* data, uint32_t size, bool owns) : m_data(data), m_capacity(size), m_length(size), m_owns(owns) {}
    ~ByteArray() override;
    ByteArray(const ByteArray&) = delete;
    ByteArray& operator=(const ByteArray&) = delete;

    // Fills the content with zeros first; reset() leaves the bytes.
    void clear();
    void reset()
    {
        resetRead();
        resetWrite();
    }
    void resetRead() { moveReadTo(0); }
    void resetWrite() { m_length = 0; }
    void moveReadTo(uint32_t index);
    void moveWriteTo(uint32_t index) { m_length = index < m_capacity ? index : m_capacity; }
    void reserve(uint32_t capacity);

    uint32_t size() const { return m_length; }
    uint32_t fullSize() const { return m_capacity; }
    uint32_t getReadIndex() const { return m_read; }
    uint32_t getWriteIndex() const { return m_length; }
    const char* getData() const { return m_data; }
    char* getMutableData() { return m_data; }
    char* getWritePtr() { return m_data + m_length; }
    std::string_view content() const { return {m_data, m_length}; }
    bool available() const { return m_read < m_length; }
    bool failed() const { return m_failed; }
    bool isEqual(const ByteArray* other) const { return other && content() == other->content(); }

    void writeData(const void* source, uint32_t count);
    void writeBigEndianData(const void* source, uint32_t count);
    void writeChar(char value) { write(value); }
    void writeByte(uint8_t value) { write(value); }
    void writeBool(bool value) { write(static_cast<uint8_t>(value)); }
    void writeShort(int16_t value) { write(value); }
    void writeInt(int32_t value) { write(value); }
    void writeFloat(float value) { write(value); }
    void writeDouble(double value) { write(value); }
    void writeInt64(int64_t value) { write(value); }
    void writeLong(int64_t value) { write(value); }
    void writeBigEndianInt(int32_t value) { writeBigEndianData(&value, sizeof value); }
    void writeBigEndianFloat(float value) { writeBigEndianData(&value, sizeof value); }
    // Up to the first zero byte, and at most 32,767 bytes.
    void writeString(std::string_view text);
    // Does not move the write position unless it writes beyond it.
    void writeDataAtIndex(const void* source, uint32_t count, uint32_t index);

    void readData(void* target, uint32_t count);
    void readBigEndianData(void* target, uint32_t count);
    int8_t readChar() { return read<int8_t>(); }
    uint8_t readByte() { return read<uint8_t>(); }
    bool readBool() { return read<uint8_t>() != 0; }
    int16_t readShort() { return read<int16_t>(); }
    int32_t readInt() { return read<int32_t>(); }
    float readFloat() { return read<float>(); }
    double readDouble() { return read<double>(); }
    int64_t readInt64() { return read<int64_t>(); }
    int64_t readLong() { return read<int64_t>(); }
    int32_t readBigEndianInt() { return readBigEndian<int32_t>(); }
    float readBigEndianFloat() { return readBigEndian<float>(); }
    std::string readString();
    void readDataAtIndex(void* target, uint32_t count, uint32_t index);

private:
    template <class T>
    void write(T value)
    {
        writeData(&value, sizeof value);
    }
    template <class T>
    T read()
    {
        T value;
        readData(&value, sizeof value);
        return value;
    }
    template <class T>
    T readBigEndian()
    {
        T value;
        readBigEndianData(&value, sizeof value);
        return value;
    }
    // Null and failed() when fewer than `count` bytes are left.
    const char* take(uint32_t count);
    void growTo(uint64_t needed);

    char* m_data = nullptr;
    uint32_t m_capacity = 0;
    uint32_t m_read = 0;
    uint32_t m_length = 0;
    bool m_owns = true;
    bool m_failed = false;
};

} // namespace varn
