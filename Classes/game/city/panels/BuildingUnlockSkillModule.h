// What the new level of the weapon command has brought: command points, and perhaps a skill.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class BuildingData;

class BuildingUnlockSkillModule : public PanelModule {
    PANEL_CLASS
public:
    // The building as it is after the upgrade.
    void setData(const BuildingData& building);
};

} // namespace varn
