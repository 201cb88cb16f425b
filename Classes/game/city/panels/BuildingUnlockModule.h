// What the new level of the headquarters allows the player to build.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class BuildingData;

class BuildingUnlockModule : public PanelModule {
    PANEL_CLASS
public:
    // The building as it is after the upgrade.
    void setData(const BuildingData& building);
    // Its row of ConfBuilding, for the tutorial.
    int32_t getConfId() const { return m_sn; }

private:
    void onBtnCheckNewBuild(int slot, int32_t buildingType);

    int32_t m_sn = 0;
};

} // namespace varn
