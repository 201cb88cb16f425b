/*
 * Runs one trigger of one unit: it gathers reports, decides when to fire, and applies the effects
 * to the chosen targets. setCondition() takes reports during a frame and marks the trigger as met;
 * process() then ends effects, counts down delays and works out how many times to fire;
 * triggerEffect() does one firing. cleanFrameData() must come after that and before the next
 * frame's reports. Copies of the unit's and the last attacked unit's data are kept, so that places
 * and sides are known when either is gone.
 */
#include "game/battle/trigger/TriggerItem.h"

#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/battle/trigger/TriggerTargeting.h"
#include "game/battle/trigger/TriggerUtil.h"
#include "game/battle/units/FightUnitManager.h"
#include "game/config/ConfSkillEffect.h"
#include "game/config/ConfTrigger.h"
#include "game/config/ConfTriggerCondition.h"
#include "game/config/ConfTriggerEffect.h"
#include "game/config/ConfTriggerTarget.h"

#include <algorithm>

namespace varn {

namespace {

using Condition = TriggerConditionType;

// In a list of types to remove, this number stands for every effect.
constexpr int32_t kAllEffectTypes = 1;

// "type" of a selector. The second four are about the unit that was last attacked.
enum class Selector : int32_t {
    Self = 1,
    SideAroundSelf = 2,
    TroopOfSelf = 3,
    CategoryOfSelf = 4,
    Target = 11,
    SideAroundTarget = 12,
    TroopOfTarget = 13,
    CategoryOfTarget = 14,
    Anywhere = 21,
};

Condition typeOf(const ConfTriggerCondition& condition) { return static_cast<Condition>(condition.type.getVal()); }
Selector typeOf(const ConfTriggerTarget& selector) { return static_cast<Selector>(selector.type.getVal()); }
// Relies on the four selectors about the target being numbered without a gap, from Target to
// CategoryOfTarget.
bool isAboutTarget(Selector type) { return type >= Selector::Target && type <= Selector::CategoryOfTarget; }

template <class Row>
const Row* rowIfNamed(int32_t sn)
{
    // 0 or less marks an unused slot in the row, so no row is looked up for it.
    return sn > 0 ? rowOf<Row>(sn) : nullptr;
}

// True at every `paramNum`th call.
bool countsUp(uint32_t& count, const ConfTriggerCondition& condition)
{
    // With a paramNum of 3 the calls answer false, false, true, and the count starts again. 0 and
    // 1 are both true at every call.
    if (++count < static_cast<uint32_t>(condition.paramNum.getVal())) return false;
    count = 0;
    return true;
}

bool setConditionInfoHurt(const ConfTriggerCondition& condition, const FightUnit& unit)
{
    // Compares hp / maxHp with the wanted share by cross-multiplying, in doubles so that nothing
    // overflows. With a share of 30% and 1000 at most, it is met at 300 or less.
    return static_cast<double>(condition.paramPercent.getVal()) * unit.data->maxHp >= static_cast<double>(unit.data->hp) * kWhole;
}

bool setConditionInfoHurtPer(const ConfTriggerCondition& condition, FightUnit& unit)
{
    const bool met = unit.getLostHpPer() >= shareOf(condition.paramPercent);
    // The loss starts again from nothing once it has been enough; until then it goes on adding up
    // over the reports.
    if (met) unit.cleanLostHp();
    return met;
}

bool isOfKind(const ConfTriggerCondition& condition, const FightUnit* other)
{
    return other && TargetKinds::of(condition).filterUnitType(other->data->category, other->data->buildingType);
}

bool setConditionInfoSkill(const ConfTriggerCondition& condition, int32_t skillEffectSn)
{
    // 0 on either side fits anything, so a skill without a type meets every condition on that
    // point.
    const auto fits = [](int32_t wanted, int32_t given) { return wanted == 0 || given == 0 || wanted == given; };
    const ConfSkillEffect* skill = rowOf<ConfSkillEffect>(skillEffectSn);
    return skill && fits(condition.unitType, skill->unitType) && fits(condition.hurtType, skill->hurtType);
}

bool setConditionInfoHeroSkill(const ConfTriggerCondition& condition, const FightUnit& unit, bool attackerHero)
{
    // Compares the hero's side with the unit's own; any other value accepts both sides.
    switch (static_cast<TriggerSide>(condition.unitType.getVal())) {
    case TriggerSide::Own: return attackerHero == unit.isAtker();
    case TriggerSide::Other: return attackerHero != unit.isAtker();
    default: return true;
    }
}

int32_t maxHpOf(const FightUnit* unit) { return unit ? unit->data->maxHp : 0; }
int32_t hpOf(const FightUnit* unit) { return unit ? unit->data->hp : 0; }

} // namespace

// Both copies start from the unit itself, so until the first attack the "target" of this trigger
// is its own unit.
TriggerItem::TriggerItem(const FightUnit& unit, int32_t triggerSn)
    : m_config(rowOf<ConfTrigger>(triggerSn)), m_units(unit.units()), m_unit(&unit), m_self(unit), m_target(unit)
{
    // Without a row no condition is added, so none can be met, and accepts() answers before it
    // reads the row.
    if (!m_config) return;
    for (const int32_t sn : {m_config->condition1, m_config->condition2, m_config->condition3, m_config->condition4}) addCondition(sn);
    for (const int32_t sn : {m_config->triggerEffect1, m_config->triggerEffect2, m_config->triggerEffect3}) addEffect(sn);
    // If the selector has no row, the trigger finds no targets.
    m_selector = rowOf<ConfTriggerTarget>(m_config->targetId.getVal());
    m_everyFrame = conditionOf(Condition::EveryFrame);
    m_hasForcePush = hasEffect(TriggerEffectType::FORCE_PUSH);
}

void TriggerItem::addCondition(int32_t sn)
{
    if (const auto* condition = rowIfNamed<ConfTriggerCondition>(sn)) m_conditions.push_back(condition);
}

void TriggerItem::addEffect(int32_t sn)
{
    const auto* effect = rowIfNamed<ConfTriggerEffect>(sn);
    if (!effect) return;
    m_effects.push_back(effect);
    const auto* endCondition = rowIfNamed<ConfTriggerCondition>(effect->forceEndCondition);
    if (!endCondition) return;
    // Keyed by the condition's sn: effects that name the same ending condition share one entry and
    // end together.
    ForceEnd& end = m_forceEnds[endCondition->sn];
    end.condition = endCondition;
    // An effect that stands twice in the row is ended and reported once.
    if (!std::ranges::count(end.effects, effect)) end.effects.push_back(effect);
}

// Of two conditions of one type the first counts.
const ConfTriggerCondition* TriggerItem::conditionOf(Condition type) const
{
    for (const ConfTriggerCondition* condition : m_conditions)
        if (typeOf(*condition) == type) return condition;
    return nullptr;
}

bool TriggerItem::hasEffect(TriggerEffectType type) const
{
    return std::ranges::any_of(m_effects, [type](const ConfTriggerEffect* effect) { return effectTypeOf(*effect) == type; });
}

bool TriggerItem::removeTriggerEffectByType(const std::vector<int32_t>& types)
{
    // True as the answer means that the trigger has no effect left.
    if (std::ranges::count(types, kAllEffectTypes)) m_effects.clear();
    std::erase_if(m_effects,
                  [&](const ConfTriggerEffect* effect) { return std::ranges::count(types, effect->triggerEffectType.getVal()); });
    return m_effects.empty();
}

void TriggerItem::setCondition(Condition type, const TriggerReport& report)
{
    if (const ConfTriggerCondition* condition = conditionOf(type)) {
        // One met condition is enough, whichever of the four it is, and it holds until
        // cleanFrameData(). Later reports in that frame are not looked at, so they don't raise the
        // attack count either.
        if (!m_conditionsMet) m_conditionsMet = setConditionInfo(*condition, report, false);
    } else if (type == Condition::Attack) {
        // A trigger without an attack condition still has to know whom the unit attacked last, for
        // its selectors and for shares of the target's hit points.
        setAttackTargetInfo(report);
    }
    // Ending conditions are judged apart from the starting ones, whether or not the trigger itself
    // was met.
    for (auto& [sn, end] : m_forceEnds)
        if (typeOf(*end.condition) == type && setConditionInfo(*end.condition, report, true)) end.reported = true;
}

// With `forceEnd` the condition is judged more loosely: an attack or kill counts whatever the
// other unit is, and the item's record of places stays untouched.
bool TriggerItem::setConditionInfo(const ConfTriggerCondition& condition, const TriggerReport& report, bool forceEnd)
{
    FightUnit* unit = getUnit();
    if (!unit) return false;
    switch (typeOf(condition)) {
    case Condition::Attack: return setConditionInfoAttack(condition, report, forceEnd);
    case Condition::Hurt: return setConditionInfoHurt(condition, *unit);
    case Condition::Kill:
    case Condition::BulletBomb: return forceEnd || isOfKind(condition, report.other);
    case Condition::Die:
        // Keeps the place of death, which getTargets() falls back on once the unit is gone.
        if (!forceEnd) m_self.setPos(unit->position());
        return true;
    case Condition::Skill: return setConditionInfoSkill(condition, report.skillEffectSn);
    case Condition::HeroSkill: return setConditionInfoHeroSkill(condition, *unit, report.attackerHero);
    case Condition::HurtPer: return setConditionInfoHurtPer(condition, *unit);
    default: return true;
    }
}

bool TriggerItem::setConditionInfoAttack(const ConfTriggerCondition& condition, const TriggerReport& report, bool forceEnd)
{
    // Starting and ending count their attacks separately, so one does not use up the other's hits.
    if (forceEnd) return countsUp(m_forceEndAttackCount, condition);
    // The order matters: the attacked unit is recorded even if it is of the wrong kind, but only
    // hits on the right kind are counted.
    return setAttackTargetInfo(report) && isOfKind(condition, report.other) && countsUp(m_attackCount, condition);
}

bool TriggerItem::setAttackTargetInfo(const TriggerReport& report)
{
    if (!report.other) return false;
    m_bulletDamage = report.damage;
    // The same unit as before only needs its new place; another one replaces the whole copy.
    if (report.other->id() == m_target.id) m_target.setPos(report.other->position());
    else m_target.updateAll(report.other);
    if (const FightUnit* unit = getUnit()) m_self.setPos(unit->position());
    return true;
}

void TriggerItem::process(float dt, float now)
{
    // Nobody has to report this condition: the item does so itself, before accepts() looks at the
    // result.
    if (m_everyFrame) setCondition(Condition::EveryFrame);
    forceEndEffects();
    // Counted down before a new delay is added, so a delay starts to run in the frame after it was
    // accepted.
    m_fireTimes = countDownDelays(dt);
    if (accepts(now)) {
        m_lastAcceptTime = now;
        // With a delay the acceptance fires later, and the use is counted only then.
        if (m_config->time > 0) {
            m_delays.push_back(secondsOf(m_config->time));
            m_delayDieAction = m_delayDieAction || hasEffect(TriggerEffectType::SUMMONING);
        } else {
            ++m_fireTimes;
        }
    }
    if (m_fireTimes == 0) return;
    m_previousUsedCount = m_usedCount;
    // Several delays may be pending while few uses are left. With a count of 3, 2 used and 2
    // delays run out, only 1 firing remains.
    m_fireTimes = std::min(m_fireTimes, m_config->count - m_usedCount);
    m_usedCount += m_fireTimes;
}

bool TriggerItem::isAboutToSummon() const
{
    // A unit at 0 hit points counts if its death can still set off the trigger. Chance and
    // cooldown are not asked, so the answer may be true and no summoning follow.
    const bool dies = getUnit() && getUnit()->data->hp <= 0 && conditionOf(Condition::Die) && m_usedCount < m_config->count;
    return (dies || !m_delays.empty()) && hasEffect(TriggerEffectType::SUMMONING);
}

void TriggerItem::forceEndEffects()
{
    // The effects ended are those on the trigger's own unit, not on its targets.
    FightUnit* unit = m_forceEnds.empty() ? nullptr : getUnit();
    if (!unit) return;
    for (const auto& [sn, end] : m_forceEnds) {
        if (!end.reported) continue;
        for (const ConfTriggerEffect* effect : end.effects)
            if (TriggerUtil::ForceEndEffect(*unit, *effect)) TriggerManager::Instance()->setNetDisableEffectId(getUnitId(), effect->sn);
    }
}

// Answers how many have run out.
int32_t TriggerItem::countDownDelays(float dt)
{
    // Delays that run out in the same frame are all removed and each counts as one firing.
    for (double& delay : m_delays) delay -= dt;
    return static_cast<int32_t>(std::erase_if(m_delays, [](double delay) { return delay <= 0; }));
}

bool TriggerItem::accepts(float now) const
{
    if (!m_conditionsMet || m_usedCount >= m_config->count) return false;
    // A negative time means not yet accepted, so no cooldown applies. It runs from the acceptance,
    // not from the delayed firing: accepted at 10 with a cooldown of 2, the next comes after 12.
    const bool cooledDown = m_lastAcceptTime < 0 || now - m_lastAcceptTime > secondsOf(m_config->timeCD);
    // The chance is drawn last, only if all else fits. A failed draw starts no cooldown, so a
    // condition that is met again next frame draws again.
    return cooledDown && calcTriggerProbability();
}

bool TriggerItem::calcTriggerProbability() const { return CalculateUtil::RandomInt(0, kWhole) < m_config->probability; }

// Delays, use counts and attack counts last beyond the frame and stay.
void TriggerItem::cleanFrameData()
{
    m_fireTimes = 0;
    m_conditionsMet = false;
    for (auto& [sn, end] : m_forceEnds) end.reported = false;
}

// Takes back all uses of the last frame that fired, not just one.
void TriggerItem::revertActionData() { m_usedCount = m_previousUsedCount; }

// A silenced unit's firing has counted all the same.
void TriggerItem::triggerEffect(float now)
{
    const FightUnit* unit = getUnit();
    if (unit && unit->buffData->getEffectState(TriggerEffectType::SILENT)) return;
    // Chosen once for all effects, so what the first target suffers does not change who else is
    // hit.
    const TriggerTargets targets = getTargets();
    for (FightUnit* target : targets) TriggerUtil::TriggerEffect(*this, target, now);
    TriggerManager::Instance()->setNetTriggerId(getUnitId(), *m_config, targets);
}

TriggerTargets TriggerItem::getTargets() const
{
    if (!m_selector) return {};
    const Selector type = typeOf(*m_selector);
    // The list holds a null if the unit is gone. That still lets an effect that needs no unit run
    // once, such as SUMMONING; the others fail on it. A lost Target gives an empty list instead.
    if (type == Selector::Self) return {getUnit()};
    if (type == Selector::Target) {
        FightUnit* target = m_units.getFightUnitById(m_target.id);
        return target ? TriggerTargets{target} : TriggerTargets{};
    }

    const engine::Vec2 ownPlace = getUnit() ? getUnit()->position() : m_self.position;
    TargetPick pick{.centre = isAboutTarget(type) ? m_target.position : ownPlace, .num = m_selector->num};
    // Anywhere keeps the defaults for radius, inside and order; only the number of units limits
    // it.
    if (type != Selector::Anywhere) {
        pick.radius = m_selector->radius.getVal();
        pick.inside = m_selector->inOrOut;
        pick.order = static_cast<TargetDisType>(m_selector->disType.getVal());
    }
    return TriggerTargeting::getTargetsRadius(candidatesFor(*m_selector), pick);
}

TriggerTargets TriggerItem::candidatesFor(const ConfTriggerTarget& selector) const
{
    // Only troop and category are taken from the attacked unit. Sides are measured from the
    // trigger's own unit in either case.
    const TriggerUnitData& about = isAboutTarget(typeOf(selector)) ? m_target : m_self;
    const auto side = static_cast<TriggerSide>(selector.unitType.getVal());
    // A trigger that pushes keeps to the layer of the unit last attacked, air or ground; others
    // take both.
    const auto layer = !m_hasForcePush ? TriggerForceType::None : m_target.isAir ? TriggerForceType::Air : TriggerForceType::Ground;
    const auto filtered = [&](TriggerTargets units, TriggerSide wanted) {
        return TriggerTargeting::getTargetsFilter(std::move(units), wanted, m_self.isAtker, layer, TargetKinds::of(selector));
    };

    switch (typeOf(selector)) {
    case Selector::SideAroundSelf:
    case Selector::SideAroundTarget:
        // The side has already been applied in gathering the units, so the filter gets Any.
        return filtered(TriggerTargeting::unitsOfSide(m_units, side, m_self.isAtker, selector.isWall), TriggerSide::Any);
    case Selector::TroopOfSelf:
    // A troop is taken whole: side, kind and layer are not filtered.
    case Selector::TroopOfTarget: return m_units.getFightUnitByTroopId(about.troopId);
    case Selector::CategoryOfSelf:
    case Selector::CategoryOfTarget: return filtered(m_units.getFightUnitByCategory(about.category), side);
    case Selector::Anywhere: return filtered(m_units.getAllUnits(), side);
    // Self and Target end here, as getTargets() has answered them before.
    default: return {};
    }
}

// These four read the living values, not the copies. A unit that is gone gives 0, which makes a
// share of it come to nothing.
int32_t TriggerItem::getTriggerUnitMaxHp() const { return maxHpOf(getUnit()); }

int32_t TriggerItem::getTriggerUnitCurHp() const { return hpOf(getUnit()); }

int32_t TriggerItem::getTargetUnitMaxHp() const { return maxHpOf(m_units.getFightUnitById(m_target.id)); }

int32_t TriggerItem::getTargetUnitCurHp() const { return hpOf(m_units.getFightUnitById(m_target.id)); }

} // namespace varn
