// What the tables say of a building beyond its own row: its name among its like, and what its levels unlock.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace varn {

class BuildingData;
class ConfActor;
class ConfBuilding;
class ConfSkill;

// Null without one.
const ConfBuilding* firstLevelOf(int32_t buildingType);
// The row itself at the highest level; null when the one that it names is missing.
const ConfBuilding* nextLevelOf(const ConfBuilding& row);
// Of a yard or a landing ship, by its serial number; empty for others.
std::string numberedNameOf(const BuildingData& building);

// What a lock says while the city has no such building of that level (no words for a type without a row); else nothing.
std::optional<std::string> missingBuilding(int32_t buildingType, int32_t level);

// So many more of a type may be built.
struct LimitGain {
    int32_t buildingType = 0;
    int32_t count = 0;
    bool operator==(const LimitGain&) const = default;
};
// From one level of the headquarters to another, by type.
std::vector<LimitGain> limitGains(int32_t level, int32_t nextLevel);
// By a building that has reached that row.
std::vector<const ConfActor*> actorsUnlockedBy(const ConfBuilding& row);
std::vector<const ConfSkill*> skillsUnlockedBy(const ConfBuilding& row);

} // namespace varn
