/*
 * Builds the live battle on top of the shared battlefield, ticks it, and shares each finger
 * between the map and the casting. In a frame the actors move first, then transports and shows,
 * the camera, the casting, the beam, and at last the lines and animations. A finger passes two
 * gates: m_touchOn switches the events of the screen and its display, while takesTouches is asked
 * again for each new touch, each move and each frame. Messages about deaths, super weapons and
 * retreats go through the base method first, and the live battle then adds its shake, pause,
 * cut-in or signs.
 */
#include "game/battleview/screen/BattleModule.h"

#include "engine/node/Skeleton.h"
#include "game/animation/FAnimation.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/battleview/effect/Bullet.h"
#include "game/battleview/hud/BattleFaceItem.h"
#include "game/battleview/screen/BattleCamera.h"
#include "game/battleview/screen/BattleCastArea.h"
#include "game/battleview/screen/BattleCasting.h"
#include "game/battleview/screen/BattleLayouts.h"
#include "game/battleview/screen/ParticleBeam.h"
#include "game/battleview/screen/RetreatSigns.h"
#include "game/config/ConfGuide.h"
#include "game/config/ConfWeapon.h"
#include "game/config/ModuleId.h"
#include "game/config/TemplateDataUtil.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/CSBAnimation.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/SettingModel.h"
#include "game/model/Tutorial.h"
#include "game/ui/ModuleFactory.h"

#include <battle_events.pb.h>

namespace varn {

using engine::Vec2;

MODULE(BattleModule, ModuleId::Battle, ModuleId::SeaBattle, ModuleId::NpcBattle, ModuleId::BossBattle)

BattleModule::BattleModule() = default;
// Does nothing when touches are already on. That also covers a screen whose initScreen failed:
// m_touchOn still has its initial true, so a null m_face is not touched.
BattleModule::~BattleModule() { setTouchOn(true); }

BattleModule* BattleModule::create(ModuleType type)
{
    auto* screen = new BattleModule();
    // Handed to the pool before init, so a screen whose init fails needs no delete: the pool lets
    // go of it.
    screen->autorelease();
    screen->setModuleType(type);
    return screen->init(type) ? screen : nullptr;
}

// initScreen comes before the rest, because addMapLayer, m_camera and m_topLayer exist only after
// it. The casting must be made before listenToThePlayer, which calls it.
bool BattleModule::init(ModuleType type)
{
    m_face = BattleFaceItemFactory::getFace(type);
    if (!initScreen(m_face)) return false;
    m_bossLayer = addMapLayer(BossZ);
    m_sceneObjectLayer = addMapLayer(ActorZ);
    auto* castArea = BattleCastArea::create();
    m_camera->mapRoot()->addChild(castArea, CastAreaZ);
    auto* redLines = engine::DrawNode::create();
    m_topLayer->addChild(redLines, RedLineZ);
    m_casting = std::make_unique<BattleCasting>(*this, castArea, redLines);
    m_retreatSigns = std::make_unique<RetreatSigns>(m_topLayer);

    m_events.listen(Event::SuperWeaponLeft, m_retreatSigns.get(), &RetreatSigns::superWeaponLeaves);
    m_events.listen(Event::HeroUnitLeft, m_retreatSigns.get(), &RetreatSigns::heroLeaves);
    listenToThePlayer();
    listenToAiming();
    // Comes last so that the children added above are switched off too.
    setTouchOn(false);
    return true;
}

void BattleModule::initBattleInfo(const BattleInfo& info)
{
    m_face->updateUI(info);
    if (info.battleType == BattleType::NpcAttack) m_camera->setZoom(m_camera->minZoom());
    BattleScreen::initBattleInfo(info);
}

// The touch lock counts down in battle time, so it stands still whenever this is not called. Two
// seconds of lock at 0.05 a frame last about forty frames.
void BattleModule::process(float dt)
{
    m_face->process(dt);
    // The event starts the short delay after which listenToThePlayer turns the touches on.
    if (m_actors.process(dt)) ResponderManager::dispatch(Event::BattleBaseStands);
    // Asked after the actors and the event, since either may have led out of the battle.
    if (hasLeft()) return;
    processTransportsAndShows(dt);
    m_camera->advance(dt);
    m_touchLock -= dt;
    if (!takesTouches()) cancelTouches(); // a finger that still rests would go on dropping troops
    m_casting->process(dt);
    m_beam->process(dt);
    processLinesAndAnimations(dt);
}

// The display may have switched off the touches of the whole game.
void BattleModule::onExit()
{
    setTouchOn(true);
    BattleScreen::onExit();
}

// ---- What only a live battle shows

void BattleModule::addBossFightUnit(const msg::DFightUnit& boss, const std::vector<const msg::DFightUnit*>& parts)
{
    // Without an actor for the body the parts are still added. The body goes on its own layer, the
    // parts go among the ordinary actors.
    if (FightActor* body = m_actors.createActor(boss)) {
        m_bossLayer->addChild(body);
        body->doDefaultAction();
        body->overlays().setHurtLabelEnable(true);
        body->overlays().setNoHpBar(true);
    }
    for (const msg::DFightUnit* part : parts) {
        FightActor* actor = m_actors.createActor(*part);
        if (!actor) continue;
        m_actorLayer->addChild(actor);
        actor->doDefaultAction();
    }
}

void BattleModule::addSceneObjFightUnit(const msg::DFightUnit& unit)
{
    FightActor* actor = m_actors.createActor(unit);
    if (!actor) return;
    m_sceneObjectLayer->addChild(actor);
    if (unit.hide()) actor->doHide();
    else actor->doDefaultAction();
}

// A shot of the boss comes from behind its weapon when the muzzle is high up on it.
void BattleModule::onShot(FightActor& attacker, Bullet& bullet, const ConfWeapon& weapon, const SAttackInfo& attack)
{
    // With the health bar at 200, a muzzle at 260 puts the bullet one step behind the weapon, and
    // a muzzle at 150 puts it on top.
    if (attacker.getType() != UnitType::BossWeapon) return;
    if (attack.firePos.y > attacker.getHPBarHeight()) bullet.setFixedZOrder(attacker.localZ() - 1);
    else DisplayUtil::setToTop(&bullet);
    const std::string flash = TemplateDataUtil::getBattleEffect(weapon.topFireEffect, attack.angle);
    if (!flash.empty()) DisplayUtil::setToTop(BattleEffects::playOnce(flash, &bullet));
}

// The actor is looked up only after the base has handled the death, and may be missing by then.
// Only a super weapon of the attacker raises the event.
void BattleModule::addDie(const msg::SCFightDie& message)
{
    BattleScreen::addDie(message);
    const FightActor* actor = m_actors.getActor(message.id());
    if (actor && actor->isSuperWeapon() && actor->isAtker()) ResponderManager::dispatch(Event::SuperWeaponDestroyed);
}

// A drop that the server refused shakes nothing, nor does a weapon for which IsDroopShake says no.
void BattleModule::addSuperWeaponAdd(const msg::SCSuperWeaponAdd& message)
{
    BattleScreen::addSuperWeaponAdd(message);
    if (!message.success() || !BattleSuperWeaponUnit::IsDroopShake(message.sn(), message.star(), message.skinsn())) return;
    ScreenShakeInfo shake;
    BattleSuperWeaponUnit::GetShakeInfo(message.sn(), message.star(), message.skinsn(), shake);
    m_camera->addScreenShake(shake);
}

// Pause and cut-in belong to the attacker's super weapon alone. Without a running server neither
// happens, though the base has already shown the start of the skill.
void BattleModule::addSuperWeaponSkillStart(const msg::SCSuperWeaponSkillStart& message)
{
    BattleScreen::addSuperWeaponSkillStart(message);
    FightServer* server = FightServer::Instance();
    if (!message.isatker() || !server) return;
    server->CSBattlePause(BattleSuperWeaponUnit::GetSkillPauseDuration(message.sn(), message.star(), message.skinsn()));
    playCutIn(BattleSuperWeaponUnit::GetSkillBattleAniSn(message.sn(), message.star(), message.skinsn()));
}

// The layout plays even when the row names no node for a figure. With one, the skeleton is hung on
// that node, which is looked up below the first child of the cut-in.
void BattleModule::playCutIn(int32_t animationSn)
{
    const ConfSuperWeaponCsb* row = rowOf<ConfSuperWeaponCsb>(animationSn);
    engine::Node* cutIn = row ? CSBAnimationUtil::playAniOnce(superWeaponLayout(animationSn), m_hudHolder, true, 1) : nullptr;
    if (!cutIn) return;
    ViewSizeManager::onResizeWindow(cutIn);
    if (row->spineToCsbNode.empty()) return;
    auto* figure = engine::Skeleton::create("spine/" + row->spineName + "/" + row->spineName);
    figure->setAnimation(0, row->spineAniName, row->spineIsLoop);
    DisplayUtil::AddChildToNode(cutIn->children().front(), row->spineToCsbNode, figure);
}

void BattleModule::addUnlockBeach()
{
    m_beachLocked = false;
    m_face->doUnlockBeach();
}

void BattleModule::showBattleEffect(const SEffectPlayInfo* effect)
{
    // The player's setting is asked for each effect, so a change in the middle of a battle counts
    // from the next one.
    if (SettingModel::Instance()->isBattleEff()) BattleScreen::showBattleEffect(effect);
}

void BattleModule::showRetreat(const msg::SCFightRetreat* message)
{
    BattleScreen::showRetreat(message);
    // At sea only the heroes get their sign.
    if (!m_sea) m_retreatSigns->showForSuperWeapon(*message);
    m_retreatSigns->showForHeroes();
}

// ---- The player, and the tutorial in his place

void BattleModule::listenToThePlayer()
{
    constexpr float kTouchDelay = 0.3f, kGuidedMoveTime = 0.5f;
    m_casting->listenWith(m_events);
    m_events.listen(Event::BattleBaseStands, [this] { scheduleOnce([this](float) { setTouchOn(true); }, kTouchDelay, "DelayInit"); });
    m_events.listen(Event::GuidedBattleButton, this, &BattleModule::onGuidedButton);
    // A guided tap goes straight to onClick and so passes neither m_touchOn nor takesTouches. Only
    // a hidden display stops it.
    m_events.listen(Event::GuidedBattleTap, this, &BattleModule::onClick);
    m_events.listen(Event::GuidedCameraMove,
                    [this](int32_t x, int32_t y, Vec2 point) { m_camera->doAutoMove(x, y, point, kGuidedMoveTime); });
}

// For the two index kinds the value is a position on the display, for SkillByType it is a skill
// type. Other kinds are ignored.
void BattleModule::onGuidedButton(int32_t kind, int32_t value)
{
    enum { SkillByIndex = 12, TroopByIndex = 14, SkillByType = 106 };
    if (kind == SkillByIndex) m_face->doSkillClick(value);
    if (kind == TroopByIndex) m_face->doTroopClick(value);
    if (kind == SkillByType) m_face->doSkillTypeClick(value);
}

// std::exchange stores the new state and returns the old one, so a repeated call ends here.
// Events, children and display are switched together and cannot drift apart.
void BattleModule::setTouchOn(bool on)
{
    if (std::exchange(m_touchOn, on) == on) return;
    setEventEnabled(on);
    setChildrenEventEnabled(on);
    m_face->setEnableTouch(on);
}

// Blocks while seconds are left on the lock, or while the tutorial leads with a step that has
// lockScreen set and isLockBattle not set. With both set the touches come through.
bool BattleModule::takesTouches() const
{
    const ConfGuide* step = Tutorial::leads() ? Tutorial::step() : nullptr;
    return m_touchLock <= 0 && !(step && step->lockScreen && !step->isLockBattle);
}

// While a skill is aimed the display is hidden, and what has been chosen on it waits.
void BattleModule::onClick(const Vec2& point)
{
    if (m_face->isVisible()) m_casting->onClick(point);
}

// The question about the retreat goes first, then what has been chosen, then the battle.
bool BattleModule::goBack()
{
    // Each && goes on only if the one before did not use up the key, so the question comes only
    // when no tap was taken and nothing was chosen. The key counts as handled even while touches
    // are off.
    if (m_touchOn && m_face->isVisible() && !m_face->takeBackTap() && !m_casting->letGo())
        m_face->askToGiveUp(BattleFaceItem::AskedBy::Key);
    return true;
}

bool BattleModule::doETouchBegan(engine::Touch* touch, engine::Event* event)
{
    // Also reached when a pinch ends and one finger stays down, so that finger counts as a new
    // press for the casting.
    if (m_face->isVisible()) m_casting->onPress(touch->location());
    return BattleScreen::doETouchBegan(touch, event);
}

void BattleModule::doETouchMoved(engine::Touch* touch, engine::Event* event)
{
    // While troops are dropped the base is left out: the map stands still, and the distance that
    // would rule out a tap is not measured. The hold is asked before onMove, so a change made
    // there counts from the next move.
    if (!m_casting->isContinuous()) BattleScreen::doETouchMoved(touch, event);
    m_casting->onMove(touch->location());
}

// The base goes first because it may raise onClick, and the casting must still find its hold then.
// onRelease clears it afterwards.
void BattleModule::doETouchEnded(engine::Touch* touch, engine::Event* event)
{
    BattleScreen::doETouchEnded(touch, event);
    m_casting->onRelease();
}

// Also reached when a second finger turns the touch into a pinch, which ends the dropping of
// troops.
void BattleModule::doETouchCancelled(engine::Touch* touch, engine::Event* event)
{
    BattleScreen::doETouchCancelled(touch, event);
    m_casting->onRelease();
}

} // namespace varn
