#include "game/city/panels/BuildingUnlockSkillModule.h"

namespace varn {

void BuildingUnlockSkillModule::setData(const BuildingData&) {}

} // namespace varn
