// A building's description and properties at one level.
#pragma once

#include "game/ui/BaseUIModule.h"

namespace varn {

class BuildingDetailModule : public BaseUIModule {
public:
    // A row of ConfBuilding, and the building of the city that it stands for, or 0.
    void setData(int32_t sn, int64_t id);
};

} // namespace varn
