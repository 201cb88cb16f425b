// The screen's picture of the heroes in a battle: who they are, whom they command, and which of their buffs lie on whom.
// When a skill is cast it lets the actors play it, and keeps the buff icons of actors and buttons true.
#pragma once

#include "game/battleview/hero/BuffIconHolder.h"
#include "game/battleview/hero/FightActorData.h"
#include "game/battleview/hero/FightActorHero.h"
#include "game/core/event/ResponderManager.h"

#include <battle.fwd.h>
#include <battle_events.fwd.h>

#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

namespace varn {

class FightActor;

struct HeroSkillEventData {
    int64_t heroId = 0;
    int32_t skillId = 0;
    bool isAtker = false;
};

class CliHeroSkillManager : public Singleton<CliHeroSkillManager>, public IResponder {
public:
    using UnitIds = FightActorHero::UnitIds;
    using TroopIds = FightActorHero::TroopIds;

    void init(const msg::SCBattleInfo& info);
    void clean();
    // Only where the settings say that these messages bypass the controller's queue.
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;

    void enableSkill(const msg::SCEnableHeroSkill& message);
    void disableSkill(const msg::SCDisableHeroSkillBuff& message);
    void insertUnit2Hero(const msg::SCInsertUnit2Hero& message);

    const FightActorHero* getFightActorHero(int64_t heroId) const;
    bool isAttackHero(int64_t heroId) const;
    const FightActorHero* getAtkSuperWeaponHero() const;
    // The hero of the troop from that building; 0 without one.
    int64_t getTroopHeroTargetId(int64_t buildingId) const;
    // The units that he commands.
    const UnitIds& getHeroTargetIds(int64_t heroId) const;
    const UnitIds& getUnitIds(bool attackers) const { return attackers ? m_attackers : m_defenders; }
    const TroopIds& getAtkTroopIds() const { return m_troops; }
    // Units of a hero of the highest quality wear his marks.
    bool isHeroUnit(const std::string& unitId) const { return m_heroUnits.contains(unitId); }
    const FightActorHero* getHeroUnitHeroData(const std::string& unitId) const;
    // The rows of ConfResCsb that skills are shown with.
    static std::vector<int32_t> getHeroSkillEffIds();

    // After init(). The first button of a building is kept.
    template <class Button>
    void insertTroopItem(int64_t buildingId, Button* button)
    {
        if (button) m_troopItems.try_emplace(buildingId, Item{button, button});
    }
    template <class Button>
    void initSuperWeaponItem(Button* button)
    {
        m_superWeaponItem = {button, button};
    }

private:
    struct Item {
        engine::WeakPtr<engine::ScriptObject> alive;
        BuffIconHolder* holder = nullptr;
        void show(const std::vector<std::string>& icons) const;
    };
    struct Fighter {
        FightActor* actor;
        FightActorData* buffs; // null when it wears no icons
    };
    // Whom one message reaches. A crowd is looked up once, however many skills are cast at it.
    struct Reached {
        std::set<int64_t> troops;
        std::map<const UnitIds*, std::vector<Fighter>> units;
    };
    using BuffChange = void (FightActorData::*)(int64_t, int32_t, int32_t);

    void initUnitIds(const msg::SCBattleInfo& info);
    std::vector<HeroPost> initHeroTargets(const msg::SCBattleInfo& info);
    void command(const HeroPost& post, UnitIds units);
    void initHeroUnits(const msg::SCBattleInfo& info);
    void initCliqueHeroes();
    const std::vector<Fighter>& reach(const UnitIds& ids, Reached& reached);
    void changeBuff(const FightActorHero& hero, int32_t skillId, int32_t buffId, BuffChange change, Reached& reached);
    void showIcons(const Reached& reached);

    TroopIds m_troops;
    UnitIds m_attackers, m_defenders;
    std::map<int64_t, int64_t> m_troopHeroes;
    std::map<int64_t, UnitIds> m_heroTargets;
    std::map<int64_t, FightActorHero> m_heroes;
    std::unordered_map<std::string, const FightActorHero*> m_heroUnits;
    std::map<int64_t, TroopHeroData> m_troopBuffs;
    std::unordered_map<std::string, FightActorData> m_unitBuffs;
    std::map<int64_t, Item> m_troopItems;
    Item m_superWeaponItem;
};

} // namespace varn
