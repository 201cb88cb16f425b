// What the sounds ask of the tables; the audio model defines it. Empty for what has no sound.
#pragma once

#include <string>

namespace varn {

// A row of the table of sound files.
std::string soundOfFile(int sn);
// Of selecting it, and of collecting it.
std::string soundOfBuilding(int buildingType);
std::string soundOfCurrency(int currencyType);

} // namespace varn
