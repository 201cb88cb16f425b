// The vocabulary of triggers and buffs: what can happen to a unit, and what an effect can do to it.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace varn {

class FightUnit;
class TriggerItem;

// The effect types from 100 on, in order. Their keys also name the columns of the two rule tables.
// clang-format off
#define VARN_TRIGGER_EFFECT_TYPES(X)                                                                                    \
    /* 100 */ X(NONE) X(HP) X(HP_MAXHP) X(DIE) X(ATTACK) X(SPEED) X(ATT_SPEED) X(DAMNATION) X(DEFENCE) X(RESIST)        \
    /* 110 */ X(ATT_RANGE) X(DAMAGE_RANGE) X(COUNTER) X(IMMOBLIZE) X(SILENT) X(MIND_CONTROL) X(DISABLE_CURE)            \
              X(INVISIBLE) X(TAUNT) X(FEAR)                                                                             \
    /* 120 */ X(INVINCIBLE) X(REDUCE) X(IMMUNE) X(FORCE_PUSH) X(ATT_MUL) X(SUMMONING) X(EXTEND1) X(EXTEND2)             \
              X(SPIRIT_LINK) X(FATAL_BONDS)                                                                             \
    /* 130 */ X(ATT_ADDITION) X(ALL_POSITIVE) X(SHIELD_VAL) X(SHIELD_PER) X(HP_VAL) X(HP_PER) X(FROZEN) X(FORCE_MASS)   \
              X(FORCE_DIE) X(SW_SKILL)                                                                                  \
    /* 140 */ X(COMMAND) X(SUMMONING_EX)

enum class TriggerEffectType : int32_t {
    BeforeFirst = 99,
#define X(key) key,
    VARN_TRIGGER_EFFECT_TYPES(X)
#undef X
    AfterLast
};
// clang-format on

// A type's place in what is kept for each of them. Tables may name numbers that have none.
constexpr size_t slotOf(TriggerEffectType type) { return static_cast<size_t>(type) - static_cast<size_t>(TriggerEffectType::NONE); }
constexpr size_t kEffectTypeCount = slotOf(TriggerEffectType::AfterLast);
constexpr bool isKnown(TriggerEffectType type) { return slotOf(type) < kEffectTypeCount; }

template <class Row>
TriggerEffectType effectTypeOf(const Row& effect)
{
    return static_cast<TriggerEffectType>(effect.triggerEffectType.getVal());
}

// The tables give shares in ten-thousandths and times in milliseconds.
constexpr int32_t kWhole = 10000;
constexpr double shareOf(int32_t tenThousandths) { return tenThousandths / static_cast<double>(kWhole); }
constexpr double secondsOf(int32_t milliseconds) { return milliseconds / 1000.0; }

// What a unit reports to its triggers, with the fields of TriggerReport that go with it.
enum class TriggerConditionType : int32_t {
    EveryFrame = 1000, // never reported from outside
    Born = 1001,
    Attack = 1002, // other: the target; damage
    Hurt = 1003,
    Kill = 1004, // other: the victim
    Die = 1005,
    BulletBomb = 1006, // other: the unit that was hit
    Skill = 1007,      // skillEffectSn
    HeroSkill = 1008,  // attackerHero
    Move = 1009,
    Wait = 1010,
    HurtPer = 1011,
};

struct TriggerReport {
    const FightUnit* other = nullptr;
    int32_t damage = 0;
    int32_t skillEffectSn = 0;
    bool attackerHero = false;
};

// A side as a trigger's rows name it: seen from the trigger's own unit.
enum class TriggerSide : int32_t { Any = 0, Own = 1, Other = 999 };

using TriggerList = std::vector<std::unique_ptr<TriggerItem>>;
// The trigger's own unit is a target even when it is gone: then its entry is null.
using TriggerTargets = std::vector<FightUnit*>;

} // namespace varn
