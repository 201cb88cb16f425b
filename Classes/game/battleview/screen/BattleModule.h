// The screen of a live battle, on land and at sea, against waves and against the boss: the battlefield, and on top of
// it all that lets the player command. Touches are off until the base stands.
#pragma once

#include "game/battleview/screen/BattleScreen.h"

#include <battle_events.fwd.h>

namespace varn {

// Adds command to the battlefield of BattleScreen: the display takes the buttons, BattleCasting
// takes the taps on the map, and RetreatSigns shows who leaves. All three are made in init and
// live as long as the screen. The base decides what is a tap, a drag or a pinch and calls the
// overrides here, which pass it on to the casting.
class BattleCasting;
class BattleFaceItem;
class RetreatSigns;

class BattleModule : public BattleScreen {
public:
    // The type chooses the display.
    static BattleModule* create(ModuleType type);
    BattleFaceItem* getFaceItem() const { return m_face; }
    // Valid only after a successful init, which makes the object.
    const BattleCasting& casting() const { return *m_casting; }
    bool isTouchOn() const { return m_touchOn; }

    void initBattleInfo(const BattleInfo& info) override;
    void process(float dt) override;
    void onExit() override;
    bool goBack() override;

    void addBossFightUnit(const msg::DFightUnit& boss, const std::vector<const msg::DFightUnit*>& parts) override;
    void addSceneObjFightUnit(const msg::DFightUnit& unit);
    void addDie(const msg::SCFightDie& message) override;
    void addSuperWeaponAdd(const msg::SCSuperWeaponAdd& message) override;
    void addSuperWeaponSkillStart(const msg::SCSuperWeaponSkillStart& message) override;
    void addUnlockBeach() override;
    bool isLockBeach() const override { return m_beachLocked; }

protected:
    BattleModule();
    ~BattleModule() override;
    using BattleScreen::init;
    // Would hide the inherited init without the using line above.
    bool init(ModuleType type);

private:
    // Replaces the time that is left and does not add to it, so zero opens the screen at once.
    void lockTouches(float seconds) override { m_touchLock = seconds; }
    void showBattleEffect(const SEffectPlayInfo* effect) override;
    void showRetreat(const msg::SCFightRetreat* message) override;
    void onShot(FightActor& attacker, Bullet& bullet, const ConfWeapon& weapon, const SAttackInfo& attack) override;
    void playCutIn(int32_t animationSn);

    void listenToThePlayer();
    void setTouchOn(bool on);
    bool takesTouches() const override;
    bool forgetsTouchesAtTheEdge() const override { return true; }
    void onClick(const engine::Vec2& point) override;
    void onGuidedButton(int32_t kind, int32_t value);
    bool doETouchBegan(engine::Touch* touch, engine::Event* event) override;
    void doETouchMoved(engine::Touch* touch, engine::Event* event) override;
    void doETouchEnded(engine::Touch* touch, engine::Event* event) override;
    void doETouchCancelled(engine::Touch* touch, engine::Event* event) override;

    // ---- Skills that the player aims while they run; in BattleModuleAiming.cpp
    void listenToAiming();
    void beginBombRun(engine::Vec2 point);
    void endBombRun(const std::string& skillId);
    void showParticleAim(engine::Vec2 point);
    void moveParticleAim(engine::Vec2 worldPoint);
    void endParticle();

    engine::RefPtr<BattleFaceItem> m_face;
    engine::RefPtr<engine::Node> m_bossLayer;
    engine::RefPtr<engine::Node> m_sceneObjectLayer;
    std::unique_ptr<BattleCasting> m_casting;
    std::unique_ptr<RetreatSigns> m_retreatSigns;
    // The layer owns the mark. The weak pointer turns null if the mark goes away with it.
    engine::WeakPtr<engine::Node> m_particleAim;
    // Set from the first bomb run until one ends. A second bomb must not overwrite it with a zoom
    // already changed by the first.
    std::optional<float> m_zoomBeforeBombRun;
    float m_touchLock = 0; // seconds left
    // Starts as true so that the call in init is a real change and does switch the events off.
    bool m_touchOn = true;
    // Cleared by addUnlockBeach and not set again.
    bool m_beachLocked = true;
};

} // namespace varn
