// What menus of either panel do with a place that leads to another view: the camera closes in on it, and the request goes
// out when the camera is there. The map comes back to that place afterwards. Null is no place: nothing is sent.
#pragma once

#include <cstdint>

namespace varn {

class WorldCityUi;

// What the world's model keeps for the scouting view and for the scripts.
namespace SearchType {
enum : int32_t { Plain = 0, Invaded = 1, Lord = 2 };
} // namespace SearchType
namespace AttackType {
enum : int32_t { Plain = 1, Invaded = 2, Conquest = 3, Lord = 4 };
} // namespace AttackType

namespace PlaceDeeds {

// With SearchType::Lord it is the base of the place's owner that is looked at.
void scout(const WorldCityUi* place, int32_t searchType);
void attack(const WorldCityUi* place, bool conquer);
// Against the player's own lord, who lives there.
void revolt(const WorldCityUi* place);

} // namespace PlaceDeeds

} // namespace varn
