// Where things may stand in a city.
#pragma once

#include "server/City.h"

#include <optional>

namespace varn::msg {
class DBuildingMove;
} // namespace varn::msg

namespace server {

// Whether a thing of that type and row can stand there, with that building out of the way.
bool isFree(World& world, const saved::Player& player, int type, int conf, Cell cell, int64_t except = 0);
// Of the building with that number among those of its type, when it is not the player's to choose.
std::optional<Cell> fixedPlaceOf(World& world, int type, int number);
// Likewise of a statue, by its kind.
std::optional<Cell> plinthOf(World& world, int kind, int number);

// Only a player's own city has buildings whose place is given.
enum class FixedPlaces { Keep, Ignore };
// All or none. Buildings may take one another's places, so they are judged as they would stand afterwards.
bool rearrange(World& world, saved::Player& player, const google::protobuf::RepeatedPtrField<msg::DBuildingMove>& moves, FixedPlaces fixed);

} // namespace server
