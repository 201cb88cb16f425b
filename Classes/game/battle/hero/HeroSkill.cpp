/*
 * Carries one skill from the events of its units to the buffs that they feel. The constructor and
 * offerUnits enter the skill in the units' data, as something to trigger and as a source of buffs;
 * a drawn trigger sets a flag, which process uses up to cast. Starts and ends go out through
 * tellScope, and the units come back to getSkillBuffData for the value. The lists in m_activeBuffs
 * must therefore be up to date before a scope is told.
 */
#include "game/battle/hero/HeroSkill.h"

#include "game/battle/hero/HeroSkillManager.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/TriggerTypes.h"
#include "game/battle/units/FightUnitManager.h"
#include "game/config/ConfHeroSkill.h"
#include "game/config/ConfSkillBuff.h"
#include "game/config/ConfSkillTarget.h"
#include "game/config/ConfSkillTrigger.h"
#include "game/config/ConstantsModel.h"

#include <algorithm>

namespace varn {

namespace {

// Whether a target row takes in a new unit of the skill's own side or not, which its hero leads or not.
bool reaches(int32_t targetSn, bool ownSide, bool led)
{
    const ConfSkillTarget* row = rowOf<ConfSkillTarget>(targetSn);
    switch (row ? static_cast<SkillTargetType>(row->type.getVal()) : SkillTargetType::None) {
    case SkillTargetType::OwnSide: return ownSide;
    case SkillTargetType::OtherSide: return !ownSide;
    case SkillTargetType::Led: return led;
    default: return false;
    }
}

} // namespace

// The constructor, castSkill and getSkillBuffData dereference these rows without a test, so a
// skill that fails here must not be made.
bool HeroSkill::isComplete(int32_t skillSn)
{
    const ConfHeroSkill* row = rowOf<ConfHeroSkill>(skillSn);
    return row && rowOf<ConfSkillTrigger>(row->triggerId1.getVal()) &&
           std::ranges::all_of(HeroSkillUtils::GetBuffList(skillSn), [](const auto& buff) { return rowOf<ConfSkillBuff>(buff.second); });
}

// The units' data keep pointers to this skill, so it has to stay at its address. m_config must be
// declared before m_trigger, which is read through it.
HeroSkill::HeroSkill(HeroSkillManager& manager, int64_t heroId, bool attacker, int32_t skillSn)
    : m_manager(manager), m_heroId(heroId), m_attacker(attacker), m_config(*rowOf<ConfHeroSkill>(skillSn)),
      m_trigger(*rowOf<ConfSkillTrigger>(m_config.triggerId1.getVal()))
{
    // On a side that the row does not enable, getTargetIds gives no ids, so the skill starts
    // without watched units and scope.
    const auto side = static_cast<EnableSideType>(m_config.enableSide.getVal());
    insertFightUnitTrigger(manager.getTargetIds(heroId, m_config.trigger, side));
    for (const auto& [targetSn, buffId] : HeroSkillUtils::GetBuffList(skillSn))
        insertScopePool(buffId, manager.getTargetIds(heroId, targetSn, side));
}

void HeroSkill::offerUnits(const UnitIds& ids, bool attacker, bool own)
{
    if (reaches(m_config.trigger, attacker == m_attacker, own)) insertFightUnitTrigger(ids);
    for (const auto& [targetSn, buffId] : HeroSkillUtils::GetBuffList(m_config.sn))
        if (reaches(targetSn, attacker == m_attacker, own)) insertScopePool(buffId, ids);
}

void HeroSkill::insertFightUnitTrigger(const UnitIds& ids)
{
    for (const std::string& id : ids)
        if (FightUnitSkillData* unit = m_manager.getFightUnitSkillData(id)) unit->insertTriggerSkill(*this);
}

void HeroSkill::insertScopePool(int32_t buffId, const UnitIds& ids)
{
    for (const std::string& id : ids) {
        m_scopePools[buffId].push_back(id);
        if (FightUnitSkillData* unit = m_manager.getFightUnitSkillData(id)) unit->insertTargetSkill(*this, buffId);
    }
}

TriggerType HeroSkill::getTriggerType() const { return static_cast<TriggerType>(m_trigger.type.getVal()); }

// The parameter is a chance in ten-thousandths: 2500 succeeds in about a quarter of the draws.
bool HeroSkill::calcTriggerProbability() const { return CalculateUtil::RandomInt(0, kWhole) < m_trigger.parameter; }

// A trigger that comes while the skill cools down, or when it is spent, is lost.
void HeroSkill::process(float dt)
{
    // Rests at -1 once it has run out; the skill is ready whenever this is not above 0.
    m_cooldown = m_cooldown - dt < 0 ? -1 : m_cooldown - dt;
    // Runs before the cast, so a new instance loses no time in the step that starts it.
    expireBuffs(dt);
    // The flag is taken first, so it is cleared even when one of the later tests refuses the cast.
    if (!std::exchange(m_triggered, false) || m_timesCast >= m_config.count || m_cooldown > 0) return;
    castSkill();
    ++m_timesCast;
    m_cooldown = secondsOf(m_config.skillCD);
}

void HeroSkill::expireBuffs(float dt)
{
    for (auto& [buffId, instances] : m_activeBuffs) {
        for (float& left : instances) left -= dt;
        // Erased before the scope is told, so the units reckon with the remaining instances only.
        // An emptied list stays in the map, where getSkillBuffData reads it as zero instances.
        const size_t ended = std::erase_if(instances, [](float left) { return left < 0; });
        for (size_t i = 0; i < ended; ++i) {
            // Told once for each ended instance, because the units note each start separately; the
            // manager hears of it only when none is left.
            tellScope(buffId, false);
            if (instances.empty()) m_manager.doDisableHeroSkill(m_heroId, m_config.sn, buffId);
        }
    }
}

// A buff without a time never ends.
void HeroSkill::castSkill()
{
    for (const auto& [targetSn, buffId] : HeroSkillUtils::GetBuffList(m_config.sn))
        if (const int32_t time = rowOf<ConfSkillBuff>(buffId)->interval; time > 0)
            m_activeBuffs[buffId].push_back(static_cast<float>(secondsOf(time)));
    for (const auto& [buffId, ids] : m_scopePools) tellScope(buffId, true);
    m_manager.doEnableHeroSkill(m_heroId, m_config.sn);
}

void HeroSkill::tellScope(int32_t buffId, bool starts)
{
    const BuffPerType kind = HeroSkillUtils::GetBuffPerType(buffId);
    const FightUnitManager& units = *FightServer::Instance()->getFightUnitManager();
    // A copy, so the walk stays valid if one of the calls below adds units to the pool.
    const UnitIds scope = m_scopePools[buffId];
    for (const std::string& id : scope) {
        // Comes before the speed changes, since it marks the factor as dirty. It also reaches
        // units that are not on the field yet, for which getFightUnitById finds nothing.
        m_manager.setFightUnitSkillDataModify(id, buffId, m_heroId, starts);
        FightUnit* unit = units.getFightUnitById(id);
        if (unit && kind == BuffPerType::MoveSpeed) unit->chgMoveSpeed();
        if (unit && kind == BuffPerType::AttackSpeed) unit->chgAttackSpeed();
    }
}

SkillBuffData HeroSkill::getSkillBuffData(int32_t buffId) const
{
    SkillBuffData data;
    const bool waitsForCast = HeroSkillUtils::GetSkillBuffData(buffId, data, m_config.sn);
    // While no instance list exists, a buff that waits for the cast counts zero times and any
    // other once.
    double times = waitsForCast && m_activeBuffs.empty() ? 0 : 1;
    if (const auto active = m_activeBuffs.find(buffId); active != m_activeBuffs.end()) {
        times = static_cast<double>(active->second.size());
        if (ConstantsModel::Instance()->getConstantBool("ENABLE_GENERAL_SKILL_STACK_NUM", false))
            times = std::min<double>(times, rowOf<ConfSkillBuff>(buffId)->stackNum.getVal());
    }
    // Only the distance from kWhole is multiplied: 12000 with two instances gives 14000, 8000
    // gives 6000, and zero instances give 10000, which changes nothing.
    data.value = truncated(kWhole + (data.value - static_cast<double>(kWhole)) * times);
    return data;
}

} // namespace varn
