// The body of one battle unit on the screen. It decides nothing: it walks the paths, aims at the targets and dies the
// death that the battle's messages give it. Each kind of unit has a class of its own, Regular...Actor.
//
// It has three directions, in degrees clockwise from up: the body looks where it walks, the first weapon at its
// target, the second with the body. Each turns towards its goal at the unit's turning speed.
#pragma once

#include "engine/node/Node.h"
#include "game/battle/map/PositionSynchro.h"
#include "game/battleview/actor/ActorEffects.h"
#include "game/battleview/actor/ActorOverlays.h"
#include "game/battleview/actor/BodyLook.h"
#include "game/battleview/actor/FightActorFSM.h"

#include <array>
#include <string>
#include <vector>

namespace varn::msg {
class DFightUnit;
} // namespace varn::msg

namespace varn {

class ActorAnimation;
struct BattleUnitAudio;
class ConfActor;
class FightActorHero;

struct SAttackInfo {
    static constexpr int kAtGround = 3, kAtAir = 4; // the body's two attack actions

    int32_t weapon = 0;
    std::string fireEffect;
    float angle = 0; // doAttack() writes it
    int action = kAtGround;
    engine::Vec2 targetPos; // on the map
    engine::Vec2 firePos;   // doAttack() writes it: the muzzle, from the actor's position
};

class FightActor : public engine::Node {
public:
    using Node::init;
    virtual bool init(const msg::DFightUnit& unit);
    virtual void process(float dt);
    // Leaves the scene and gives its effect nodes back.
    void remove();

    // ---- Who it is
    const std::string& getId() const { return m_id; }
    int32_t getType() const { return m_type; } // a UnitType
    int32_t getSn() const { return m_sn; }
    int32_t getSkinSn() const { return m_skinSn; }
    int32_t getGroupId() const { return m_groupId; }
    bool isAtker() const { return m_bAtker; }
    // Not on the side of the player who watches.
    bool isFoe() const;
    bool isHeroUnit() const { return m_bHeroUnit; }
    bool isSuperWeapon() const;
    bool isAirUnit() const;
    bool isSeaUnit() const;

    // ---- How it is
    bool isDead() const { return m_bDead; }
    // The manager takes it away in its next tick.
    bool isToBeRemoved() const { return m_bRemove; }
    int32_t getHp() const { return m_hp; }
    int32_t getMaxHp() const { return m_maxHp; }
    // 0 to 100, whatever the messages said.
    double getHpPercent() const;
    float getSpeed() const { return m_speed; }
    EFSMStateType getState() const { return m_fsm.state(); }
    bool isMoving() const { return m_synchro.state() == PositionSynchro::State::Moving; }
    ActorAnimation* getAnimation() const { return m_pAnimation; }
    std::string getHitAudio() const;

    // ---- Where it is. Heights are points above position().
    const engine::Vec2& getGridPos() const { return m_gridPos; }
    void setGridPosition(const engine::Vec2& gridPoint);
    float getHeight() const { return m_height; }
    void setHeight(float height);
    float getTopHeight() const;
    float getHPBarHeight() const;
    struct Footprint {
        int x = 0, y = 0, width = 0, height = 0; // cells
        uint8_t placeBits = 0;                   // none when it leaves its cells free
    };
    const Footprint& getFootprint() const { return m_footprint; }
    bool containGrid(int x, int y) const;
    bool containWorldPoint(const engine::Vec2& point) const;

    // ---- What the battle tells it. Points are those of the battle grid.
    virtual void doDefaultAction() { doWait(); }
    // A sea unit's way into the battle, in place of the last one.
    virtual void doNavyInBattle() {}
    void doHide() { enterState(EFSMStateType::Hide); }
    virtual void doWait();
    void doWait(const engine::Vec2& point);
    void doWait(float direction);
    virtual void doMove(const std::vector<engine::Vec2>& path);
    // An empty id for none.
    void doTargetChange(const std::string& id);
    virtual void doAttack(SAttackInfo& info);
    void doActive();
    void doImmoblize() { enterState(EFSMStateType::Immobilize); }
    virtual void doHpChange(int32_t hp, int32_t maxHp, bool isOwn, int32_t damageSource, int32_t srcParam);
    void doHurtRecovery(int32_t hp);
    void doSpeedChange(float speed, float addRate);
    void doFlameBegin(int32_t weapon);
    void doFlameEnd() { doWait(); }
    void doBeFlamed(float seconds);
    virtual void doDomeOpen();
    virtual void doPlaneTakeOff(const engine::Vec2&) {}
    virtual void doPlaneLanding(float) {}
    void doTransform(int32_t itemSn);
    void doTransformOver();
    // Only super weapons have a skill.
    virtual void skillStart() {}
    virtual void skillEnd() {}
    virtual void doDie();
    virtual void doRetreat();

    BodyLook& look() { return m_look; }

    // ---- What it shows beside its body
    ActorOverlays& overlays() { return m_overlays; }
    ActorEffects& effects() { return m_effects; }
    const ActorEffects& effects() const { return m_effects; }
    virtual void addSkillMobilizeEffect(engine::Node* groundLayer) { m_overlays.addSkillMobilizeEffect(groundLayer); }
    void setEffectNodesVisible(bool visible);
    virtual void setDirectionEnabled(bool enabled);

    // ---- For its state machine
    void act(int action);
    void stopWalking();
    virtual void doOpenCompleted() {}

    // One step towards the target by the shorter way.
    static float calculateDirection(float current, float target, float step);

protected:
    enum Layer { Body, Weapon1, Weapon2 };

    FightActor();
    ~FightActor() override;

    // The steps of init(), in their order.
    virtual void setData(const msg::DFightUnit& unit);
    virtual void initData(); // from the unit's row of ConfActor, and its skin
    virtual ActorAnimation* createAnimation();
    virtual void addAnimation();
    virtual void initHeroUnitData(const FightActorHero& hero);

    // What every unit with a row of ConfActor takes from it; null without one.
    const ConfActor* takeActorRow();
    void takeSkin(const ConfActor& row);
    void enterState(EFSMStateType state);
    // The picture in the colours of its side, as the player sees it.
    std::string inOwnColours(const std::string& animationId) const;
    void reloadBody(const std::string& animationId);
    // Heroes and super weapons do not sail in.
    void appearAtSea();
    void actionCallback(int action);
    virtual void onBodyTurned() {}
    virtual engine::Vec2 getFireOffsetPos() const { return {}; }
    void playSound(std::vector<std::string> BattleUnitAudio::* occasion) const;
    void reportLoss() const;
    void beginDying();
    void doRemoveForDeath();

    // What every tick reads stands first.
    FightActorFSM m_fsm;
    bool m_bDead = false;
    bool m_bRemove = false;
    PositionSynchro m_synchro{0};
    std::array<float, 3> m_direction{}, m_targetDirection{}; // by Layer
    float m_turnSpeed = 0;                                   // degrees a second
    float m_height = 0;
    engine::Vec2 m_gridPos;
    ActorAnimation* m_pAnimation = nullptr; // a descendant

    std::string m_id, m_troopId;
    int32_t m_type = 0, m_sn = 0, m_skinSn = 0, m_groupId = -1;
    bool m_bAtker = false;
    bool m_bSummoning = false;
    bool m_bHide = true;
    bool m_bHeroUnit = false;
    int32_t m_hp = 1, m_maxHp = 1;
    float m_speed = 0; // grid units a second
    int32_t m_weapon1 = 0, m_weapon2 = 0;
    int m_action = 0;
    Footprint m_footprint;
    std::string m_animationId, m_deathEffect;
    const BattleUnitAudio* m_pAudio = nullptr;

private:
    friend class ActorManager;

    void processSynchro(float dt);
    void processTargetWatch();
    void processDirection(float dt);
    void processSmokeEffect(float dt);
    void updateDepth();
    void fire(SAttackInfo& info);

    static constexpr size_t kNewPath = ~size_t{0};
    size_t m_legsLeft = kNewPath; // of its path, when the heading was last worked out
    std::string m_targetId;
    engine::WeakPtr<FightActor> m_target; // found by that id
    engine::Vec2 m_lineToTarget;          // from which the weapon's goal was worked out
    std::array<size_t, 2> m_firePoint{};  // the one that each weapon used last
    const ConfActor* m_smoking = nullptr; // the row of a unit that leaves a trail
    float m_smokeTimer = 0;
    bool m_filed = false; // the manager finds it by its id
    bool m_gone = false;

    BodyLook m_look{*this};
    ActorOverlays m_overlays{*this};
    ActorEffects m_effects{*this};
};

} // namespace varn
