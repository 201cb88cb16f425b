// The numbers in the records of the world map's places.
#pragma once

#include <cstdint>

namespace varn {

// The id of the player's own base among the places.
constexpr int32_t kOwnBaseId = 0;

// "type" of a record and of its row.
namespace FortressType {
enum : int32_t {
    Site = 0,          // cleared, and producing for the player
    ResourcePoint = 1, // guarded
    City = 2,
    ResourceLand = 3, // a fortress that a player can hold
    LimitedPoint = 4, // may be raided a few times
};
} // namespace FortressType

// "relation": what a city is to the player.
namespace FortressRelation {
enum : int32_t {
    Elite = -1,
    Stranger = 0,
    Rematch = 1, // gets another player when its time is over
    Held = 2,    // the player is its lord
    Lord = 3,    // the city of the player's lord
};
} // namespace FortressRelation

// "invadeStatus"
namespace InvadeStatus {
enum : int32_t { None = 0, Outgoing = 1, Incoming = 2 };
} // namespace InvadeStatus

} // namespace varn
