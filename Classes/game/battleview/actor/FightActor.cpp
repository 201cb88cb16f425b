/*
 * Turns the orders given to an actor into movement, poses, sounds and effects. init() copies the
 * unit's data, then reads its config rows, and only then builds the animation, whose picture is
 * chosen from them. Later orders mostly change the state, the path or the target, and process()
 * carries these out tick by tick: it runs the state machine, moves along the path, turns the three
 * directions and updates what is shown beside the body. Once m_bDead is set most orders are
 * ignored, and m_bRemove then asks for the actor to be taken away.
 */
#include "game/battleview/actor/FightActor.h"

#include "engine/base/Log.h"
#include "game/animation/ActorAnimation.h"
#include "game/animation/FAnimation.h"
#include "game/battle/hero/HeroSkillUtils.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/input/BattleUtils.h"
#include "game/battle/trigger/TriggerTypes.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/actor/ActorManager.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/battleview/hero/CliHeroSkillManager.h"
#include "game/battleview/hero/CliSkinManager.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinLogicData.h"
#include "game/config/ConfHeroUnit.h"
#include "game/config/ConfHeroUnitStar.h"
#include "game/config/ConfTransformItem.h"
#include "game/config/ConfWeapon.h"
#include "game/config/TemplateDataUtil.h"
#include "game/core/base/CalculateUtil.h"

#include <battle_events.pb.h>

#include <algorithm>

namespace varn {

using engine::Vec2;
using BattleEffects::bounded;
using BattleEffects::heading;

namespace {

constexpr const char* kTransformTimer = "transform";

int boundedCell(int32_t cell) { return static_cast<int>(bounded(static_cast<float>(cell))); }

} // namespace

FightActor::FightActor() = default;
FightActor::~FightActor() = default;

// ---- Coming and going

bool FightActor::init(const msg::DFightUnit& unit)
{
    setData(unit);
    initData();
    // The speed is known only after initData(), and stopWalking() needs the grid position from
    // setData().
    m_synchro.setSpeed(m_speed);
    stopWalking();

    m_pAnimation = createAnimation();
    m_pAnimation->addAniCompleteListener([this](int action, int) { actionCallback(action); });
    m_direction.fill(m_pAnimation->getAngle());
    // Goal and direction start out equal, so the unit does not turn before something gives it a
    // new goal.
    m_targetDirection = m_direction;
    m_effects.addBottomAnchor();
    addAnimation();
    m_effects.addTopAnchor();
    // setData() only stored the point; this places the node on the map and sets its depth.
    setGridPosition(m_gridPos);

    m_effects.initEffectNode();
    m_bHeroUnit = CliHeroSkillManager::Instance()->isHeroUnit(m_id);
    if (m_bHeroUnit) initHeroUnitData(*CliHeroSkillManager::Instance()->getHeroUnitHeroData(m_id));
    return true;
}

void FightActor::setData(const msg::DFightUnit& unit)
{
    m_type = unit.type();
    m_id = unit.id();
    m_troopId = unit.troopid();
    m_groupId = unit.groupid();
    m_sn = unit.sn();
    m_skinSn = unit.skinsn();
    m_bAtker = unit.isatker();
    m_bSummoning = unit.issummoning();
    m_bHide = unit.hide();
    m_hp = unit.hp();
    m_maxHp = unit.maxhp();
    m_gridPos = bounded({unit.pos().x(), unit.pos().y()});
    m_footprint = {.x = boundedCell(unit.xgrid()), .y = boundedCell(unit.ygrid())};
    m_weapon1 = unit.weapon1();
    m_weapon2 = unit.weapon2();
    int32_t deathWeapon = 0;
    if (m_skinSn > 0) BattleUtils::GetSkinWeapon(m_sn, m_skinSn, m_weapon1, m_weapon2, deathWeapon);
}

// Null when there is no row for m_sn. The fields then keep their defaults: a turning speed of 0,
// which stops process() from turning the unit, no sounds, and a footprint without width that
// contains no cell.
const ConfActor* FightActor::takeActorRow()
{
    const auto* row = rowOf<ConfActor>(m_sn);
    if (!row) return nullptr;
    m_turnSpeed = static_cast<float>(row->turnSpeed);
    m_deathEffect = row->deathEffect;
    m_pAudio = &BattleManager::Instance()->getFUAudio(false, row->category, row->type);
    m_footprint.width = m_footprint.height = 1;
    // The row itself is kept, not a copy, so it has to outlive the actor.
    if (!row->smokeEffect.empty()) m_smoking = row;
    return row;
}

void FightActor::takeSkin(const ConfActor& row)
{
    const CliSkinManager& skins = *CliSkinManager::Instance();
    m_speed = static_cast<float>(row.runSpeed);
    if (const ConfActorSkinLogicData* skin = skins.getSkinCfg(m_id)) {
        // A skin's speed is added to the row's: 100 and 20 give 120.
        m_speed += static_cast<float>(skin->runSpeed);
        m_skinSn = skin->sn;
    }
    skins.getSkinBattleImage(m_id, m_animationId);
    if (m_animationId.empty()) m_animationId = row.battleImage;
}

void FightActor::initData()
{
    if (const ConfActor* row = takeActorRow()) takeSkin(*row);
}

ActorAnimation* FightActor::createAnimation() { return ActorAnimation::create(inOwnColours(m_animationId)); }
void FightActor::addAnimation() { addChild(m_pAnimation); }

// An attacking hero keeps his bar in view and gets his circle, whatever his star. For a defender
// both the hero's row and the star's row are needed, since the star says which categories get the
// sign.
void FightActor::initHeroUnitData(const FightActorHero& hero)
{
    const auto* marks = rowOf<ConfHeroUnit>(hero.getConfId());
    if (m_bAtker) {
        m_overlays.forceHpBar();
        if (marks) m_effects.playAniByCfgId(marks->atkCircleAni);
        return;
    }
    const ConfHeroUnitStar* star = HeroSkillUtils::getConfHeroUnitStar(hero.getConfId(), hero.getStar());
    const auto* row = rowOf<ConfActor>(m_sn);
    if (!marks || !star) return;
    const std::vector<int32_t>& categories = star->defEnableActorTypeList;
    // An empty list admits every category. With a filled one, a unit without a row gets no sign,
    // as its category is unknown.
    if (categories.empty() || (row && CalculateUtil::IsInVector(categories, row->category))) m_effects.playAniByCfgId(marks->defActorAni);
}

void FightActor::appearAtSea()
{
    constexpr float kOnGuard = 195;
    if (m_bHide) doHide();
    else doDefaultAction();
    if (m_bAtker) return;
    setVisible(true);
    // Only the goal is set, so the body swings round at its turning speed instead of jumping
    // there.
    m_targetDirection[Body] = kOnGuard;
}

void FightActor::remove()
{
    m_gone = true;
    m_overlays.removeFromGround();
    m_effects.release();
    // This comes last: nothing here may touch the actor once its parent has let go of it.
    removeFromParent();
}

void FightActor::doDie()
{
    constexpr float kLongestDeath = 2; // seconds
    // Makes a repeated order harmless, so that the loss is reported once.
    if (m_bDead) return;
    if (!m_bHeroUnit) reportLoss();
    beginDying();
    stopWalking();
    enterState(EFSMStateType::Death);
    playSound(&BattleUnitAudio::death);
    // The end of the death action normally asks for the removal through actionCallback(). The
    // timer does so for a body whose action does not report its end in time.
    scheduleOnce([this](float) { doRemoveForDeath(); }, kLongestDeath, "death");
}

// The troop's button counts its soldiers.
void FightActor::reportLoss() const
{
    const BattleInfo* info = BattleManager::Instance()->getBaseInfo();
    if (m_bAtker && !m_bSummoning && info) ResponderManager::dispatch(Event::TroopDestroyed, info->getTroopBuildingId(m_troopId));
}

void FightActor::beginDying()
{
    m_bDead = true;
    // Otherwise the timer of a running transformation could still give the dying unit a new body.
    doTransformOver();
    m_overlays.removeAllEffect();
    // Called directly, because setEffectNodesVisible() does nothing for a dead actor.
    m_effects.setVisible(false);
}

void FightActor::actionCallback(int action)
{
    if (action == ActorAction::DEATH) doRemoveForDeath();
    // Who shoots on the move would slide on in his last pose.
    else if ((action == ActorAction::ATTACK1 || action == ActorAction::ATTACK2) && isMoving() && !m_bDead) act(ActorAction::RUN);
}

void FightActor::doRemoveForDeath()
{
    m_bRemove = true;
    // Without a death effect there is no crash sound either.
    if (m_deathEffect.empty()) return;
    playSound(&BattleUnitAudio::crash);
    // The name is emptied as it is used: the action's end and the timer of doDie() may both come
    // here, and the second finds nothing to play.
    BattleEffects::ask(std::exchange(m_deathEffect, {}), position(), 0);
}

void FightActor::doRetreat()
{
    m_bRemove = true;
    if (m_bHeroUnit) ResponderManager::dispatch(Event::HeroUnitLeft, m_id);
}

// ---- Questions

bool FightActor::isFoe() const { return m_bAtker == BattleManager::Instance()->isDefender(); }
bool FightActor::isAirUnit() const { return isAirType(m_type); }
bool FightActor::isSeaUnit() const { return troopMaskOf(m_type) == TargetMask::Sea; }

bool FightActor::isSuperWeapon() const
{
    using namespace UnitType;
    return m_type == SuperVehicle || m_type == SuperAircraft || m_type == SuperShip || m_type == SuperSubmarine;
}

float FightActor::getTopHeight() const { return m_height + m_pAnimation->getWeaponHeight(); }
float FightActor::getHPBarHeight() const { return m_height + m_pAnimation->getHPHeight(); }
std::string FightActor::getHitAudio() const { return m_pAudio ? anySound(m_pAudio->hit) : std::string(); }
bool FightActor::containWorldPoint(const Vec2& point) const { return m_pAnimation->isWorldPointInHS(point); }
std::string FightActor::inOwnColours(const std::string& animationId) const { return ActorAnimation::idOfSide(animationId, isFoe()); }

bool FightActor::containGrid(int x, int y) const
{
    // The far edges are outside: with x 4 and width 2, cells 4 and 5 belong to it and 6 does not.
    return x >= m_footprint.x && x < m_footprint.x + m_footprint.width && y >= m_footprint.y && y < m_footprint.y + m_footprint.height;
}

// ---- The tick

void FightActor::process(float dt)
{
    // The state machine and the overlays go on after death; aiming and turning do not.
    m_fsm.exexuteState(*this);
    if (isMoving()) processSynchro(dt);
    // Follows the movement, so that the line to the target is measured from this tick's position.
    if (!m_bDead && m_turnSpeed > 0) {
        processTargetWatch();
        processDirection(dt);
    }
    m_overlays.process(dt);
    if (m_smoking) processSmokeEffect(dt);
    m_effects.process(dt);
}

void FightActor::processSynchro(float dt)
{
    const Vec2 before = position();
    m_synchro.process(dt);
    setGridPosition(m_synchro.getRealPosition());
    // One heading for each leg of the path: from single steps it would tremble with their rounding.
    if (position() != before && m_synchro.waypoints().size() != m_legsLeft) {
        // The number of waypoints left tells one leg from the next. doMove() sets m_legsLeft to
        // kNewPath, a count no path reaches, so a new path gets its heading at the first step even
        // if it has as many points as the old one.
        m_legsLeft = m_synchro.waypoints().size();
        // With no waypoint left, or one just where the actor stands, there is no line ahead, and
        // the step just made gives the heading.
        const Vec2 ahead = m_legsLeft > 0 ? BattleEffects::mapPointOf(m_synchro.waypoints().front()) - position() : Vec2();
        m_targetDirection[Body] = heading(ahead != Vec2() ? ahead : position() - before);
    }
    // The path may have ended in this very tick, and the actor must then leave its moving state.
    if (!isMoving()) doWait();
}

void FightActor::processTargetWatch()
{
    // An immobilized unit keeps its old goals and does not follow its target.
    if (getState() == EFSMStateType::Immobilize) return;
    // Looked up again when the target is gone or no longer filed with the manager. If the search
    // fails the id is dropped, so it is not repeated every tick, and the weapons go back to the
    // body's heading.
    if (!m_targetId.empty() && !(m_target && m_target->m_filed)) {
        m_target = ActorManager::Instance() ? ActorManager::Instance()->getActor(m_targetId) : nullptr;
        if (!m_target) m_targetId.clear();
    }
    if (m_targetId.empty()) {
        m_targetDirection[Weapon1] = m_targetDirection[Weapon2] = m_targetDirection[Body];
        return;
    }
    // The heading is worked out only when one of the two has moved against the other.
    if (const Vec2 line = m_target->position() - position(); line != m_lineToTarget) {
        m_lineToTarget = line;
        m_targetDirection[Weapon1] = heading(line);
    }
    // Standing, the whole body faces the target; on the move it keeps the heading of its path.
    if (!isMoving()) m_targetDirection[Body] = m_targetDirection[Weapon1];
}

void FightActor::processDirection(float dt)
{
    // Comparing floats exactly works here because calculateDirection() returns the target itself
    // on arrival.
    if (m_direction == m_targetDirection) return;
    const float bodyBefore = m_direction[Body];
    for (size_t i = 0; i < m_direction.size(); ++i)
        m_direction[i] = calculateDirection(m_direction[i], m_targetDirection[i], dt * m_turnSpeed);
    m_pAnimation->doFullyTurn(m_direction[Body], m_direction[Weapon1], m_direction[Weapon2]);
    if (m_direction[Body] != bodyBefore) onBodyTurned();
}

// Both angles must lie within one turn, as only one is corrected. From 350 to 10 with a step of
// 15, the difference of -340 becomes 20, the sum 365 becomes 5, and the next call is near enough
// to return 10.
float FightActor::calculateDirection(float current, float target, float step)
{
    float apart = target - current;
    if (std::fabs(apart) > 180) apart -= std::copysign(360.0f, apart);
    if (std::fabs(apart) <= step) return target;
    const float next = current + std::copysign(step, apart);
    return next < 0 ? next + 360 : next > 360 ? next - 360 : next;
}

void FightActor::processSmokeEffect(float dt)
{
    if (m_bDead || getState() != EFSMStateType::Move) return;
    m_smokeTimer += dt;
    if (m_smokeTimer <= m_smoking->smokeInterval) return;
    // The rest is carried over: with an interval of 1 and the timer at 1.25, 0.25 already counts
    // towards the next puff. A tick gives one puff at most.
    m_smokeTimer -= m_smoking->smokeInterval;
    BattleEffects::ask(m_smoking->smokeEffect, position() + Vec2(0, m_height), 0);
}

// ---- Place and look

void FightActor::setGridPosition(const Vec2& gridPoint)
{
    m_gridPos = bounded(gridPoint);
    setPosition(BattleEffects::mapPointOf(m_gridPos));
    updateDepth();
}

void FightActor::setHeight(float height)
{
    m_height = height;
    m_pAnimation->setHeight(height);
    updateDepth();
}

// Has to follow every change of the map position or the height, since the drawing order depends on
// both and the overlays on the ground do not move by themselves.
void FightActor::updateDepth()
{
    setLocalZ(BattleEffects::depthAt(position().y, m_height));
    m_overlays.follow();
}

void FightActor::act(int action)
{
    m_action = action;
    m_pAnimation->doAction(action);
}

void FightActor::stopWalking() { m_synchro.addStop(m_gridPos); }
void FightActor::setDirectionEnabled(bool enabled) { m_pAnimation->setDirectionEnabled(enabled); }

void FightActor::reloadBody(const std::string& animationId)
{
    m_pAnimation->reloadById(inOwnColours(animationId));
    m_look.apply();
}

void FightActor::setEffectNodesVisible(bool visible)
{
    // Keeps the effects that beginDying() has hidden from coming back.
    if (m_bDead) return;
    m_overlays.setVisible(visible);
    m_effects.setVisible(visible);
}

void FightActor::playSound(SoundNames BattleUnitAudio::* occasion) const
{
    if (m_pAudio) BattleEffects::playSound(anySound(m_pAudio->*occasion));
}

// Every change of state passes this gate, so an order that does nothing else, such as doHide(),
// needs no check for death of its own.
void FightActor::enterState(EFSMStateType state)
{
    // A plane that falls is dead without being in that state.
    if (!m_bDead || state == EFSMStateType::Death) m_fsm.enterState(*this, state);
}

// ---- Orders

void FightActor::doWait() { enterState(EFSMStateType::Wait); }

void FightActor::doWait(const Vec2& point)
{
    if (m_bDead) return;
    setGridPosition(point);
    doWait();
}

void FightActor::doWait(float direction)
{
    if (m_bDead) return;
    m_direction.fill(direction);
    m_targetDirection = m_direction;
    // With direction and goal equal, processDirection() finds nothing to do, so the animation has
    // to be turned here.
    m_pAnimation->doTurn(direction);
    doWait();
}

void FightActor::doMove(const std::vector<Vec2>& path)
{
    if (m_bDead) return;
    std::vector<Vec2> points = path;
    for (Vec2& point : points) point = bounded(point);
    m_synchro.addMove(points);
    m_legsLeft = kNewPath;
    enterState(EFSMStateType::Move);
}

// Only notes the id; processTargetWatch() finds the actor. If it is not there at that moment the
// id is dropped, and a new order is needed.
void FightActor::doTargetChange(const std::string& id)
{
    m_targetId = id;
    m_target = nullptr;
    m_lineToTarget = {};
}

void FightActor::doActive()
{
    enterState(EFSMStateType::Active);
    playSound(&BattleUnitAudio::activation);
}

void FightActor::doDomeOpen() { playSound(&BattleUnitAudio::open); }

void FightActor::doAttack(SAttackInfo& info)
{
    if (m_bDead) return;
    enterState(EFSMStateType::Attack);
    // Weapon 0 changes the state but aims and fires nothing.
    if (info.weapon == 0) return;
    // Needed before fire(), which chooses the muzzle flash by this angle.
    info.angle = heading(info.targetPos - position());
    if (info.weapon == m_weapon1) {
        // Asked for again after it has ended, an action would send the weapon to rest.
        m_pAnimation->doFullyAction(ActorAction::Keep, ActorAction::IDLE1, ActorAction::Keep);
        m_pAnimation->doAttakAction(info.action, info.angle, PartFlag::w1);
        // The weapon jumps to the angle of the shot. Its goal is untouched, so processDirection()
        // turns it on from here.
        m_direction[Weapon1] = info.angle;
        playSound(&BattleUnitAudio::weapon1Fire);
    } else if (info.weapon == m_weapon2) {
        playSound(&BattleUnitAudio::weapon2Fire);
    }
    fire(info);
}

// Several muzzles take turns.
void FightActor::fire(SAttackInfo& info)
{
    constexpr int kFlashZ = 100;
    // A weapon that is not m_weapon1 is treated as the second.
    const bool first = info.weapon == m_weapon1;
    std::vector<BindPointData> muzzles;
    m_pAnimation->getFirePoints(first ? PartFlag::w1 : PartFlag::w2, info.action, muzzles);
    if (muzzles.empty()) return;
    size_t& last = m_firePoint[first ? 0 : 1];
    // With three muzzles the index runs 1, 2, 0, 1. The check also brings it back into range when
    // another action has fewer muzzles than the last.
    last = last + 1 < muzzles.size() ? last + 1 : 0;
    const Vec2 muzzle(muzzles[last].x, muzzles[last].y);
    // Written before the effect is looked at, so the caller learns the muzzle even without a
    // flash. With no muzzles it stays as it was.
    info.firePos = muzzle + getFireOffsetPos();
    if (info.fireEffect.empty()) return;
    BattleEffects::playOnce(TemplateDataUtil::getBattleEffect(info.fireEffect, info.angle), m_pAnimation, muzzle, kFlashZ);
}

void FightActor::doHpChange(int32_t hp, int32_t maxHp, bool isOwn, int32_t damageSource, int32_t srcParam)
{
    // The overlay needs both values: the old one as an argument, the new one already in the actor.
    const int32_t previous = std::exchange(m_hp, hp);
    m_maxHp = maxHp;
    m_overlays.showHpChange(previous, isOwn);
    // srcParam is read as a TriggerEffectType only when the damage came from an effect.
    const bool reflected = DamageSource{damageSource} == DamageSource::Effect && TriggerEffectType{srcParam} == TriggerEffectType::COUNTER;
    if (reflected && m_type != UnitType::BossBody && m_type != UnitType::BossWeapon) m_effects.playActionHurtByCounter();
}

// 100.0 makes this a floating-point division: 1 of 3 gives 33.3, not 33. A maximum of 0 gives 0,
// and 120 of 100 gives 100.
double FightActor::getHpPercent() const { return m_maxHp > 0 ? std::clamp(m_hp * 100.0 / m_maxHp, 0.0, 100.0) : 0; }

// Plays the effect only; the hit points themselves change in doHpChange().
void FightActor::doHurtRecovery(int32_t hp)
{
    engine::log("hurt recover %d", hp);
    const auto* row = rowOf<ConfActor>(m_sn);
    if (row && !row->recoveryEffect.empty())
        BattleEffects::playOnce(TemplateDataUtil::getBattleEffect(row->recoveryEffect, 0), this)->setAAScale(0.6f);
}

void FightActor::doSpeedChange(float speed, float addRate)
{
    // A speed of 2 with a rate of 0.5 gives 3. A rate below -1 would turn the speed negative and
    // is held at 0.
    m_speed = std::max(bounded(speed * (addRate + 1)), 0.0f);
    m_synchro.setSpeed(m_speed);
    // A rate of 0 means that the boost is over, so its sign goes too.
    if (CalculateUtil::IsEqual(addRate, 0)) m_overlays.removeSkillMobilizeEffect();
}

void FightActor::doFlameBegin(int32_t weapon)
{
    if (m_bDead) return;
    enterState(EFSMStateType::Flame);
    const auto* row = rowOf<ConfWeapon>(weapon);
    // The unit stays in its flame state even without a row, but shows no jet and makes no sound.
    if (!row) return;
    if (!row->fireEffect.empty()) m_overlays.showFlameEffect(TemplateDataUtil::getBattleEffect(row->fireEffect, 0));
    playSound(&BattleUnitAudio::weapon1Fire);
}

void FightActor::doBeFlamed(float seconds)
{
    if (!m_bDead) m_overlays.burn(bounded(seconds));
}

void FightActor::doTransform(int32_t itemSn)
{
    const auto* step = rowOf<ConfTransformItem>(itemSn);
    if (!step || m_bDead) return;
    m_pAnimation->doAction(step->ani);
    if (!step->beforeImage.empty()) reloadBody(step->beforeImage);
    const auto finish = [this, step](float) {
        if (!step->afterImage.empty()) reloadBody(step->afterImage);
    };
    // The duration is in milliseconds: 2500 brings the second picture after 2.5 seconds. The timer
    // has a name so that doTransformOver() can stop it.
    scheduleOnce(finish, static_cast<float>(step->duration) / 1000, kTransformTimer);
}

// Cancels only the change that is still to come; a first picture already loaded stays.
void FightActor::doTransformOver() { unschedule(kTransformTimer); }

} // namespace varn
