// What a property of a unit or a building is made of, in words: a line for its base value and one for each source.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace varn {

struct PropertyQuestion {
    enum Kind : int32_t { OfUnit = 1, OfBuilding = 2 };

    int32_t attribute = 0;
    int32_t sn = 0; // row of ConfActor or of ConfBuilding
    int32_t kind = OfUnit;
    int32_t starPercent = 0, starValue = -1; // of a building; below 0 it has no stars
    bool plain = false;                      // a unit without its skin and the military technologies
};

// Empty without the rows that it needs.
std::vector<std::string> breakDown(const PropertyQuestion& question);

} // namespace varn
