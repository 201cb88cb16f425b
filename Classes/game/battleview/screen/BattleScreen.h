// The battlefield, as the live screen and the replay screen both show it: the map under its camera, the actors, their
// shots, the helicopters and the skill shows. It acts out what the controller plays to it, and decides nothing.
//
// On the map, from below: the ground, effects on the ground, the actors by their depth, effects above all.
// BattleScreen.cpp builds and ticks it, BattleScreenHooks.cpp has what the messages do.
#pragma once

#include "game/battleview/actor/ActorManager.h"
#include "game/battleview/control/FightModuleInterface.h"
#include "game/core/event/EventListeners.h"
#include "game/ui/BaseUIModule.h"

#include <battle_events.fwd.h>

#include <map>
#include <memory>

namespace varn {

class BattleAniPlayer;
class BattleCamera;
class BattleInfo;
class BattleSkillShow;
class BattleTriggerLine;
class ConfSkill;
class ConfWeapon;
class ParticleBeam;
class TransportUnit;
class TroopRetreatAirplane;
struct BattleSkillOperationInfo;
struct SAttackInfo;
struct SEffectPlayInfo;

class BattleScreen : public Listening<BaseUIModule>, public FightModuleInterface {
public:
    virtual void initBattleInfo(const BattleInfo& info);
    // In battle time.
    virtual void process(float dt) = 0;
    void remove() override;

    BattleCamera& camera() const { return *m_camera; }
    ActorManager& actors() { return m_actors; }
    engine::Node* groundLayer() const { return m_groundLayer; }
    engine::Node* actorLayer() const { return m_actorLayer; }
    engine::Node* topLayer() const { return m_topLayer; }
    // Plays a layout once at a point of the map.
    static void playOnce(const std::string& layout, engine::Node* layer, const engine::Vec2& point, float speed = 1);
    // Marks where a skill was sent, for the kinds that have such a mark.
    void showSkillFlag(const ConfSkill& skill, const engine::Vec2& point);

    void addFightUnit(const msg::DFightUnit& unit) override;
    void addTroop(const msg::SCTroopAdd& message) override;
    void addNPCAttTroop(const msg::SCNpcTroopAdd& message) override;
    void addHeroUnitAdd(const msg::SCHeroUnitAdd& message) override;
    void addMove(const std::string& id, const std::vector<engine::Vec2>& path) override;
    void addStop(const std::string& id, const engine::Vec2& point) override;
    void addAtk(const msg::SCFightAtk& message) override;
    void addImmobilize(const msg::SCFightImmobilize& message) override;
    void addActive(const msg::SCFightActive& message) override;
    void addHpChange(const msg::SCFightHpChg& message) override;
    void addHurtRecovery(const msg::SCFightHurtRecovery& message) override;
    void addSpeedChange(const msg::SCFightMoveSpeedChg& message) override;
    void addDie(const msg::SCFightDie& message) override;
    void addKillone(const msg::SCFightKillone&) override {}
    void addRetreat(const msg::SCFightUnitRetreat& message) override;
    void addFlameBegin(const msg::SCBattleFlameBegin& message) override;
    void addFlameEnd(const msg::SCBattleFlameEnd& message) override;
    void addFlamed(const msg::SCBattleFlamed& message) override;
    void addPlaneTakeOff(const msg::SCPlaneTakeOff& message) override;
    void addPlaneLanding(const msg::SCPlaneLanding& message) override;
    void addFightTransform(const msg::SCFightTransform& message) override;
    void addFightTransformOver(const msg::SCFightTransformOver& message) override;
    void addSuperWeaponAdd(const msg::SCSuperWeaponAdd& message) override;
    void addSuperWeaponSkillStart(const msg::SCSuperWeaponSkillStart& message) override;
    void addSuperWeaponSkillEnd(const msg::SCSuperWeaponSkillEnd& message) override;
    void addTriggerLineInfo(const msg::SCTriggerLineInfo& message) override;
    void addBattleAniPlay(FightActor* actor, const ConfResCsb* row) override;

protected:
    using Operations = std::vector<BattleSkillOperationInfo>;
    enum MapZ { CastAreaZ = 100010, GroundZ = 1000000, BossZ = 1000015, ActorZ = 1000020, TopZ = 1000050 };
    enum CanvasZ { RedLineZ = 2000000, TriggerLineZ = 2000001 };

    BattleScreen();
    ~BattleScreen() override;
    // False without a display.
    bool initScreen(engine::Node* face);
    engine::Node* addMapLayer(int z);
    void processTransportsAndShows(float dt);
    void processLinesAndAnimations(float dt);

    // ---- Where the two screens differ
    // For so many seconds of the battle.
    virtual void lockTouches(float) {}
    virtual void showBattleEffect(const SEffectPlayInfo* effect);
    virtual void addSkillShow(const std::string& id, int32_t sn, int32_t nextCost, const Operations* operations);
    virtual void showRetreat(const msg::SCFightRetreat* message);
    virtual void onShot(FightActor&, Bullet&, const ConfWeapon&, const SAttackInfo&) {}
    virtual bool takesTouches() const { return true; }
    virtual bool forgetsTouchesAtTheEdge() const { return false; }
    virtual void onClick(const engine::Vec2&) {}

    // One finger drags and taps, two pinch.
    void doMultiTouchesBegan(const Touches& touches, engine::Event* event) override;
    void doMultiTouchesMoved(const Touches& touches, engine::Event* event) override;
    void doMultiTouchesEnded(const Touches& touches, engine::Event* event) override;
    void doMultiTouchesCancelled(const Touches& touches, engine::Event* event) override;
    bool doETouchBegan(engine::Touch* touch, engine::Event* event) override;
    void doETouchMoved(engine::Touch* touch, engine::Event* event) override;
    void doETouchEnded(engine::Touch* touch, engine::Event* event) override;
    void doETouchCancelled(engine::Touch* touch, engine::Event* event) override;
    void cancelTouches();

    ActorManager m_actors;
    // All below this node.
    engine::RefPtr<engine::Node> m_hudHolder;
    engine::RefPtr<BattleCamera> m_camera;
    engine::RefPtr<engine::Node> m_groundLayer;
    engine::RefPtr<engine::Node> m_actorLayer;
    engine::RefPtr<engine::Node> m_topLayer;
    std::unique_ptr<ParticleBeam> m_beam;
    bool m_sea = false;
    bool m_clickCandidate = false;

private:
    void createBg();
    void listenToTheBattle();
    void onBattleBegins(int32_t guide, const msg::SCFightBegin* message);
    void setUnlockArea();
    void showStartAction();
    void updateTouchMode(engine::Event* event);
    bool launch(TransportUnit* transport, const engine::Vec2& gridPoint);
    void addBulletHit(const msg::SCFightAtk& message, FightActor& attacker, const ConfWeapon& weapon);
    void addSplash(const msg::SCFightAtk& message, const SBulletShowData& shot);
    Bullet* addBullet(const SBulletShowData& data);

    engine::RefPtr<engine::Node> m_background;
    std::vector<engine::RefPtr<TransportUnit>> m_transports;
    std::map<std::string, engine::WeakPtr<TroopRetreatAirplane>> m_retreatAirplanes; // by troop
    std::vector<engine::RefPtr<BattleSkillShow>> m_skillShows;
    std::unique_ptr<BattleTriggerLine> m_triggerLines;
    std::unique_ptr<BattleAniPlayer> m_aniPlayer;
    engine::Vec2 m_pressPoint;
};

} // namespace varn
