#include "game/city/panels/BuildingUnlockModule.h"

namespace varn {

void BuildingUnlockModule::setData(const BuildingData&) {}

} // namespace varn
