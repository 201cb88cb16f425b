/*
 * Narrows lists of units down to a trigger's targets. unitsOfSide gives a list to start from,
 * getTargetsFilter drops units by side, layer and kind, and getTargetsRadius then applies the
 * distance and the number wanted. getTargetsFilterFull does both in one go and can loosen them
 * when nobody fits.
 */
#include "game/battle/trigger/TriggerTargeting.h"

#include "game/battle/units/FightUnitManager.h"
#include "game/core/base/CalculateUtil.h"

#include <algorithm>

namespace varn {

namespace {

TriggerTargets inRange(TriggerTargets units, const TargetPick& pick)
{
    // A unit exactly at the radius counts as inside: at radius 5 and distance 5 it stays when
    // inside is true and goes when it is false.
    if (pick.radius > 0)
        std::erase_if(units, [&](const FightUnit* unit) { return (pick.radius >= pick.centre.distance(unit->position())) != pick.inside; });
    return units;
}

// Each one drawn leaves the list, so no entry is chosen twice. count must stay below the size of
// units, which picked sees to.
TriggerTargets drawn(TriggerTargets units, int32_t count)
{
    TriggerTargets chosen;
    while (std::ssize(chosen) < count) {
        const auto one = units.begin() + CalculateUtil::RandomInt(0, static_cast<int32_t>(units.size()));
        chosen.push_back(*one);
        units.erase(one);
    }
    return chosen;
}

TriggerTargets picked(TriggerTargets units, const TargetPick& pick)
{
    // Here the source order stays and the order asked for plays no part.
    if (pick.num <= 0 || pick.num >= std::ssize(units)) return units;
    std::ranges::stable_sort(units, {}, [&](const FightUnit* unit) { return pick.centre.distance(unit->position()); });
    switch (pick.order) {
    case TargetDisType::Random: return drawn(std::move(units), pick.num);
    case TargetDisType::Nearest: return {units.begin(), units.begin() + pick.num};
    case TargetDisType::Farthest: return {units.rbegin(), units.rbegin() + pick.num};
    }
    // A number outside the enum picks nobody.
    return {};
}

} // namespace

bool TargetKinds::filterUnitType(int32_t value, List admitted, List excluded)
{
    const auto counts = [](List list) { return !list.empty() && list.front() != 0; };
    if (value <= 0) return false;
    // With admitted {2, 3} and excluded {3}, 3 passes, because the second list is not read.
    if (counts(admitted)) return std::ranges::count(admitted, value);
    return !counts(excluded) || !std::ranges::count(excluded, value);
}

bool TargetKinds::filterUnitType(int32_t category, int32_t buildingType) const
{
    return category > 0 ? filterUnitType(category, actorTypes, actorExceptions)
                        : filterUnitType(buildingType, buildingTypes, buildingExceptions);
}

bool TargetKinds::admits(const FightUnit& unit) const
{
    if (unit.isActor()) return filterUnitType(unit.data->category, actorTypes, actorExceptions);
    return unit.isBuilding() && filterUnitType(unit.data->buildingType, buildingTypes, buildingExceptions);
}

TriggerTargets TriggerTargeting::unitsOfSide(const FightUnitManager& units, TriggerSide side, bool attacker, bool walls)
{
    if (side == TriggerSide::Any) return units.getAllUnits();
    if (side != TriggerSide::Own && side != TriggerSide::Other) return {};
    // For a defender asking for Other, false == false gives the attackers.
    const bool attackers = (side == TriggerSide::Own) == attacker;
    TriggerTargets found = units.getFighters(attackers);
    if (walls && !attackers) found.insert(found.end(), units.getWalls().begin(), units.getWalls().end());
    return found;
}

TriggerTargets TriggerTargeting::getTargetsFilter(TriggerTargets source, TriggerSide side, bool attacker, TriggerForceType layer,
                                                  const TargetKinds& kinds)
{
    std::erase_if(source, [&](const FightUnit* unit) {
        // The side and the layer that the unit is not on are worked out, so Any and None match
        // neither and drop nobody.
        const TriggerSide otherSide = unit->isAtker() == attacker ? TriggerSide::Other : TriggerSide::Own;
        const TriggerForceType otherLayer = isAirType(unit->data->type) ? TriggerForceType::Ground : TriggerForceType::Air;
        return side == otherSide || layer == otherLayer || !kinds.admits(*unit);
    });
    return source;
}

TriggerTargets TriggerTargeting::getTargetsRadius(TriggerTargets source, const TargetPick& pick)
{
    return picked(inRange(std::move(source), pick), pick);
}

TriggerTargets TriggerTargeting::getTargetsFilterFull(const TriggerTargets& source, const TargetKinds& kinds, TargetPick pick, bool fuzzy)
{
    const TriggerTargets fitting = getTargetsFilter(source, TriggerSide::Any, true, TriggerForceType::None, kinds);
    if (!fuzzy) return getTargetsRadius(fitting, pick);
    const TriggerTargets& base = fitting.empty() ? source : fitting;
    const TriggerTargets near = inRange(base, pick);
    // Once the kind or the radius has been given up, one unit is enough. With three fitting units
    // all too far away, base is those three and one of them is picked.
    if (fitting.empty() || near.empty()) pick.num = 1;
    return picked(near.empty() ? base : near, pick);
}

} // namespace varn
