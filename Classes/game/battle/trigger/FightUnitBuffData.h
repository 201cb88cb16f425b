// The effects that act on one unit just now, its shields, and what multiplies its attacks.
//
// Each effect type has one Buff: timed entries that raise and that lower, and the value combined from them. State and
// value change only when the buff is recalculated, after an entry came or went; the queries read what that left.
#pragma once

#include "game/battle/trigger/TriggerTypes.h"

#include <array>
#include <map>
#include <string>

namespace varn {

class ConfTriggerEffect;

struct Buff {
    enum class ValType : int32_t { Flag = 0, Additive = 1, Multiplying = 2 };
    struct Entry {
        const ConfTriggerEffect* effect;
        double startTime;
    };
    using Entries = std::vector<Entry>;

    bool isEmpty() const { return increase.empty() && decrease.empty(); }

    ValType valType = ValType::Flag;
    bool isTurn = false; // an increasing effect joins the decrease list, and the other way round
    double defaultValue = 0;
    Entries increase;
    Entries decrease;
};

// The hits in a row of one weapon on one target.
struct AttMulData {
    int32_t weaponId;
    const ConfTriggerEffect* effect;
    std::string targetId = {};
    int32_t count = 0;
};

class FightUnitBuffData {
public:
    explicit FightUnitBuffData(FightUnit& unit);
    virtual ~FightUnitBuffData() = default;

    // Once a frame, before the unit's tree.
    void process(float dt);

    // A type's value: its default while it is not active, 1 when the tables do not know it.
    virtual double getEffectVal(TriggerEffectType type) const;
    virtual bool getEffectState(TriggerEffectType type) const { return getCommonEffectState(type); }
    double getCommonEffectVal(TriggerEffectType type) const { return isKnown(type) ? m_values[slotOf(type)] : 1.0; }
    bool getCommonEffectState(TriggerEffectType type) const { return isKnown(type) && (m_active & bitsOf(type)); }

    bool isOutOfControl() const { return m_active & bitsOf(Type::FORCE_PUSH, Type::FORCE_MASS, Type::FEAR, Type::FROZEN); }
    bool isInImmobilize() const { return m_active & bitsOf(Type::IMMOBLIZE); }
    bool isUnusableTarget() const { return m_active & bitsOf(Type::INVISIBLE, Type::INVINCIBLE, Type::FROZEN); }
    bool isDisableHurt() const { return m_active & bitsOf(Type::REDUCE, Type::INVINCIBLE, Type::FROZEN); }

    // False when an active type refuses the effect. `isNew`: its type had no entry before.
    bool doTriggerEffect(const ConfTriggerEffect& effect, double now, bool& isNew);
    // Without asking the active types. Answers the new value of the effect's type.
    double insertTriggerEffect(const ConfTriggerEffect& effect, double now, bool* isNew = nullptr);
    // Ends the row's entries early. False when its type had no entry at all.
    bool disableTriggerEffect(const ConfTriggerEffect& effect);
    void removeTriggerEffectIds(const std::vector<int32_t>& effectSns);
    bool checkTriggerEffect(int32_t effectSn) const;
    std::vector<const ConfTriggerEffect*> getEffectList(TriggerEffectType type, bool increase) const;
    // The first of the largest values, or null.
    const ConfTriggerEffect* getMaxEffect(TriggerEffectType type, bool increase) const;

    int32_t getShield() const;
    int32_t getMaxShield() const { return m_maxShield; }
    void addShield(int32_t amount, bool percentPool);
    // Answers the part that the shields absorb.
    int32_t subShield(int32_t damage);

    bool createEffectAttMul(const ConfTriggerEffect& effect);
    void updateEffectAttMul(int32_t weaponId, const std::string& targetId);
    // What the hits in a row of that weapon on that target multiply its damage by.
    double getAttMulVal(int32_t weaponId, const std::string& targetId) const;
    // What the damage is multiplied by against the target's category or building type.
    double getAttAdditionVal(const FightUnit* target);

    const std::string& getTauntId() const { return m_taunt.unitId; }
    void doTaunt(const std::string& taunterId, const ConfTriggerEffect& effect) { m_taunt = {taunterId, &effect}; }
    void doForceMass(const std::string& pullerId, const ConfTriggerEffect& effect) { m_forceMass = {pullerId, &effect}; }

private:
    using Type = TriggerEffectType;
    // Who draws this unit to itself, and by which effect.
    struct Link {
        std::string unitId;
        const ConfTriggerEffect* effect = nullptr;
    };

    template <class... Types>
    static constexpr uint64_t bitsOf(Types... types)
    {
        return ((uint64_t{1} << slotOf(types)) | ...);
    }

    const Buff::Entries& entriesOf(Type type, bool increase) const;
    Buff* makeBuff(Type type);
    uint64_t cancelEffectsFor(Type type);
    void expireEntries(double now);
    void expireEarly(Type type);
    void calcBuffVal(Type type);
    void calcBuffEnd(Type type, bool starts, bool ends);
    void updateMaxShield();
    void reportShield() const;
    void calcAttAdditionVal();

    // Once a second: the next five in this order, up to the first that answers true.
    void processControl();
    bool processRetreat() const;
    bool processMindControl() const;
    bool processForceMass();
    bool processFear();
    bool processTaunt();
    const FightUnit* livingEndOf(Link& link, Type type);
    void comeToSenses();

    uint64_t m_active = 0;
    float m_secondTimer = 0;
    int32_t m_percentShield = 0;
    int32_t m_valueShield = 0;
    int32_t m_maxShield = 0;
    FightUnit& m_unit;
    std::array<double, kEffectTypeCount> m_values;
    std::map<Type, Buff> m_buffs;
    std::vector<AttMulData> m_attMuls;
    Link m_taunt;
    Link m_forceMass;
    bool m_additionsDirty = false;
    std::map<int32_t, double> m_additionByCategory;
    std::map<int32_t, double> m_additionByBuildingType;
};

} // namespace varn
