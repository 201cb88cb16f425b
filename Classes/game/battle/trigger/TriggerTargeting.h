// Whom a trigger hits. From a side's units, filters leave those of the right kind, and a pick takes some of them by
// their distance. Dead units that are still in the battle take part; of two equally far ones the earlier is the nearer.
#pragma once

#include "engine/base/Geometry.h"
#include "game/battle/trigger/TriggerTypes.h"

#include <span>

namespace varn {

class FightUnitManager;

enum class TargetDisType : int32_t { Random = 0, Nearest = 1, Farthest = 2 };
// A push reaches one layer only.
enum class TriggerForceType { None, Ground, Air };

// Actors pass by their category and buildings by their type. A list counts when it begins with something else than 0,
// and one that admits makes the one that excludes void.
struct TargetKinds {
    using List = std::span<const int32_t>;

    // From a condition's or a selector's row.
    template <class Row>
    static TargetKinds of(const Row& row)
    {
        return {row.actorTypes, row.actorExceptionTypes, row.buildingTypes, row.buiuldingExceptionTypes};
    }
    static bool filterUnitType(int32_t value, List admitted, List excluded);
    bool filterUnitType(int32_t category, int32_t buildingType) const;
    bool admits(const FightUnit& unit) const;

    List actorTypes, actorExceptions, buildingTypes, buildingExceptions;
};

struct TargetPick {
    engine::Vec2 centre;
    double radius = 0; // 0 or less: anywhere
    bool inside = true;
    TargetDisType order = TargetDisType::Random;
    int32_t num = 0; // 0 or less: all
};

class TriggerTargeting {
public:
    // `attacker` is the side from which `side` is seen. Walls go with the defenders.
    static TriggerTargets unitsOfSide(const FightUnitManager& units, TriggerSide side, bool attacker, bool walls);
    static TriggerTargets getTargetsFilter(TriggerTargets source, TriggerSide side, bool attacker, TriggerForceType layer,
                                           const TargetKinds& kinds);
    static TriggerTargets getTargetsRadius(TriggerTargets source, const TargetPick& pick);
    // `fuzzy`: rather one unit of the wrong kind, or too far away, than none.
    static TriggerTargets getTargetsFilterFull(const TriggerTargets& source, const TargetKinds& kinds, TargetPick pick, bool fuzzy);
};

} // namespace varn
