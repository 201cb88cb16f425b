// What tells of a new star and of a newly activated soldier, and how to get one.
#pragma once

#include "game/ui/PanelModule.h"

#include <optional>

namespace varn {

class ConfStarLevel;

// The old stars beside the new ones.
class UpgrageStarResultModule : public PanelModule {
    PANEL_CLASS
public:
    void setData(const ConfStarLevel* old, int32_t actorSn);
    // `level` is the new row of ConfBuildStarLevel.
    void setData(int32_t buildingType, int32_t level);

private:
    enum Bonus { Damage = 1, HitPoints = 2 };
    void showStars(int32_t before, int32_t after);
    // With what it adds to `base`, if there is one.
    void showBonus(Bonus line, int32_t before, int32_t after, std::optional<float> base = {});
};

class ActiveSoldierModule : public PanelModule {
    PANEL_CLASS
public:
    // An `sn` of 0 is the kind's first level.
    void setData(int32_t kind, int32_t sn);
};

class ActiveSoldierGoModule : public PanelModule {
    PANEL_CLASS
};

} // namespace varn
