// A battle record (".br") is one gzip stream. Inside, all numbers are big-endian and 32 bits wide:
//
//   header    its length, version, time of the last message, offset of the first kept entry
//   messages  length, time, message id, message            or a marker:  length, time, kMarker, insert index
//   kept      length, insert index, time, message id, message
//
// A length counts the whole entry. A skill that the player goes on steering is kept back until the battle is over, so
// that its message holds all he did with it; a marker stands where it was cast.
#pragma once

#include <cstddef>
#include <cstdint>

namespace varn::RecordFormat {

constexpr int32_t kVersion = 101;
constexpr int32_t kMarker = 19840904;

constexpr uint32_t kHeaderSize = 16;
constexpr uint32_t kMessageHeadSize = 12;
constexpr uint32_t kMarkerSize = 16;
constexpr uint32_t kKeptHeadSize = 16;

// Unpacked; several times the longest battle.
constexpr uint32_t kLargestRecord = 32 << 20;
constexpr uint32_t kLargestEntry = 1 << 20;
// By their usual size. A tiny file can unpack to millions of empty ones.
constexpr size_t kMostEntries = kLargestRecord / 48;

} // namespace varn::RecordFormat
