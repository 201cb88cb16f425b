// What the messages of a battle show. One that names a unit without an actor, or a row that no table has, shows nothing.
#include "game/battleview/screen/BattleScreen.h"

#include "game/battle/input/BattleDefUtil.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/input/SkinUtils.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/battleview/effect/BattleSkillShow.h"
#include "game/battleview/effect/Bullet.h"
#include "game/battleview/effect/TransportUnit.h"
#include "game/battleview/hero/CliSkinManager.h"
#include "game/battleview/screen/BattleAniPlayer.h"
#include "game/battleview/screen/BattleLayouts.h"
#include "game/battleview/screen/BattleTriggerLine.h"
#include "game/config/ConfBattleEffect.h"
#include "game/config/ConfHeroUnit.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfWeapon.h"
#include "game/config/TemplateDataUtil.h"
#include "game/core/node/CSBAnimation.h"

#include <battle_events.pb.h>

namespace varn {

using BattleEffects::hasRoom;
using BattleEffects::mapPointOf;
using engine::Vec2;

namespace {

// These numbers are compared with trooptype in addTroop. Only the two helicopter kinds launch a
// transport there; ByItself, or a number that is not listed such as 3, launches nothing.
enum TransportKind { ByHelicopter = 1, ByItself = 2, BySeaHelicopter = 4 };

// What is the same for every shot.
SBulletShowData shotOf(const msg::SCFightAtk& message, const FightActor& attacker, const ConfWeapon& weapon, const SAttackInfo& attack)
{
    SBulletShowData shot;
    shot.weapon = message.weapon();
    shot.dmg = message.dmg();
    shot.attackMode = weapon.attackMode;
    shot.id = message.id();
    shot.atkId = message.atkid();
    shot.targetId = message.targetid();
    shot.hitAudio = attacker.getHitAudio();
    shot.time = message.time();
    shot.atkTopHeight = attacker.getTopHeight();
    // firePos is an offset from the attacker's position. attackOn does not set it itself but
    // leaves it to doAttack, so attackOn must have run before this line reads it.
    shot.startPos = attacker.position() + attack.firePos;
    shot.targetPos = attack.targetPos;
    return shot;
}

// Describes the attack and makes the attacker perform it at once, so call it exactly once for each
// shot. The returned attack is the one that went through doAttack, and shotOf builds the bullet
// from it.
SAttackInfo attackOn(const Vec2& point, bool inTheAir, FightActor& attacker, const ConfWeapon& weapon)
{
    SAttackInfo attack;
    attack.weapon = weapon.sn;
    attack.action = inTheAir ? SAttackInfo::kAtAir : SAttackInfo::kAtGround;
    attack.fireEffect = inTheAir ? weapon.fireEffect2 : weapon.fireEffect;
    attack.targetPos = point;
    attacker.doAttack(attack);
    return attack;
}

} // namespace

// ---- Arrivals

void BattleScreen::addFightUnit(const msg::DFightUnit& unit)
{
    // Room is tested before createActor, so that the manager is not asked for an actor that the
    // layer would not take.
    FightActor* actor = hasRoom(m_actorLayer) ? m_actors.createActor(unit) : nullptr;
    if (!actor) return;
    m_actorLayer->addChild(actor);
    // The order decides when several conditions hold: a sea unit takes its navy pose even if the
    // message also says hide.
    if (actor->isSeaUnit()) actor->doNavyInBattle();
    else if (unit.hide()) actor->doHide();
    else actor->doDefaultAction();
}

// Takes a grid point and converts it to the map. It returns false for a null transport or a full
// layer, and then the transport is neither started nor kept, so callers that store it must check
// first.
bool BattleScreen::launch(TransportUnit* transport, const Vec2& gridPoint)
{
    constexpr float kFlightTime = 2;
    if (!transport || !hasRoom(m_actorLayer)) return false;
    const BattleMapManager& map = *BattleMapManager::Instance();
    transport->start(mapPointOf(gridPoint), kFlightTime, map.getBGWidth(), map.getBGHeight());
    m_actorLayer->addChild(transport);
    // This list holds a counted reference besides the layer's own, so the pointer stays valid here
    // even after the node leaves the layer.
    m_transports.emplace_back(transport);
    return true;
}

void BattleScreen::addTroop(const msg::SCTroopAdd& message)
{
    if (!message.success()) return;
    // An explicit trooptype wins over isairunit. With trooptype 4 a sea helicopter comes whatever
    // isairunit says; without a trooptype, isairunit true gives ByItself, and no transport is
    // shown.
    const int32_t kind = message.has_trooptype() ? message.trooptype() : message.isairunit() ? ByItself : ByHelicopter;
    if (kind == ByHelicopter) launch(TroopCastAirplane::create(), {message.xpos(), message.ypos()});
    if (kind == BySeaHelicopter) launch(SeaTroopCastAirplane::create(), {message.xpos(), message.ypos()});
}

void BattleScreen::addNPCAttTroop(const msg::SCNpcTroopAdd& message)
{
    // The casts are needed because these coordinates are not floats, and a braced Vec2 refuses a
    // narrowing conversion.
    if (message.success()) launch(TroopCastAirplane::create(), {static_cast<float>(message.xpos()), static_cast<float>(message.ypos())});
}

void BattleScreen::addHeroUnitAdd(const msg::SCHeroUnitAdd& message)
{
    // A failed message yields a null row as well, so the one test below covers both a refusal and
    // an unknown herosn.
    const ConfHeroUnit* hero = message.success() ? rowOf<ConfHeroUnit>(message.herosn()) : nullptr;
    if (!hero) return;
    // The arrival runs at the play speed of the battle, where playOnce would otherwise use 1.
    playOnce(effectLayout(hero->droopAniSn), m_topLayer, mapPointOf({message.xpos(), message.ypos()}),
             BattleManager::Instance()->getPlaySpeed());
}

void BattleScreen::addSuperWeaponAdd(const msg::SCSuperWeaponAdd& message)
{
    if (!message.success()) return;
    const int32_t drop = BattleSuperWeaponUnit::GetDroopAniSn(message.sn(), message.star(), message.skinsn(), m_sea);
    playOnce(superWeaponLayout(drop), m_topLayer, mapPointOf({message.xpos(), message.ypos()}), BattleManager::Instance()->getPlaySpeed());
}

// ---- Shots

void BattleScreen::addAtk(const msg::SCFightAtk& message)
{
    FightActor* attacker = m_actors.getActor(message.atkid());
    const ConfWeapon* weapon = rowOf<ConfWeapon>(message.weapon());
    if (!attacker || !weapon) return;
    // This must come before the target lookup: for a bullet hit, targetid names a bullet, and
    // getActor is the wrong place to look for it.
    if (message.isbullethit() != 0) return addBulletHit(message, *attacker, *weapon);
    const FightActor* target = m_actors.getActor(message.targetid());
    if (!target) return;

    // From here the attacker has fired, even if addBullet then finds no room for the bullet.
    const SAttackInfo attack = attackOn(target->position(), target->isAirUnit(), *attacker, *weapon);
    SBulletShowData shot = shotOf(message, *attacker, *weapon, attack);
    // Heights and grid positions are filled in here and not in shotOf, because a shot at another
    // bullet has no target actor to take them from.
    shot.targetHeight = target->getHeight();
    shot.targetTopHeight = target->getTopHeight();
    shot.atkGridPos = attacker->getGridPos();
    shot.targetGridPos = target->getGridPos();
    // onShot needs a real bullet, so it is skipped when none was made. The splinters below do not
    // depend on that, as each asks for room by itself.
    if (Bullet* bullet = addBullet(shot)) onShot(*attacker, *bullet, *weapon, attack);
    if (!message.splash().empty()) addSplash(message, shot);
}

// The splinters fly from the target, one after the other.
void BattleScreen::addSplash(const msg::SCFightAtk& message, const SBulletShowData& shot)
{
    constexpr float kFirstDelay = 0.1f, kNextDelay = 0.05f;
    // The skin is looked up by the attacker's id from the original shot, since the splinter's copy
    // of that id is cleared below. Without skin data the damage is asked for with skin 0.
    const auto* skin = CliSkinManager::Instance()->getSkinData(shot.atkId);
    SBulletShowData splinter = shot;
    splinter.isSplash = true;
    splinter.dmg = static_cast<int32_t>(SkinUtils::GetWeaponScatteringDamage(shot.weapon, skin ? skin->skinSn : 0));
    // A splinter belongs to no attacker and follows no target; it has only the points set below.
    splinter.atkId = splinter.targetId = {};
    splinter.atkTopHeight = splinter.targetTopHeight = shot.targetHeight;
    // The splinters start at the target's height above its position: a target at (100, 200) with
    // height 30 sends them out from (100, 230).
    splinter.startPos = shot.targetPos + Vec2(0, shot.targetHeight);
    splinter.delay = kFirstDelay;
    for (const msg::DVector2& point : message.splash()) {
        // Each splinter needs an id of its own, because the copy still carries the id of the main
        // shot.
        splinter.id = BattleDefUtil::getStringID();
        splinter.targetPos = mapPointOf({point.x(), point.y()});
        addBullet(splinter);
        // The delay grows even when a splinter found no room, so the rest keep their rhythm: 0.1,
        // 0.15, 0.2 seconds and so on.
        splinter.delay += kNextDelay;
    }
}

// A shot at a shot meets it where that will be by then.
void BattleScreen::addBulletHit(const msg::SCFightAtk& message, FightActor& attacker, const ConfWeapon& weapon)
{
    const Bullet* prey = m_actors.getBullet(message.targetid());
    // If the prey is already gone we leave before attackOn, so the attacker does not fire at
    // nothing.
    if (!prey) return;
    // With false for inTheAir, attackOn picks kAtGround and the plain fireEffect, also for prey in
    // flight.
    const SAttackInfo attack = attackOn(prey->getNextTimePosition(message.time()), false, attacker, weapon);
    SBulletShowData shot = shotOf(message, attacker, weapon, attack);
    shot.isBulletHit = true;
    // The result is dropped on purpose of this path: onShot is called from addAtk alone, for shots
    // at units.
    addBullet(shot);
}

Bullet* BattleScreen::addBullet(const SBulletShowData& data)
{
    // Returns null both when the layer is full and when the manager makes no bullet, so callers
    // must test it before use.
    Bullet* bullet = hasRoom(m_actorLayer) ? m_actors.createBullet(data) : nullptr;
    if (bullet) m_actorLayer->addChild(bullet);
    return bullet;
}

// ---- What happens to one unit

void BattleScreen::addMove(const std::string& id, const std::vector<Vec2>& path)
{
    if (FightActor* actor = m_actors.getActor(id)) actor->doMove(path);
}

void BattleScreen::addStop(const std::string& id, const Vec2& point)
{
    if (FightActor* actor = m_actors.getActor(id)) actor->doWait(point);
}

void BattleScreen::addSpeedChange(const msg::SCFightMoveSpeedChg& message)
{
    FightActor* actor = m_actors.getActor(message.id());
    if (!actor) return;
    // Only a gain in speed gets the effect on the ground. A rate of zero or below still reaches
    // doSpeedChange, but without it.
    if (message.addrate() > 0) actor->addSkillMobilizeEffect(m_groundLayer);
    actor->doSpeedChange(message.speed(), message.addrate());
}

void BattleScreen::addDie(const msg::SCFightDie& message)
{
    // Unlike the hooks made by FORWARD, which drop a message without an actor, a death is handed
    // to the manager's message pool under the unit's id.
    if (FightActor* actor = m_actors.getActor(message.id())) actor->doDie();
    else m_actors.insertMsg2Pool(message.id(), MsgPoolType::Death, 0);
}

// Defines a hook that passes its message to the actor named by id(), or drops it if there is none.
// The call is pasted in as text and may use m for the message; its commas are harmless because
// they stand inside its own parentheses. The hook must also be declared in BattleScreen with the
// same message type.
#define FORWARD(hook, Message, call)                                    \
    void BattleScreen::hook(const msg::Message& m)                      \
    {                                                                   \
        if (FightActor* actor = m_actors.getActor(m.id())) actor->call; \
    }
// clang-format off
FORWARD(addImmobilize,            SCFightImmobilize,       doImmoblize())
FORWARD(addActive,                SCFightActive,           doActive())
FORWARD(addHpChange,              SCFightHpChg,            doHpChange(m.hp(), m.maxhp(), m.isown(), m.damagesource(), m.srcparam()))
FORWARD(addHurtRecovery,          SCFightHurtRecovery,     doHurtRecovery(m.hp()))
FORWARD(addRetreat,               SCFightUnitRetreat,      doRetreat())
FORWARD(addFlameBegin,            SCBattleFlameBegin,      doFlameBegin(m.weapon()))
FORWARD(addFlameEnd,              SCBattleFlameEnd,        doFlameEnd())
FORWARD(addFlamed,                SCBattleFlamed,          doBeFlamed(m.time()))
FORWARD(addPlaneTakeOff,          SCPlaneTakeOff,          doPlaneTakeOff({m.pos().x(), m.pos().y()}))
FORWARD(addPlaneLanding,          SCPlaneLanding,          doPlaneLanding(m.lefttime()))
FORWARD(addFightTransform,        SCFightTransform,        doTransform(m.itemsn()))
FORWARD(addFightTransformOver,    SCFightTransformOver,    doTransformOver())
FORWARD(addSuperWeaponSkillStart, SCSuperWeaponSkillStart, skillStart())
FORWARD(addSuperWeaponSkillEnd,   SCSuperWeaponSkillEnd,   skillEnd())
// clang-format on
#undef FORWARD

// ---- Effects and shows

void BattleScreen::addTriggerLineInfo(const msg::SCTriggerLineInfo& message) { m_triggerLines->playTriggerLineInfo(message); }
void BattleScreen::addBattleAniPlay(FightActor* actor, const ConfResCsb* row) { m_aniPlayer->playAni(actor, row); }

void BattleScreen::playOnce(const std::string& layout, engine::Node* layer, const Vec2& point, float speed)
{
    // An empty layout or a full layer plays nothing, so callers can pass on the result of a layout
    // lookup untested.
    if (!layout.empty() && hasRoom(layer)) CSBAnimationUtil::playAniOnce(layout, layer, point, true, speed);
}

void BattleScreen::showBattleEffect(const SEffectPlayInfo* effect)
{
    // The row is checked first so that getBattleEffect is asked only for effects that exist. The
    // depth comes from the effect's y and height, which places it among the actors on the same
    // layer.
    if (rowOf<ConfBattleEffect>(effect->name) && hasRoom(m_actorLayer))
        BattleEffects::playOnce(TemplateDataUtil::getBattleEffect(effect->name, 0), m_actorLayer, effect->position,
                                BattleEffects::depthAt(effect->position.y, effect->height));
}

void BattleScreen::showSkillFlag(const ConfSkill& skill, const Vec2& point)
{
    struct Flag {
        int32_t skillType;
        const char* layout;
    };
    constexpr Flag kFlags[] = {
        {SkillType::Bomb, "csd/battle/fight_skill_10000101.csb"},
        {SkillType::Mass, "csd/battle/fight_skill_20000201.csb"},
        {SkillType::Cure, "csd/battle/fight_health_cast.csb"},
        {SkillType::Mobilize, "csd/battle/fight_speed_cast.csb"},
    };
    // Searches the table by skillType. A type that is not in it, and so has no mark, ends at
    // std::end and plays nothing.
    const Flag* flag = std::ranges::find(kFlags, skill.skillType, &Flag::skillType);
    if (flag != std::end(kFlags)) playOnce(flag->layout, m_topLayer, point);
}

void BattleScreen::addSkillShow(const std::string& id, int32_t sn, int32_t, const Operations* operations)
{
    constexpr size_t kMostShows = 200; // each brings planes, bombs and fire of its own
    // operations must not be null, as it is read without a test. With 200 shows held, a further
    // one is dropped and not queued.
    if (operations->empty() || m_skillShows.size() >= kMostShows) return;
    BattleSkillShow* show = BattleSkillShowFactory::getSkillShow(BattleManager::Instance()->getType(), id, sn, m_hudHolder);
    if (!show) return;
    m_skillShows.emplace_back(show);
    // The three layers have the same type, so the compiler will not notice a swap: actors, top,
    // ground.
    show->start(m_actorLayer, m_topLayer, m_groundLayer, *operations);
}

// Aircraft leave by themselves.
void BattleScreen::showRetreat(const msg::SCFightRetreat* message)
{
    for (const msg::DRetreatTroop& leaving : message->troops()) {
        const BattleTroopInfo* troop = BattleManager::Instance()->getAtkTroopInfo(leaving.id());
        if (!troop || troop->air) continue;
        auto* airplane = TroopRetreatAirplane::create();
        // On failure the troop's earlier airplane keeps its entry and is not sent off, since
        // nothing has come to replace it.
        if (!launch(airplane, {leaving.bornx(), leaving.borny()})) continue;
        // A troop has one current airplane. If A is waiting and B is launched for the same troop,
        // B takes the entry and A leaves. The map holds weak pointers, so an airplane that is
        // already gone reads as null and is not called.
        if (const auto earlier = std::exchange(m_retreatAirplanes[leaving.id()], airplane)) earlier->leave();
    }
}

} // namespace varn
