// What a finished upgrade has unlocked.
#pragma once

#include "game/ui/BaseUIModule.h"

namespace varn {

class BuildingData;

class BuildingUnlockModule : public BaseUIModule {
public:
    // The building as it is after the upgrade.
    void setData(const BuildingData& building);
};

} // namespace varn
