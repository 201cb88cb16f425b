// For walks over thousands of objects that lie scattered: asks for memory some steps before it is read.
#pragma once

#include <cstddef>
#include <cstdint>

namespace engine {

// The address need not be valid.
inline void prefetch(const void* start, size_t bytes)
{
    constexpr size_t kCacheLine = 64;
    for (size_t offset = 0; offset < bytes; offset += kCacheLine)
        __builtin_prefetch(reinterpret_cast<const void*>(reinterpret_cast<uintptr_t>(start) + offset));
}

} // namespace engine
