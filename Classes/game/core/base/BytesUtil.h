// Reads one value from where a pointer stands, aligned or not. The caller knows that the bytes are there;
// what scripts hand in is checked in their binding.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>

namespace varn {

class BytesUtil {
public:
    static int8_t ReadChar(const char* p) { return read<int8_t>(p); }
    static int16_t ReadShort(const char* p) { return read<int16_t>(p); }
    static int32_t ReadInt(const char* p) { return read<int32_t>(p); }
    static float ReadFloat(const char* p) { return read<float>(p); }
    static double ReadDouble(const char* p) { return read<double>(p); }
    static int64_t ReadInt64(const char* p) { return read<int64_t>(p); }
    static int32_t ReadBigEndianInt(const char* p)
    {
        char bytes[4];
        std::reverse_copy(p, p + 4, bytes);
        return read<int32_t>(bytes);
    }
    // A 16-bit length and its bytes.
    static std::string ReadString(const char* p)
    {
        const int16_t count = ReadShort(p);
        return count > 0 ? std::string(p + 2, static_cast<size_t>(count)) : std::string();
    }
    // An empty one leaves `out` as it was.
    static void ReadString(const char* p, std::string& out)
    {
        if (ReadShort(p) > 0) out = ReadString(p);
    }
    static bool IsBigEndian() { return false; }

private:
    template <class T>
    static T read(const char* p)
    {
        T value;
        std::memcpy(&value, p, sizeof value);
        return value;
    }
};

} // namespace varn
