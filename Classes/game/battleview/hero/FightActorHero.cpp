/*
 * Finds out whom a hero's skills reach. A skill and a buff lead to a row of ConfSkillTarget, the
 * row to a target type, and the type to a list of units or troops. Unit lists are handed out as
 * references to the manager's own lists, so they stay current and can be told apart by address;
 * troop lists are copies.
 */
#include "game/battleview/hero/FightActorHero.h"

#include "game/battle/hero/HeroSkillUtils.h"
#include "game/battleview/hero/CliHeroSkillManager.h"
#include "game/config/ConfHeroSkillIdx.h"
#include "game/config/ConfSkillTarget.h"

namespace varn {

namespace {

SkillTargetType targetType(int32_t targetSn)
{
    // An sn without a row becomes None, which reaches nobody.
    const auto* row = rowOf<ConfSkillTarget>(targetSn);
    return row ? static_cast<SkillTargetType>(static_cast<int32_t>(row->type)) : SkillTargetType::None;
}

// The row of ConfSkillTarget that a skill names for one of its buffs; 0 when it has no such buff.
int32_t targetOfBuff(int32_t skillId, int32_t buffId)
{
    // The first match counts if a skill names the same buff for several targets.
    for (const auto& [targetSn, buff] : HeroSkillUtils::GetBuffList(skillId))
        if (buff == buffId) return targetSn;
    return 0;
}

} // namespace

FightActorHero::FightActorHero(const CliHeroSkillManager& manager, HeroPost post) : m_manager(manager), m_post(std::move(post))
{
    // Both the hero and his star must match. Without a row m_skills stays null: the priority is 0
    // and no skill counts as his own.
    m_skills =
        firstRow<ConfHeroSkillIdx>([&](const ConfHeroSkillIdx& row) { return row.heroid == m_post.confId && row.star == m_post.star; });
}

int32_t FightActorHero::getPriority() const { return m_skills ? m_skills->priority : 0; }

bool FightActorHero::hasSkill(int32_t skillId) const
{
    // The test for above 0 keeps a skill id of 0 from matching a slot that holds 0.
    return m_skills && skillId > 0 && (skillId == m_skills->skill1 || skillId == m_skills->skill2 || skillId == m_skills->skill3);
}

const FightActorHero::UnitIds& FightActorHero::getTargetIds(int32_t targetSn) const
{
    // Static because a reference to it is returned.
    static const UnitIds kNobody;
    // Sides are seen from the hero: for a defender OwnSide asks for getUnitIds(false), the
    // defenders, and OtherSide for the attackers.
    const bool attacks = m_post.type == HeroType::Attacker;
    switch (targetType(targetSn)) {
    case SkillTargetType::OwnSide: return m_manager.getUnitIds(attacks);
    case SkillTargetType::OtherSide: return m_manager.getUnitIds(!attacks);
    case SkillTargetType::Led: return m_manager.getHeroTargetIds(m_post.heroId);
    default: return kNobody;
    }
}

FightActorHero::TroopIds FightActorHero::getTargetTroopIds(int32_t targetSn) const
{
    const SkillTargetType type = targetType(targetSn);
    if (type == SkillTargetType::Led) return m_post.troopIds;
    // Only the attacker has troops with buttons.
    const SkillTargetType attackers = m_post.type == HeroType::Attacker ? SkillTargetType::OwnSide : SkillTargetType::OtherSide;
    // For a defender it is therefore OtherSide that yields these troops, while his OwnSide yields
    // none.
    return type == attackers ? m_manager.getAtkTroopIds() : TroopIds();
}

const FightActorHero::UnitIds& FightActorHero::getTargetIds(int32_t skillId, int32_t buffId) const
{
    return getTargetIds(targetOfBuff(skillId, buffId));
}

FightActorHero::TroopIds FightActorHero::getTargetTroopIds(int32_t skillId, int32_t buffId) const
{
    if (buffId > 0) return getTargetTroopIds(targetOfBuff(skillId, buffId));
    // The set drops repeats and sorts: buffs that reach troops 5, 3 and 7, 5 give 3, 5, 7.
    std::set<int64_t> all;
    for (const auto& [targetSn, buff] : HeroSkillUtils::GetBuffList(skillId))
        for (const int64_t troop : getTargetTroopIds(targetSn)) all.insert(troop);
    return {all.begin(), all.end()};
}

std::set<const FightActorHero::UnitIds*> FightActorHero::getTargetLists(int32_t skillId) const
{
    std::set<const UnitIds*> lists;
    // Addresses are collected, so two buffs aimed at the same side leave one list and its units
    // are not reached twice.
    if (hasSkill(skillId))
        for (const auto& [targetSn, buff] : HeroSkillUtils::GetBuffList(skillId)) lists.insert(&getTargetIds(skillId, buff));
    return lists;
}

} // namespace varn
