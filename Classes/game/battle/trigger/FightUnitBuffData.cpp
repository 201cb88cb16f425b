// The buff store's entries and values, its shields and its attack multipliers. BuffControl.cpp has what moves a unit.
#include "game/battle/trigger/FightUnitBuffData.h"

#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/battle/trigger/TriggerUtil.h"
#include "game/battle/units/FightUnitManager.h"
#include "game/config/ConfTriggerAttAddition.h"
#include "game/config/ConfTriggerEffect.h"
#include "game/config/ConfTriggerEffectType.h"

#include <algorithm>
#include <cmath>

namespace varn {

namespace {

using Type = TriggerEffectType;

// A start time so far back that adding the duration still lies before the present, which makes an
// entry count as over.
constexpr double kLongAgo = -99999999;
// Floor for ATT_SPEED, which keeps the value above zero whatever the reductions come to.
constexpr double kLeastIntervalFactor = 0.001;

// "param4" of ATT_MUL: the weapons that it counts for; "param2": how its stacks grow.
enum AttMulWeapons : int32_t { AllWeapons = 0, FirstWeapon = 1, SecondWeapon = 2 };
// Table codes of param2. getAttMulVal treats a code other than these two as no growth.
enum AttMulGrowth : int32_t { Linear = 21, Compound = 22 };

// What a type is worth without entries. A multiplying type has its table number turned into a
// share, other values are taken as they are, and a flag has none.
double defaultValueOf(const ConfTriggerEffectType& row)
{
    switch (static_cast<Buff::ValType>(row.valType.getVal())) {
    case Buff::ValType::Flag: return 0;
    case Buff::ValType::Multiplying: return shareOf(row.defVal);
    default: return row.defVal.getVal();
    }
}

// For each `key` among the entries the largest value.
std::map<int32_t, int32_t> largestValues(const Buff::Entries& entries, FInt ConfTriggerEffect::* key)
{
    std::map<int32_t, int32_t> largest;
    for (const Buff::Entry& entry : entries) {
        const int32_t value = entry.effect->value;
        // try_emplace stores the first value itself and not a zero, so a group of only negative
        // values keeps its true largest.
        const auto held = largest.try_emplace(entry.effect->*key, value).first;
        held->second = std::max(held->second, value);
    }
    return largest;
}

// kWhole stands for the full share: a value of a quarter of it gives 1.25 here and 0.75 in
// loweredBy. The cast comes first, so the sum is not made in 32 bits.
double raisedBy(int32_t value) { return (static_cast<double>(kWhole) + value) / kWhole; }
double loweredBy(int32_t value) { return (static_cast<double>(kWhole) - value) / kWhole; }

// Entries of one subtype do not add up: the strongest counts.
double combinedValue(const Buff& buff)
{
    // Increases of 10 and 30 in one subtype and 5 in another, with a decrease of 8, add up to 30 +
    // 5 - 8 = 27. Multiplying types start from 1 in the same way. The default does not enter into
    // either sum or product, and a flag simply keeps it.
    const bool adds = buff.valType == Buff::ValType::Additive;
    if (!adds && buff.valType != Buff::ValType::Multiplying) return buff.defaultValue;
    double combined = adds ? 0 : 1;
    for (const auto& [subType, value] : largestValues(buff.increase, &ConfTriggerEffect::subType))
        combined = adds ? combined + value : combined * raisedBy(value);
    for (const auto& [subType, value] : largestValues(buff.decrease, &ConfTriggerEffect::subType))
        combined = adds ? combined - value : combined * loweredBy(value);
    return combined;
}

// Strong reductions could push a value below zero, so attack and speed stop at 0. Other types pass
// unchanged and may be negative.
double bounded(Type type, double value)
{
    if (type == Type::ATTACK || type == Type::SPEED) return std::max(value, 0.0);
    return type == Type::ATT_SPEED ? std::max(value, kLeastIntervalFactor) : value;
}

// The controls whose duration insertTriggerEffect shortens by RESIST. A new control type has to be
// listed here to be affected.
bool isShortenedByResistance(Type type)
{
    constexpr Type kControls[] = {
        Type::IMMOBLIZE, Type::SILENT, Type::MIND_CONTROL, Type::DISABLE_CURE, Type::FEAR, Type::FROZEN, Type::FORCE_MASS};
    return std::ranges::count(kControls, type);
}

// Takes out the entries that have `ended`, and reports them.
template <class Ended>
bool endEntries(const FightUnit& unit, Buff::Entries& entries, Ended&& ended)
{
    // The count of removed entries becomes the answer, true for at least one. The caller must
    // recompute the type's value afterwards, for this changes the lists alone.
    return std::erase_if(entries, [&](const Buff::Entry& entry) {
        if (!ended(entry)) return false;
        TriggerManager::Instance()->setNetDisableEffectId(unit.id(), entry.effect->sn);
        return true;
    });
}

void multiply(std::map<int32_t, double>& factors, const std::vector<int32_t>& keys, double factor)
{
    // A key that is met for the first time starts at 1, so factors from several rows multiply.
    for (const int32_t key : keys) factors.try_emplace(key, 1.0).first->second *= factor;
}

} // namespace

FightUnitBuffData::FightUnitBuffData(FightUnit& unit) : m_unit(unit)
{
    // Types without a row stay at the neutral 1. The others get their table default, so values can
    // be read before a buff exists.
    m_values.fill(1.0);
    for (const auto& [sn, row] : ConfTriggerEffectType::m_rows)
        if (const auto type = static_cast<Type>(row.sn.getVal()); isKnown(type)) m_values[slotOf(type)] = defaultValueOf(row);
}

// The timer restarts from 0 and drops the excess: with steps of 0.3 the control runs at every
// fourth step, after 1.2 seconds. Control goes before expiry, so entries that it has dated back
// are removed in the same call.
void FightUnitBuffData::process(float dt)
{
    m_secondTimer += dt;
    if (m_secondTimer > 1) {
        m_secondTimer = 0;
        processControl();
    }
    if (m_active) expireEntries(m_unit.server.getTime());
}

// FORCE_PUSH is worth a speed, read as the largest param1 among its decrease entries, and 0 when
// it is not active.
double FightUnitBuffData::getEffectVal(Type type) const
{
    if (type != Type::FORCE_PUSH) return getCommonEffectVal(type);
    int32_t speed = 0;
    if (getCommonEffectState(type))
        for (const Buff::Entry& entry : entriesOf(type, false)) speed = std::max(speed, entry.effect->param1.getVal());
    return speed;
}

const Buff::Entries& FightUnitBuffData::entriesOf(Type type, bool increase) const
{
    // Lets the method return a reference for a type without a buff as well. It is shared by all
    // units and never filled.
    static const Buff::Entries none;
    const auto buff = m_buffs.find(type);
    if (buff == m_buffs.end()) return none;
    return increase ? buff->second.increase : buff->second.decrease;
}

// The type's buff, made when it is first needed; null for a type that the tables do not know.
Buff* FightUnitBuffData::makeBuff(Type type)
{
    if (const auto held = m_buffs.find(type); held != m_buffs.end()) return &held->second;
    const ConfTriggerEffectType* row = rowOf<ConfTriggerEffectType>(static_cast<int32_t>(type));
    if (!row || !isKnown(type)) return nullptr;
    Buff& buff = m_buffs[type];
    buff.valType = static_cast<Buff::ValType>(row->valType.getVal());
    // Swaps the lists for this type: insertTriggerEffect then files an effect with incOrDec 1
    // under decrease, and the others under increase.
    buff.isTurn = row->isTurn != 0;
    buff.defaultValue = defaultValueOf(*row);
    return &buff;
}

// An active type can refuse the newcomer. That is asked before anything changes, so a refusal
// leaves the store untouched and isNew unwritten.
bool FightUnitBuffData::doTriggerEffect(const ConfTriggerEffect& effect, double now, bool& isNew)
{
    for (const auto& [type, buff] : m_buffs)
        if (getCommonEffectState(type) && !TriggerUtil::SearchStateOn(type, effect)) return false;
    insertTriggerEffect(effect, now, &isNew);
    return true;
}

// The order matters: first the cancelled entries go, then isNew is read, then the entry is added,
// and the values come last. Answers the type's value after all this.
double FightUnitBuffData::insertTriggerEffect(const ConfTriggerEffect& effect, double now, bool* isNew)
{
    const Type type = effectTypeOf(effect);
    uint64_t changed = cancelEffectsFor(type);
    Buff* buff = makeBuff(type);
    if (isNew) *isNew = !buff || buff->isEmpty();
    // With a duration of 4 seconds and a RESIST of 0.75 the start lies 1 second back, so the entry
    // has 3 seconds left, while a RESIST of 1 changes nothing. The entry keeps a pointer to the
    // effect, so the table row must outlive it.
    if (buff) {
        // An entry that is dated back ends sooner.
        const double start = isShortenedByResistance(type) ? now + secondsOf(effect.duration) * (getEffectVal(Type::RESIST) - 1) : now;
        ((effect.incOrDec == 1) != buff->isTurn ? buff->increase : buff->decrease).push_back({&effect, start});
        changed |= bitsOf(type);
    }
    // Recomputing waits until here, so a type whose old entries gave way to the new one goes
    // straight from active to active. Done earlier, it would count as ended and set off
    // calcBuffEnd.
    for (const auto& [each, eachBuff] : m_buffs)
        if (changed & bitsOf(each)) calcBuffVal(each);
    return getCommonEffectVal(type);
}

// Answers the bits of the types that it has touched.
uint64_t FightUnitBuffData::cancelEffectsFor(Type type)
{
    const auto all = [](const Buff::Entry&) { return true; };
    uint64_t touched = 0;
    for (auto& [present, buff] : m_buffs) {
        const TriggerUtil::Cancelled cancelled = TriggerUtil::SearchStateRemoveList(type, present);
        if (cancelled.increase) endEntries(m_unit, buff.increase, all);
        if (cancelled.decrease) endEntries(m_unit, buff.decrease, all);
        if (cancelled.increase || cancelled.decrease) touched |= bitsOf(present);
    }
    return touched;
}

// Removes every entry of this very row, compared by address, and sends no report. The answer tells
// whether the type had entries before.
bool FightUnitBuffData::disableTriggerEffect(const ConfTriggerEffect& effect)
{
    const auto held = m_buffs.find(effectTypeOf(effect));
    if (held == m_buffs.end()) return false;
    Buff& buff = held->second;
    const bool hadEntries = !buff.isEmpty();
    for (Buff::Entries* entries : {&buff.increase, &buff.decrease})
        std::erase_if(*entries, [&](const Buff::Entry& entry) { return entry.effect == &effect; });
    calcBuffVal(held->first);
    return hadEntries;
}

// The report goes out even for a number that has no row. A link is cut here by itself, since other
// entries may keep its type active, and then calcBuffEnd would not clear it.
void FightUnitBuffData::removeTriggerEffectIds(const std::vector<int32_t>& effectSns)
{
    for (const int32_t sn : effectSns) {
        TriggerManager::Instance()->setNetDisableEffectId(m_unit.id(), sn);
        const ConfTriggerEffect* effect = rowOf<ConfTriggerEffect>(sn);
        if (!effect) continue;
        for (Link* link : {&m_taunt, &m_forceMass})
            if (link->effect == effect) *link = {};
        disableTriggerEffect(*effect);
    }
}

// The quick check of the type's state comes first. Then both lists are searched, since the side an
// entry lies on depends on isTurn as well.
bool FightUnitBuffData::checkTriggerEffect(int32_t effectSn) const
{
    const ConfTriggerEffect* effect = rowOf<ConfTriggerEffect>(effectSn);
    if (!effect || !getCommonEffectState(effectTypeOf(*effect))) return false;
    const auto isIn = [&](bool increase) {
        return std::ranges::count(entriesOf(effectTypeOf(*effect), increase), effect, &Buff::Entry::effect);
    };
    return isIn(true) || isIn(false);
}

std::vector<const ConfTriggerEffect*> FightUnitBuffData::getEffectList(Type type, bool increase) const
{
    std::vector<const ConfTriggerEffect*> effects;
    for (const Buff::Entry& entry : entriesOf(type, increase)) effects.push_back(entry.effect);
    return effects;
}

const ConfTriggerEffect* FightUnitBuffData::getMaxEffect(Type type, bool increase) const
{
    const ConfTriggerEffect* largest = nullptr;
    // Of equal values the earliest entry stays.
    for (const Buff::Entry& entry : entriesOf(type, increase))
        if (!largest || entry.effect->value > largest->value) largest = entry.effect;
    return largest;
}

// An entry that started at 10 and lasts 5 seconds is over at exactly 15. Both lists are cleared
// before the value is computed, so a type that loses entries on both sides is computed once.
void FightUnitBuffData::expireEntries(double now)
{
    const auto isOver = [now](const Buff::Entry& entry) { return now >= entry.startTime + secondsOf(entry.effect->duration); };
    for (auto& [type, buff] : m_buffs) {
        const bool increaseEnded = endEntries(m_unit, buff.increase, isOver);
        const bool decreaseEnded = endEntries(m_unit, buff.decrease, isOver);
        if (increaseEnded || decreaseEnded) calcBuffVal(type);
    }
}

// The entries stay until the next look at the clock.
void FightUnitBuffData::expireEarly(Type type)
{
    // Dating back leaves the removal, the report and the new value to expireEntries, so an early
    // end takes the same path as a normal one.
    Buff* buff = makeBuff(type);
    if (!buff) return;
    for (Buff::Entries* entries : {&buff->increase, &buff->decrease})
        for (Buff::Entry& entry : *entries) entry.startTime = kLongAgo;
}

// The type must have a buff already, since at() throws otherwise. Has to run after each change to
// the entries, for it brings m_values and m_active in line with them.
void FightUnitBuffData::calcBuffVal(Type type)
{
    const Buff& buff = m_buffs.at(type);
    // Read before m_active changes, so that calcBuffEnd can tell a start or an end from a mere
    // change of value.
    const bool was = getCommonEffectState(type);
    const bool is = !buff.isEmpty();
    m_active = is ? m_active | bitsOf(type) : m_active & ~bitsOf(type);
    m_values[slotOf(type)] = is ? bounded(type, combinedValue(buff)) : buff.defaultValue;
    calcBuffEnd(type, is && !was, was && !is);
}

// Follow-ups of a new value. Speeds, shield and attack additions react to each change, the links
// and camps only when the type starts or ends. The new value is stored by now, so the calls can
// read it.
void FightUnitBuffData::calcBuffEnd(Type type, bool starts, bool ends)
{
    switch (type) {
    case Type::SPEED: m_unit.chgMoveSpeed(); break;
    case Type::ATT_SPEED: m_unit.chgAttackSpeed(); break;
    case Type::MIND_CONTROL:
        if (ends) m_unit.units().chgUnitCamp(m_unit);
        break;
    case Type::TAUNT:
        if (ends) m_taunt = {};
        break;
    case Type::FEAR:
        if (ends) comeToSenses();
        break;
    case Type::FORCE_PUSH:
        m_unit.chgMoveSpeed();
        if (ends) comeToSenses();
        break;
    case Type::FORCE_MASS:
        m_unit.chgMoveSpeed();
        if (ends) m_forceMass = {};
        break;
    case Type::SPIRIT_LINK:
        if (starts)
            for (const Buff::Entry& entry : entriesOf(type, true))
                TriggerManager::Instance()->insertUnit2SpirtLinkMap(m_unit, entry.effect->sn);
        break;
    // These entries are looked for on the decrease side, those of SPIRIT_LINK on the increase
    // side.
    case Type::FATAL_BONDS:
        if (starts)
            for (const Buff::Entry& entry : entriesOf(type, false))
                TriggerManager::Instance()->insertUnit2FatalBondsMap(m_unit, entry.effect->sn);
        break;
    // Only marked here. The factors are worked out when getAttAdditionVal next needs them.
    case Type::ATT_ADDITION: m_additionsDirty = true; break;
    case Type::SHIELD_VAL: updateMaxShield(); break;
    default: break;
    }
}

// Added as doubles, because two full pools could exceed 32 bits.
int32_t FightUnitBuffData::getShield() const { return truncated(static_cast<double>(m_valueShield) + m_percentShield); }

void FightUnitBuffData::reportShield() const { TriggerManager::Instance()->setNetShield(m_unit.id(), getShield()); }

// The sign of the amount is ignored. Only the value pool has a ceiling: at 450 of 500 a gain of
// 100 brings it to 500, while the percent pool takes the whole gain.
void FightUnitBuffData::addShield(int32_t amount, bool percentPool)
{
    const double gain = std::fabs(amount);
    if (percentPool) m_percentShield = truncated(m_percentShield + gain);
    else m_valueShield = std::max(0, std::min(truncated(m_valueShield + gain), m_maxShield));
    reportShield();
}

// The value pool is drained first. With pools of 30 and 50, damage of 60 leaves 0 and 20 and
// answers 60; damage of 100 empties both and answers 80, and the rest is for the caller.
int32_t FightUnitBuffData::subShield(int32_t damage)
{
    const int32_t whole = truncated(std::fabs(damage));
    int32_t absorbed = 0;
    for (int32_t* pool : {&m_valueShield, &m_percentShield}) {
        const int32_t taken = std::min(*pool, whole - absorbed);
        *pool -= taken;
        absorbed += taken;
    }
    reportShield();
    return absorbed;
}

// A lower maximum cuts the value pool at once, a higher one only makes room and does not fill it.
// The percent pool is left alone.
void FightUnitBuffData::updateMaxShield()
{
    m_maxShield = truncated(getCommonEffectVal(Type::SHIELD_VAL));
    m_valueShield = std::max(0, std::min(m_valueShield, m_maxShield));
    reportShield();
}

// Once stacks exist, further effects are turned down, so one ATT_MUL effect holds at a time.
bool FightUnitBuffData::createEffectAttMul(const ConfTriggerEffect& effect)
{
    if (effectTypeOf(effect) != Type::ATT_MUL || !m_attMuls.empty()) return false;
    // Counts the weapons from 1, to match param4. With 2 there, only the second weapon gets a
    // stack; with 0 each weapon gets one.
    int32_t place = FirstWeapon;
    for (const FUWeapon& weapon : m_unit.getWeapons()) {
        if (effect.param4 == AllWeapons || (effect.param4 == place && place <= SecondWeapon))
            m_attMuls.push_back({weapon.getWeapon(), &effect});
        ++place;
    }
    return !m_attMuls.empty();
}

void FightUnitBuffData::updateEffectAttMul(int32_t weaponId, const std::string& targetId)
{
    const auto stack = std::ranges::find(m_attMuls, weaponId, &AttMulData::weaponId);
    if (weaponId <= 0 || stack == m_attMuls.end()) return;
    // With a param1 of 3, hits on one target count 1, 2, 3, 3, and a hit on another starts again
    // at 1.
    stack->count = stack->targetId == targetId ? std::min(stack->count + 1, stack->effect->param1.getVal()) : 1;
    stack->targetId = targetId;
    TriggerManager::Instance()->setNetAttMulCount(m_unit.id(), stack->count);
}

// For a step of 0.1 and three stacks, linear growth gives 1.3 and compound growth 1.331. A weapon
// without a stack on this target gets the common ATT_MUL value.
double FightUnitBuffData::getAttMulVal(int32_t weaponId, const std::string& targetId) const
{
    for (const AttMulData& stack : m_attMuls) {
        if (stack.weaponId != weaponId || stack.targetId != targetId) continue;
        const double step = shareOf(stack.effect->param3);
        if (stack.effect->param2 == Linear) return 1 + step * stack.count;
        return stack.effect->param2 == Compound ? std::pow(1 + step, stack.count) : 1.0;
    }
    return getCommonEffectVal(Type::ATT_MUL);
}

// The factor is a neutral 1 for no target, for one that is neither actor nor building, for a key
// of 0 and for a key that no row lists.
double FightUnitBuffData::getAttAdditionVal(const FightUnit* target)
{
    if (!target || !(target->isActor() || target->isBuilding())) return 1;
    const int32_t key = target->isActor() ? target->data->category : target->data->buildingType;
    if (key == 0) return 1;
    if (m_additionsDirty) calcAttAdditionVal();
    const auto& factors = target->isActor() ? m_additionByCategory : m_additionByBuildingType;
    const auto factor = factors.find(key);
    return factor == factors.end() ? 1 : factor->second;
}

// "param1" names the row that lists the categories and building types.
void FightUnitBuffData::calcAttAdditionVal()
{
    m_additionByCategory.clear();
    m_additionByBuildingType.clear();
    // Of the entries that name the same row the strongest counts, separately for increases and
    // decreases. Different rows multiply: a category raised by a quarter and lowered by a quarter
    // ends at 1.25 * 0.75 = 0.9375.
    for (const bool increase : {true, false})
        for (const auto& [sn, value] : largestValues(entriesOf(Type::ATT_ADDITION, increase), &ConfTriggerEffect::param1)) {
            const ConfTriggerAttAddition* row = rowOf<ConfTriggerAttAddition>(sn);
            if (!row) continue;
            const double factor = increase ? raisedBy(value) : loweredBy(value);
            multiply(m_additionByCategory, row->categoryList, factor);
            multiply(m_additionByBuildingType, row->buildingTypeList, factor);
        }
    m_additionsDirty = false;
}

} // namespace varn
