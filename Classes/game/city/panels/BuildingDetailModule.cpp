#include "game/city/panels/BuildingDetailModule.h"

namespace varn {

void BuildingDetailModule::setData(int32_t, int64_t) {}

} // namespace varn
