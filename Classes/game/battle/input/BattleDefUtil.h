// Ids, kinds and draws that several parts of the battle need.
#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>
#include <string>
#include <vector>

namespace varn {

class BattleDefUtil {
public:
    // Counts on through all battles of the process.
    static std::string getStringID();
    // For who wants the same battle twice; the game never does.
    static void resetStringID();
    // The unit type of an entry among the input's buildings.
    static int32_t getFightTypeByBuildingSubType(int32_t subtype);
    static std::string randomFromArray(const std::vector<std::string>& texts);
    // A cell at the map's edge for a wave from that direction, 1 to 8.
    static engine::Vec2 getDirectionRanpos(int32_t direction);
};

} // namespace varn
