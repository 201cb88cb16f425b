// Numbers in frames: 32 bits, the high byte first.
#pragma once

#include <cstdint>
#include <string>

namespace varn {

inline int32_t readBig(const char* p)
{
    const auto* b = reinterpret_cast<const unsigned char*>(p);
    return static_cast<int32_t>(uint32_t{b[0]} << 24 | uint32_t{b[1]} << 16 | uint32_t{b[2]} << 8 | b[3]);
}

inline void appendBig(std::string& out, int32_t value)
{
    for (const int shift : {24, 16, 8, 0}) out += static_cast<char>(static_cast<uint32_t>(value) >> shift);
}

} // namespace varn
