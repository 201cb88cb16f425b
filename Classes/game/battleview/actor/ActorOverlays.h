// The fixed displays of a battle actor: its bar, lost hit points, buff icons, and the signs that it is healed, sped up,
// stunned or on fire. Each is made when it is first needed, since most actors never need most of them.
#pragma once

#include "engine/node/Node.h"

#include <array>
#include <string>
#include <vector>

namespace varn {

class BattleHitPointBar;
class BattleHurtLabel;
class FightActor;

class ActorOverlays {
public:
    explicit ActorOverlays(FightActor& actor);
    ~ActorOverlays();

    void process(float dt)
    {
        if (m_hpBarTimer > 0 || m_burnTimer > 0) processTimers(dt);
    }
    // Those that lie on the ground follow the actor, the bar follows its height.
    void follow();
    void setVisible(bool visible);
    // At its death.
    void removeAllEffect();
    // When it leaves: what lies in other layers goes with it.
    void removeFromGround();

    void setHpBarKind(int kind) { m_hpBarKind = kind; }
    void setNoHpBar(bool none) { m_bNoHpBar = none; }
    void forceHpBar();
    // Null before the first change.
    BattleHitPointBar* getHpBar() const { return m_pHpBar; }
    // The actor has its new hit points already. `isOwn`: the change is its own doing, not a healer's.
    void showHpChange(int32_t previousHp, bool isOwn);
    void setHurtLabelEnable(bool enabled);

    void setBuffOffset(const engine::Vec2& offset);
    void updateBuffList(const std::vector<std::string>& images);

    void addSkillCureEffect(engine::Node* groundLayer);
    void removeSkillCureEffect() { drop(Cure); }
    void addSkillMobilizeEffect(engine::Node* groundLayer);
    void addAirMobilizeEffect(float height);
    void removeSkillMobilizeEffect();
    void showImmoblizeEffect();
    void removeImmoblizeEffect();
    void burn(float seconds);
    // The jet of its own flame thrower.
    void showFlameEffect(const std::string& frames);
    void removeFlameEffect();

    void playDebugOn();
    void playDebugOff();

private:
    enum Sign { Cure, Mobilize, AirMobilize, HpPlus, Stun, Burn, Buffs, SignCount };

    void processTimers(float dt);
    void createBloodBar();
    void updateHpBarVisible();
    void popLoss(int64_t loss);
    void addHpPlusEfect();
    // Null when it is there already.
    engine::Node* show(Sign sign, const char* layout, engine::Node* parent);
    void drop(Sign sign);

    float m_hpBarTimer = 0; // seconds until the bar hides
    float m_burnTimer = 0;
    FightActor& m_actor;
    BattleHitPointBar* m_pHpBar = nullptr; // the actor's child
    int m_hpBarKind = 1;
    bool m_bNoHpBar = false;
    bool m_hpBarForced = false; // it does not hide
    bool m_visible = true;
    bool m_hasBuffs = false; // its kind of unit shows them
    engine::Vec2 m_buffOffset;
    std::array<engine::WeakPtr<engine::Node>, SignCount> m_signs;
    engine::WeakPtr<engine::Node> m_flame, m_debugMarker;
    std::vector<engine::RefPtr<BattleHurtLabel>> m_hurtLabels;
};

} // namespace varn
