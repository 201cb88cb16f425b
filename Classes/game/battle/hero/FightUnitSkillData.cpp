/*
 * Turns the starts and ends of buffs into numbers and changes for one unit, and passes the unit's
 * events on to the skills that wait for them. A buff takes one of two ways: a factor is only
 * marked as dirty and worked out at the next getSkillVal, while hit points and triggers are
 * gathered in m_changes until applyChanges hands them to the unit. An event draws its skill at
 * once or, if the trigger has a delay, from process when the time is up.
 */
#include "game/battle/hero/FightUnitSkillData.h"

#include "game/battle/hero/HeroSkill.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/battle/unit/FightUnit.h"
#include "game/config/ConfSkillTrigger.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <ranges>

namespace varn {

namespace {

// A kind's place here is also its place in m_factors, so the two must have the same length.
constexpr BuffPerType kFactorKinds[] = {BuffPerType::Damage, BuffPerType::DamageTaken, BuffPerType::MoveSpeed, BuffPerType::AttackSpeed};
constexpr int32_t kLeastIntervalFactor = 10;

void append(std::vector<int32_t>& list, const std::vector<int32_t>& more) { list.insert(list.end(), more.begin(), more.end()); }

// The hit points grow or shrink by as much as their maximum.
void scaleMaxHp(FightUnit& unit, const std::vector<int32_t>& factors)
{
    if (factors.empty()) return;
    const int32_t old = unit.data->maxHp;
    double grown = old;
    // Factors multiply: a maximum of 1000 with 12000 and 11000 becomes 1320, and the unit gains
    // 320 hit points. Fractions are kept until the end.
    for (const int32_t factor : factors) grown = grown * factor / kWhole;
    unit.setMaxHp(truncated(grown));
    unit.chgHp(truncated(grown - old));
    unit.server.doFightUnitHpChange(*unit.data);
}

// The end of a buff wounds nobody: the unit loses only what no longer fits.
void restoreMaxHp(FightUnit& unit, const std::vector<int32_t>& factors)
{
    if (factors.empty()) return;
    double restored = unit.data->maxHp;
    for (const int32_t factor : factors)
        if (factor > 0) restored = restored * kWhole / factor;
    // Rounded, because the start cut off a fraction: 1001 with 11500 became 1151, and dividing
    // that by 1.15 gives 1000.87, which has to come back as 1001.
    unit.setMaxHp(truncated(std::round(restored)));
    unit.server.doFightUnitHpChange(*unit.data);
}

// Several values act as their mean, as a share of the maximum: 11000 and 12000 give 11500, so a
// unit with a maximum of 2000 gains 300. A mean below kWhole takes hit points away.
void changeHp(FightUnit& unit, const std::vector<int32_t>& values)
{
    if (values.empty()) return;
    const double mean = std::accumulate(values.begin(), values.end(), 0.0) / static_cast<double>(values.size());
    unit.chgHp(truncated((mean - kWhole) * unit.data->maxHp / kWhole));
    unit.server.doFightUnitHpChange(*unit.data);
}

} // namespace

void FightUnitSkillData::insertTargetSkill(const HeroSkill& skill, int32_t buffId)
{
    m_targetSkills.push_back({HeroSkillUtils::GetBuffPerType(buffId), &skill, buffId});
}

void FightUnitSkillData::triggerSkill(TriggerType type)
{
    for (HeroSkill* skill : m_triggerSkills) {
        if (skill->getTriggerType() != type) continue;
        const int32_t delay = skill->getTriggerCfg().time;
        // Each event queues a draw of its own, so one skill can wait here several times.
        if (delay > 0) m_pendingTriggers.push_back({static_cast<float>(secondsOf(delay)), skill});
        else skill->drawTrigger();
    }
}

void FightUnitSkillData::process(float dt)
{
    for (PendingTrigger& pending : m_pendingTriggers) {
        pending.delay -= dt;
        // Drawing only sets a flag in the skill and leaves this list alone; the same test then
        // erases just what was drawn.
        if (pending.delay <= 0) pending.skill->drawTrigger();
    }
    std::erase_if(m_pendingTriggers, [](const PendingTrigger& pending) { return pending.delay <= 0; });
}

FightUnitSkillData::Factor* FightUnitSkillData::factorOf(BuffPerType kind)
{
    const auto place = std::ranges::find(kFactorKinds, kind);
    return place == std::end(kFactorKinds) ? nullptr : &m_factors[place - kFactorKinds];
}

void FightUnitSkillData::setSkillDataModify(int32_t buffId, bool starts)
{
    const BuffPerType kind = HeroSkillUtils::GetBuffPerType(buffId);
    if (Factor* factor = factorOf(kind)) {
        // Start and end are alike for a factor, as it is reckoned anew from the running instances;
        // hasChanges stays as it was.
        factor->dirty = true;
        return;
    }
    SkillBuffData buff;
    HeroSkillUtils::GetSkillBuffData(buffId, buff, 0);
    if (starts) startBuff(buff, kind);
    else endBuff(buff, kind);
    m_changes.any = true;
}

void FightUnitSkillData::startBuff(const SkillBuffData& buff, BuffPerType kind)
{
    if (kind == BuffPerType::Hp) m_changes.hp.push_back(buff.value);
    if (kind == BuffPerType::MaxHp) m_changes.maxHp.push_back(buff.value);
    if (kind == BuffPerType::AddTriggers) append(m_changes.addedTriggers, buff.values);
    if (kind == BuffPerType::RemoveTriggers) append(m_changes.removedEffectTypes, buff.values);
    // Hit points are given once and removed triggers stay removed, so only these two kinds are
    // noted for the end.
    if (kind == BuffPerType::MaxHp || kind == BuffPerType::AddTriggers) m_toUndo.push_back(buff.buffId);
}

// A unit that was summoned while the buff ran never got what the end would take back.
void FightUnitSkillData::endBuff(const SkillBuffData& buff, BuffPerType kind)
{
    const auto running = std::ranges::find(m_toUndo, buff.buffId);
    if (running == m_toUndo.end()) return;
    // Takes out a single entry, as another instance of the buff may still be running.
    m_toUndo.erase(running);
    if (kind == BuffPerType::MaxHp) m_changes.endedMaxHp.push_back(buff.value);
    else append(m_changes.endedTriggers, buff.values);
}

void FightUnitSkillData::applyChanges(FightUnit& unit)
{
    // Emptied first, so a change that is reported during the calls below waits for the next step.
    const Changes changes = std::exchange(m_changes, {});
    scaleMaxHp(unit, changes.maxHp);
    restoreMaxHp(unit, changes.endedMaxHp);
    // Follows the maximum, of which it is a share: if a buff has just raised 1000 to 1200, a value
    // of 11000 adds 120 and not 100.
    changeHp(unit, changes.hp);

    TriggerManager& triggers = *TriggerManager::Instance();
    triggers.insertTriggerItem(&unit, changes.addedTriggers);
    if (!changes.endedTriggers.empty()) triggers.removeTriggerItemIds(unit, changes.endedTriggers);
    if (!changes.removedEffectTypes.empty()) triggers.removeTriggerItem(unit, changes.removedEffectTypes);
}

int32_t FightUnitSkillData::getSkillVal(BuffPerType kind)
{
    Factor* factor = factorOf(kind);
    if (!factor) return kWhole;
    if (std::exchange(factor->dirty, false)) factor->value = calcSkillVal(kind);
    return factor->value;
}

// Within one type the highest value counts, and the types multiply: 11000 and 12500 of one type
// with 15000 of another give 1.25 * 1.5, so 18750. With no buff of the kind the result is kWhole.
int32_t FightUnitSkillData::calcSkillVal(BuffPerType kind) const
{
    std::map<int32_t, int32_t> highest; // by the buffs' types
    for (const TargetSkill& target : m_targetSkills) {
        if (target.kind != kind) continue;
        const SkillBuffData buff = target.skill->getSkillBuffData(target.buffId);
        int32_t& value = highest.try_emplace(buff.type, buff.value).first->second;
        value = std::max(value, buff.value);
    }
    // Multiplied as shares and cut afterwards, so 13 percent more come to 1.1299: the game server may reckon along.
    double product = 1;
    for (const int32_t value : highest | std::views::values) product *= shareOf(value);
    const int32_t factor = truncated(kWhole * product);
    return std::max(factor, kind == BuffPerType::AttackSpeed ? kLeastIntervalFactor : 0);
}

} // namespace varn
