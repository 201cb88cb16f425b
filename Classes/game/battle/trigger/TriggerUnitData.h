// A unit as it was last seen. Triggers aim by it when the unit is gone, and summoned units inherit from it.
#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>
#include <string>

namespace varn {

class FightUnit;

struct TriggerUnitData {
    TriggerUnitData() = default;
    explicit TriggerUnitData(const FightUnit& unit) { updateAll(&unit); }

    // Both do nothing for null. The side and the three bonuses are always taken.
    void updateAll(const FightUnit* unit) { update(unit, true, true); }
    void update(const FightUnit* unit, bool identity, bool withPosition);
    void setPos(const engine::Vec2& point) { position = point; }

    std::string id;
    int32_t sn = 0;
    int32_t skinLogicSn = 0;
    int32_t width = 0;
    int32_t height = 0;
    int32_t hpAdd = 0; // ten-thousandths of its row's hit points
    int32_t atkAdd = 0;
    int32_t atkValueAdd = 0;
    int32_t groupId = 0;
    std::string troopId;
    int32_t unitType = 0;
    int32_t category = 0;
    int32_t buildingType = 0;
    bool isAtker = false;
    bool isAir = false;
    engine::Vec2 position;
};

} // namespace varn
