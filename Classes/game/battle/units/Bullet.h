// A shot under way. Its damage is settled when it is fired; it arrives when its time is up, wherever its target is.
#pragma once

#include "game/battle/unit/FightUnitData.h"

namespace varn {

struct ShotDamage {
    int32_t damage = 0, scatterDamage = 0, rangeDamage = 0;
    // What went into it, for the check data.
    float multiplier = 0;
    int32_t restraint = 0;
};

struct SBulletData {
    std::string id;
    UnitRef shooter;
    UnitRef target;
    std::string targetBulletId; // in place of a target, for a shot at another bullet
    const ConfWeapon* weapon = nullptr;
    bool cure = false;
    bool isAtker = false;
    bool interceptable = false;
    bool beingIntercepted = false; // a shot at it is under way
    bool intercepted = false;
    float fireTime = 0, flightTime = 0;
    ShotDamage shot;
    engine::Vec2 targetPos;
    std::vector<engine::Vec2> scatterPoints;

    bool isInterception() const { return !targetBulletId.empty(); }
};

// A beam has its length, wherever its aim stands: it passes through it, or falls short of it.
inline engine::Vec2 beamEnd(const engine::Vec2& start, const engine::Vec2& aim, float length)
{
    const float beyond = length - start.distance(aim);
    return CalculateUtil::GetLinePoint(beyond < 0 ? aim * 2 - start : start, aim, beyond);
}

} // namespace varn
