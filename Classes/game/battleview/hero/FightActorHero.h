// One hero of a battle as the screen knows him, and the units and troops that his skills reach. A clique of heroes
// counts as one more hero, who commands what its members command.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

namespace varn {

class CliHeroSkillManager;
class ConfHeroSkillIdx;

enum class HeroType { Attacker = 1, Defender = 2 };

struct HeroPost {
    int64_t heroId = 0;
    int32_t confId = 0; // row of ConfGeneral
    int32_t level = 0, star = 0;
    HeroType type = HeroType::Attacker;
    std::vector<int64_t> troopIds; // the buildings that his own troops come from
    bool onSuperWeapon = false;
};

class FightActorHero {
public:
    using UnitIds = std::vector<std::string>;
    using TroopIds = std::vector<int64_t>;

    FightActorHero(const CliHeroSkillManager& manager, HeroPost post);

    int64_t getHeroId() const { return m_post.heroId; }
    int32_t getConfId() const { return m_post.confId; }
    int32_t getLevel() const { return m_post.level; }
    int32_t getStar() const { return m_post.star; }
    HeroType getHeroType() const { return m_post.type; }
    bool isSuperWeaponHero() const { return m_post.onSuperWeapon; }
    const TroopIds& getTroopIds() const { return m_post.troopIds; }
    int32_t getPriority() const;

    // By a row of ConfSkillTarget. Units that joined later are among them.
    const UnitIds& getTargetIds(int32_t targetSn) const;
    TroopIds getTargetTroopIds(int32_t targetSn) const;
    // By a buff of a skill; for the troops, buff 0 stands for all.
    const UnitIds& getTargetIds(int32_t skillId, int32_t buffId) const;
    TroopIds getTargetTroopIds(int32_t skillId, int32_t buffId) const;

    // Who plays the effect of one of his own skills: the lists that its buffs reach.
    std::set<const UnitIds*> getTargetLists(int32_t skillId) const;

private:
    bool hasSkill(int32_t skillId) const;

    const CliHeroSkillManager& m_manager;
    HeroPost m_post;
    const ConfHeroSkillIdx* m_skills = nullptr; // at his star
};

} // namespace varn
