// What effects do: the rules between them (TriggerRules.cpp), each type's work on its target (TriggerEffects.cpp),
// summoning (TriggerSummoning.cpp), and the ways of the pushed, the pulled and the frightened (TriggerMovement.cpp).
#pragma once

#include "engine/base/Geometry.h"
#include "game/battle/trigger/TriggerTypes.h"

#include <optional>

namespace varn {

class ConfTriggerEffect;
class TriggerSummExData;
struct BALocation;
struct TriggerUnitData;

class TriggerUtil {
public:
    // One effect of a firing trigger at one target, which is null when it is the trigger's own unit and gone.
    struct Application {
        TriggerItem& item;
        FightUnit* unit;
        const ConfTriggerEffect& effect;
        float now;
        // The extended summoning that brings this effect along.
        const Application* cause = nullptr;
    };
    struct Cancelled {
        bool increase = false;
        bool decrease = false;
    };

    // Whether a unit on which `active` is at work takes the effect.
    static bool SearchStateOn(TriggerEffectType active, const ConfTriggerEffect& effect);
    // Which entries of `present` a new effect of the type ends.
    static Cancelled SearchStateRemoveList(TriggerEffectType type, TriggerEffectType present);

    // All of the item's effects, in order.
    static void TriggerEffect(TriggerItem& item, FightUnit* unit, float now);
    // Reports the success or the failure.
    static void TriggerEffectOnce(const Application& use);
    static bool ForceEndEffect(FightUnit& unit, const ConfTriggerEffect& effect);

    static bool TriggerEffectSummoning(const Application& use);
    static bool TriggerEffectSummoningEx(const Application& use);
    // `count` units of a summoning row, each on some cell of the square of that radius or of `unit`'s footprint at `cell`.
    // Without a parent they are the attacker's. With `hide` they come out after two seconds.
    static bool DoSummoning(int32_t summoningSn, const BALocation& cell, int32_t radius, int32_t count, bool anyValid,
                            const FightUnit* unit, const TriggerUnitData* parent, bool hide);
    // A target without free cells about it is passed over.
    static void DoSummoningEx(const TriggerSummExData& summoning);

    // Where a push away from `origin` ends, in grid space.
    static engine::Vec2 GetForcePushEndPos(const engine::Vec2& origin, const engine::Vec2& position, double distance, uint8_t areaMask,
                                           bool air);
    // Where a pull from `position` towards `puller` ends; none when not even the first cell lets the unit in.
    static std::optional<engine::Vec2> GetForceMassEndPos(const engine::Vec2& position, const engine::Vec2& puller, double distance,
                                                          uint8_t areaMask);
    // The start and up to `count` cells of a random walk; at least two points.
    static std::vector<engine::Vec2> CalsFearPosList(const engine::Vec2& start, int32_t count, uint8_t areaMask);
};

} // namespace varn
