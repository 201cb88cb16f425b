// The attacker's skills from their use to their effect. A skill that is paid for waits for its moment, a delay or the
// player's aim, and then lets up to four effects loose; two kinds of these go on by themselves.
#pragma once

#include "game/battle/unit/FightUnitData.h"

#include <list>

namespace varn {

class ConfSkill;
class ConfSkillEffect;
class FightServer;

struct BattleSkillUseInfo {
    std::string id;
    const ConfSkill* skill;
    bool forTarget;
    engine::Vec2 position;
    UnitRef target;
};

class PlayerSkills {
public:
    explicit PlayerSkills(FightServer& server) : m_server(server) {}
    static bool needsAim(const ConfSkill& skill);

    void add(const BattleSkillUseInfo& use);
    // False when no skill of that id is waiting.
    bool aim(const std::string& useId, const engine::Vec2& point);
    void process(float dt);
    // Something that was paid for is on its way, or burns.
    bool isUnderWay() const { return !m_pending.empty() || !m_dots.empty(); }

private:
    struct BattleSkillUseItem {
        BattleSkillUseInfo use;
        float elapsed = 0;
        float delay = 0;   // of a skill that needs no aim
        float endTime = 0; // of a particle cannon
        int32_t shotsLeft = 1;
        std::vector<engine::Vec2> aims{};
    };
    // An effect that lies on the ground.
    struct AreaItem {
        const ConfSkillEffect* effect;
        engine::Vec2 position;
        float elapsed = 0, sinceTick = 0;
    };

    // Both answer whether the item is done.
    bool processSkill(BattleSkillUseItem& item, float dt);
    bool processSkillDot(AreaItem& item, float dt);
    void processSkillImmobolize(const AreaItem& item, float dt);

    void doSkillUse(const BattleSkillUseInfo& use);
    void doSkillEffect(const BattleSkillUseInfo& use, const ConfSkillEffect& effect);
    void doSkillRangeDamage(const engine::Vec2& position, const ConfSkillEffect& effect);
    void doSkillMass(const BattleSkillUseInfo& use, const ConfSkillEffect& effect);
    void doSkillRangeStrengthen(const engine::Vec2& position, const ConfSkillEffect& effect);
    void doSkillCommon(const engine::Vec2& position, const ConfSkillEffect& effect);

    FightServer& m_server;
    std::list<BattleSkillUseItem> m_pending;
    std::list<AreaItem> m_dots;
    std::vector<AreaItem> m_stuns;
};

} // namespace varn
