#pragma once

#include <malloc.h>

// Large blocks go back to the system when they are freed. Left to itself, the allocator keeps all that are smaller than the
// largest one so far, and a map's picture has 20 megabytes.
inline void giveFreedMemoryBack() { mallopt(M_MMAP_THRESHOLD, 256 << 10); }
