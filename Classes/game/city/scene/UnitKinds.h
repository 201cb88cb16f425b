// Which class of unit stands for which type of building. The core makes walls and obstacles itself; all others it asks
// the scripts for, which may hang things of their own on them.
#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>

namespace varn {

class BaseCity;
class BuildingData;
class BuildingUnit;

namespace UnitKinds {

// Null when the scripts make none.
BuildingUnit* unitFor(BaseCity& city, BuildingData& record);
// For what is being bought. Null also when the scripts' unit is not of the class that its type needs.
BuildingUnit* newUnit(BaseCity& city, int32_t confId, const engine::Vec2& cell);

} // namespace UnitKinds

} // namespace varn
