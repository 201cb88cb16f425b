/*
 * Stores buff ids by hero and skill, and works out the icons anew at each call instead of keeping
 * them. The order of heroes is looked up in CliHeroSkillManager at that moment, so it follows the
 * heroes known then.
 */
#include "game/battleview/hero/FightActorData.h"

#include "game/battleview/hero/CliHeroSkillManager.h"
#include "game/config/ConfSkillBuff.h"

#include <algorithm>

namespace varn {

void FightActorData::enableSkill(int64_t heroId, int32_t skillId, int32_t buffId)
{
    std::vector<int32_t>& buffs = m_buffs[heroId][skillId];
    // A buff that is already there keeps its place and is not counted twice, so one disableSkill()
    // takes it off however often it was enabled.
    if (buffId > 0 && std::ranges::find(buffs, buffId) == buffs.end()) buffs.push_back(buffId);
}

void FightActorData::disableSkill(int64_t heroId, int32_t skillId, int32_t buffId)
{
    const auto hero = m_buffs.find(heroId);
    if (hero == m_buffs.end()) return;
    if (const auto skill = hero->second.find(skillId); skill != hero->second.end()) std::erase(skill->second, buffId);
}

std::vector<std::string> FightActorData::getBuffIconIdList(size_t most) const
{
    const CliHeroSkillManager& manager = *CliHeroSkillManager::Instance();
    // The hero id keeps keys of equal priority apart. Heroes 5 and 9 with priority 2 and hero 7
    // with priority 3 come out as 7, 9, 5.
    std::map<std::tuple<bool, int32_t, int64_t>, const Skills*, std::greater<>> ranked;
    for (const auto& [heroId, skills] : m_buffs) {
        const FightActorHero* hero = manager.getFightActorHero(heroId);
        ranked[{hero == nullptr, hero ? hero->getPriority() : 0, heroId}] = &skills;
    }
    std::vector<std::string> icons;
    for (const auto& [rank, skills] : ranked)
        for (const auto& [skillId, buffs] : *skills)
            for (const int32_t buffId : buffs) {
                // Tested before adding, so a limit of 0 gives an empty list. Buffs without an icon
                // use up no place.
                if (icons.size() >= most) return icons;
                const auto* buff = rowOf<ConfSkillBuff>(buffId);
                if (buff && buff->interval > 0) icons.push_back(buff->icon);
            }
    return icons;
}

} // namespace varn
