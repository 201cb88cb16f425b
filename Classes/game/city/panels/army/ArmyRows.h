// What the panels of troops reckon: the room in a building, what the dock lets a landing ship carry, and a unit's picture.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace varn {

class BaseTroopData;
class ConfActor;
class ConfBuilding;

// A building of the shown city that holds troops, or a rally flag of the sea. Good for the moment only: keep the id.
struct TroopHome {
    const BaseTroopData& troops;
    const ConfBuilding& row;
    bool isOnMap;

    static std::optional<TroopHome> of(int64_t id);
    // Null while it is empty.
    const ConfActor* held() const;
    // More of the kind that it holds, or as many of another as take their place.
    int32_t roomFor(const ConfActor& unit) const;
};

// What a unit's second price adds to the text of the first, which has an icon; empty without one.
std::string secondPriceOf(const ConfActor& unit, int32_t count);

// The highest level of a kind that landing ships carry with the player's dock; nothing when the dock doesn't name the kind.
std::optional<int32_t> landingLevelCap(int32_t category);
// The first level of the dock with which they carry it; 0 without one.
int32_t getLandArmyUnlockLevel(int32_t category);
bool getLandArmyIsUnlock(int32_t category);

// The number in the names of a unit's pictures. Riflemen look as their barracks' level has them; others have `ownIcon`.
int32_t portraitIcon(const ConfActor& unit, int32_t ownIcon);

} // namespace varn
