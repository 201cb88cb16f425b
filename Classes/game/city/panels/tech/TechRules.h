// What stands between the player and a technology's next level, and which line of research would work on it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace varn {

class ConfActor;
class ConfTech;
class ResearchWorker;

// The row itself at the highest level.
const ConfTech& nextLevelOf(const ConfTech& tech);
int32_t heldItems(int32_t itemSn);
bool needsActivation(const ConfActor& unit);
// The golden form of a unit, once that is activated; else the technology's own sn.
int32_t shownFormOf(const ConfTech& tech);
// As the player's own calls itself, else as its kind does.
std::string buildingNameOf(int32_t buildingType);

struct TechRequirement {
    enum State { Met, Locked, Researching, Highest } state = Met;
    std::string text = {};
    bool operator==(const TechRequirement&) const = default;
};
TechRequirement requirementOf(const ConfTech& tech);

enum class LineChoice { Free, AllBusy, RentTooShort };
// The first idle line among the wanted types decides. Without any lines the server does.
LineChoice chooseLine(const std::vector<ResearchWorker>& lines, const std::vector<int32_t>& wanted, int32_t seconds);
// Asks whether to rent the golden line. False when it has no price.
bool offerGoldenLine();

} // namespace varn
