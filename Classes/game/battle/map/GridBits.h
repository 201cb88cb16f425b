// The bits that are kept for a cell of the battle grid. Every per-cell array has the index y + x * rows.
#pragma once

#include <cstdint>

namespace varn {

// The areas of a map that a cell lies in: where a troop may be dropped and where it may go.
namespace AreaBit {
enum : uint8_t { Air = 1, Ground = 2, Ship = 4, Sea = 8, Beach = 16, Any = 31 };
constexpr uint8_t kEach[] = {Air, Ground, Ship, Sea, Beach};
} // namespace AreaBit

// What stands on a cell.
namespace CellBit {
enum : uint8_t { Free = 0, Blocked = 1, Building = 2, Wall = 4, Mine = 8 };
} // namespace CellBit

} // namespace varn
