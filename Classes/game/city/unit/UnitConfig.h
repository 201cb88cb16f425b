// What a unit on a city map knows of its kind, whichever table its row stands in.
#pragma once

#include "game/city/map/MapConfig.h"

#include <optional>

namespace varn {

struct UnitConfig {
    // From the buildings, the obstacles or the statues; nothing when none of them has the row.
    static std::optional<UnitConfig> ofBuilding(int32_t sn);
    // With what the fortress that was viewed last says of that building. Without a row only the number is set.
    static UnitConfig getUnitConfigBySn(int32_t sn, int64_t buildingId);

    engine::Size size() const { return {static_cast<float>(width), static_cast<float>(height)}; }

    int32_t sn = 0;
    int32_t buildingClass = 0, buildingType1 = 0, buildingType2 = 0;
    std::string name;
    int32_t width = 0, height = 0;                                     // cells
    std::string image, secondImage;                                    // animations; the second is a carrier's plane
    int32_t minAttackRange = 0, maxAttackRange = 0, triggerRadius = 0; // points of the map
    int32_t forbidenAreaWidth = 0;
    int32_t regenTime = 0; // seconds
    int32_t hqActorSn = 0;
    int32_t level = 0, hp = 0;
    int32_t damage = 0, alt1Damage = 0, alt2Damage = 0, alt3Damage = 0;

    // Of a viewed fortress
    int32_t attributeId = 0, strengthenId = 0, atkAdd = 0, atkValueAdd = 0;
    int64_t leftTime = 0;
    int32_t effectType = 0, effectValue = 0, starLevelId = 0;
    float damage1 = 0, damage2 = 0;

    // The scripts' ranges, for a row that has none: inner, outer, of the trigger.
    int32_t rangeOverride1 = 0, rangeOverride2 = 0, rangeOverride3 = 0;
    int32_t gradeID = 0;
    int32_t areaValue = CityArea::Ground;
};

} // namespace varn
