// The heroes of one battle: whom they lead, their skills, and each unit's share in these.
//
// Units report their events here and ask for their factors. Casts and the ends of buffs are announced once a step, the
// ends first.
#pragma once

#include "game/battle/hero/FightUnitSkillData.h"
#include "game/core/base/Singleton.h"

#include <map>
#include <memory>
#include <string>
#include <unordered_map>

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

namespace varn {

struct HeroData {
    int64_t heroId = 0;
    int32_t confId = 0; // the general's sn
    int32_t level = 0;
    int32_t star = 0;
    bool attacker = false;
};

class HeroSkillManager : public Singleton<HeroSkillManager> {
public:
    using UnitIds = std::vector<std::string>;

    HeroSkillManager();
    ~HeroSkillManager() override;

    // Once, before any unit is added.
    void init(const msg::SCBattleInfo& info);
    void process(float dt);

    void triggerSkill(const std::string& unitId, TriggerType type);
    // The factor, 1 for a unit that no hero knows. Such a unit takes its parent's for damage and attack speed.
    double getSkillVal(const std::string& unitId, BuffPerType kind, const std::string& parentId = {});
    // In the unit's step: what buffs have done to its hit points and its triggers since the last one.
    void applyChanges(FightUnit& unit);

    // The new units join the heroes of the unit that summoned them. Answers these heroes.
    std::vector<int64_t> insertUnits(const std::string& sourceId, const UnitIds& newIds);

    // The first hero who leads the unit, or null.
    const HeroData* getHeroData(const std::string& unitId) const;
    bool isAttackHero(int64_t heroId) const;
    UnitIds getHeroTargetIds(int64_t heroId) const;
    UnitIds getTargetIds(int64_t heroId, int32_t targetSn, EnableSideType side) const;
    // Units of red heroes.
    bool isHeroUnit(const std::string& unitId) const { return m_redHeroUnits.contains(unitId); }
    const ConfHeroUnitStar* getConfHeroUnitStar(const std::string& unitId) const;

    // For the skills.
    FightUnitSkillData* getFightUnitSkillData(const std::string& unitId);
    void setFightUnitSkillDataModify(const std::string& unitId, int32_t buffId, int64_t heroId, bool starts);
    void doEnableHeroSkill(int64_t heroId, int32_t skillSn) { m_enabled.push_back({heroId, skillSn, 0}); }
    void doDisableHeroSkill(int64_t heroId, int32_t skillSn, int32_t buffId) { m_disabled.push_back({heroId, skillSn, buffId}); }

private:
    struct Hero {
        HeroData data;
        UnitIds units;
    };
    struct Announcement {
        int64_t heroId;
        int32_t skillSn;
        int32_t buffId;
    };

    void initUnits(const msg::SCBattleInfo& info);
    void initAttackHeroes(const msg::SCBattleInfo& info);
    void initDefendHeroes(const msg::SCBattleInfo& info);
    void initRedHeroUnits(const msg::SCBattleInfo& info);
    void initCliqueHeroes();
    void initSkills();
    void addUnit(const std::string& unitId, bool attacker);
    void addHero(const HeroData& data, const UnitIds& units);
    void insertMapUnitHero(const std::string& unitId, int64_t heroId);
    void sendEnableHeroSkill();
    void sendDisableHeroSkillBuff();

    UnitIds m_attackUnits;
    UnitIds m_defendUnits;
    std::map<int64_t, Hero> m_heroes;
    std::map<std::string, std::vector<int64_t>> m_unitHeroes;
    std::map<std::string, const ConfHeroUnitStar*> m_redHeroUnits;
    std::unordered_map<std::string, FightUnitSkillData> m_skillData; // only looked up, never walked
    std::vector<FightUnitSkillData*> m_skillDataInOrder;
    size_t m_unitsWithChanges = 0; // spares every unit a look-up in most frames
    std::vector<std::unique_ptr<HeroSkill>> m_skills;
    std::vector<Announcement> m_enabled;
    std::vector<Announcement> m_disabled;
};

} // namespace varn
