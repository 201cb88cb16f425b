// Effects on everybody in an area. Each finds its units first and acts on them afterwards.
#include "game/battle/units/Targets.h"

#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/trigger/TriggerManager.h"

namespace varn {

using engine::Vec2;

// Measures from the point to the nearest edge of the unit's rectangle, not to its centre, and
// compares squares, so the caller passes the radius already squared. With a centre at (100, 100),
// half sizes of 40 and the point at (170, 100) the gap is (30, 0), or 900 squared: a radius of 31
// (961) reaches it, a radius of 30 does not, because the edge itself is out.
bool FightUnitManager::isRectangleInRange(const FightUnit& unit, const Vec2& point, float squaredRadius)
{
    const auto reaches = [&](const Vec2& centre) {
        // A point inside the rectangle gives a negative difference, raised here to 0. Without that
        // it would square to a positive gap, and a hit in the middle of a large unit could miss.
        const Vec2 gap(std::max(std::abs(point.x - centre.x) - unit.halfWidth, 0.0f),
                       std::max(std::abs(point.y - centre.y) - unit.halfHeight, 0.0f));
        return gap.dot(gap) < squaredRadius;
    };
    // A unit of an air type counts as hit at either of two places, its centre or its
    // getGridCenterPlane.
    return reaches({unit.centerX, unit.centerY}) || (isAirType(unit.data->type) && reaches(unit.getGridCenterPlane()));
}

// fromAtker names the side that asks; the units found belong to the other one.
FightUnitManager::Units FightUnitManager::unitsInArea(bool fromAtker, const RangeArea& area, Standing standing) const
{
    return getTargets(fromAtker, area.targetMask, standing).all([&](const FightUnit& unit) {
        return isRectangleInRange(unit, area.centre, area.radius * area.radius) && unit.data->hp > 0;
    });
}

// The list returned is the one hurt here, and it still holds those whom the damage has brought
// down.
FightUnitManager::Units FightUnitManager::doRangeDamage(const RangeDamage& hit)
{
    Units victims = unitsInArea(hit.fromAtker, hit.area, Standing::BuildingsAndWalls);
    // Has to come before the division below, so that the excluded unit does not take up a share.
    std::erase(victims, hit.excluded);
    // Without victims there is nothing to divide by. Otherwise 100 among three is 33 each, and
    // -100 is -34 each.
    const bool shared = hit.aoeType == AoeType::Shared && !victims.empty();
    // Down, also when it heals.
    const int32_t damage = shared ? truncated(std::floor(hit.damage / static_cast<double>(victims.size()))) : hit.damage;
    for (FightUnit* victim : victims) victim->hurt(damage, hit.source, hit.param, hit.sourceId, 0, false);
    return victims;
}

// Fire goes by where a unit stands, not by its cells.
void FightUnitManager::addRangeDot(bool fromAtker, const RangeArea& area, int32_t damage, float interval, float duration)
{
    // Unlike unitsInArea, this takes in a unit exactly on the rim.
    const auto inside = [&](const FightUnit& unit) { return unit.data->hp > 0 && unit.position().distance(area.centre) <= area.radius; };
    for (FightUnit* unit : getTargets(fromAtker, area.targetMask, Standing::BuildingsAndWalls).all(inside))
        unit->addDotItem(damage, interval, duration);
}

// The RESIST value is a factor on the duration: 4 with a value of 0.5 becomes 2, and a value of 1
// leaves it whole. Walls are left out, buildings are not.
void FightUnitManager::doRangeImmobilize(bool fromAtker, const RangeArea& area, float duration, DamageSource source, int32_t skillEffectSn)
{
    for (FightUnit* unit : unitsInArea(fromAtker, area, Standing::Buildings))
        unit->startImmobilize(static_cast<float>(duration * unit->buffData->getEffectVal(TriggerEffectType::RESIST)), source,
                              skillEffectSn);
}

// Only the attackers' side is cured, and of it only movable units that the mask of the area
// admits.
void FightUnitManager::doRangeCure(const BattleSkillCureItem& item, const RangeArea& area)
{
    for (FightUnit* unit : getRangeUnitMap(RangeSide::Attackers, area)) unit->addCureItem(item);
}

void FightUnitManager::doRangeMoveSpeedUp(int32_t skillEffectSn, const RangeArea& area, float duration, int32_t percent)
{
    for (FightUnit* unit : getRangeUnitMap(RangeSide::Attackers, area)) {
        // Cast before the division, which would otherwise be done in whole numbers and turn 30
        // percent into 0 instead of 0.3.
        unit->addMoveSpeedUp(duration, static_cast<float>(percent) / 100);
        unit->reportSkill(skillEffectSn);
    }
}

void FightUnitManager::doRangeAttackSpeedUp(int32_t skillEffectSn, const RangeArea& area, float duration, int32_t percent)
{
    for (FightUnit* unit : getRangeUnitMap(RangeSide::Attackers, area)) {
        unit->addAttackSpeedUp(duration, static_cast<float>(percent) / 100);
        unit->reportSkill(skillEffectSn);
    }
}

// Gives living units of one side or of both, defenders first. A value of sides that is none of the
// three gives an empty list.
FightUnitManager::Units FightUnitManager::getRangeUnitMap(int32_t sides, const RangeArea& area) const
{
    Units found;
    // The flag is that of the asking side, so true, the attackers' view, finds the defenders, and
    // false below finds the attackers.
    if (sides == RangeSide::Both || sides == RangeSide::Defenders) found = unitsInArea(true, area, Standing::Buildings);
    if (sides == RangeSide::Both || sides == RangeSide::Attackers)
        std::ranges::copy(unitsInArea(false, area, Standing::Nothing), std::back_inserter(found));
    return found;
}

FightUnitManager::Units FightUnitManager::doRangeAddTrigger(int32_t sides, const RangeArea& area, const std::vector<int32_t>& triggerSns)
{
    const Units found = getRangeUnitMap(sides, area);
    TriggerManager::Instance()->insertTriggerItem(found, triggerSns);
    return found;
}

// Draws anew for each trigger, so one unit may get several and another none. The result is
// everybody in the area, not just those drawn.
FightUnitManager::Units FightUnitManager::doRangeAddRdmTrigger(int32_t sides, const RangeArea& area, const std::vector<int32_t>& triggerSns)
{
    const Units found = getRangeUnitMap(sides, area);
    // With nobody found there is no index to draw.
    if (found.empty()) return found;
    for (const int32_t sn : triggerSns) {
        const int32_t drawn = CalculateUtil::RandomInt(0, static_cast<int32_t>(found.size()));
        TriggerManager::Instance()->insertTriggerItem(found[static_cast<size_t>(drawn)], {sn});
    }
    return found;
}

void FightUnitManager::doMineBombed(const Vec2& point, float radius)
{
    const auto near = [&](const FightUnit& mine) { return mine.position().distance(point) < radius; };
    // Asks as an attacker because getTargets offers mines to that side alone.
    for (FightUnit* mine : getTargets(true, TargetMask::Mines, Standing::Nothing).all(near)) mine->bomb();
}

} // namespace varn
