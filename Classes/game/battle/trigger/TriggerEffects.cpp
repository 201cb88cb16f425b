// What each effect type does to its target. Instant effects act on the unit; lasting ones go into its buff store, some
// with more to do at their start.
#include "game/battle/trigger/TriggerUtil.h"

#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/trigger/TriggerItem.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/battle/units/FightUnitManager.h"
#include "game/config/ConfTrigger.h"
#include "game/config/ConfTriggerEffect.h"

#include <cmath>

namespace varn {

namespace {

using Type = TriggerEffectType;
using Use = TriggerUtil::Application;

// Goes through hurt() as a plain amount of damage, and still fits an int32_t.
constexpr int32_t kDeadly = 999999999;

// "param1" of HP and HP_MAXHP: what the value is a share of.
enum OwnHp : int32_t { OfMaxHp = 11, OfHp = 12 };
// "param2" of SHIELD_PER and HP_PER: the same. The target is the unit that the trigger's unit last attacked.
enum Base : int32_t { BulletDamage = 999001, TriggerMaxHp = 999002, TriggerHp = 999003, TargetMaxHp = 999004, TargetHp = 999005 };
// "param2" of FORCE_PUSH: what the unit is pushed away from.
enum PushOrigin : int32_t { FromTriggerUnit = 123900, FromTarget = 123901 };

// What the buff store answered. Work that belongs to the start of an effect, such as changing camp
// or linking a taunter, hangs on New, so that a second entry of the same type does not do it
// again.
enum class Outcome { Refused, Added, New };

// Enters the effect in the unit's store and turns its two answers into one. isNew has a meaning
// only if the store did not refuse, so the refusal is tested first.
Outcome TriggerEffectCommon(const Use& use)
{
    bool isNew = false;
    if (!use.unit->buffData->doTriggerEffect(use.effect, use.now, isNew)) return Outcome::Refused;
    return isNew ? Outcome::New : Outcome::Added;
}

// For callers that don't care whether the type was already running: a further entry is as good as
// the first.
bool TriggerEffectLasting(const Use& use) { return TriggerEffectCommon(use) != Outcome::Refused; }

// Damage below 0 heals; the handlers for gains rely on that and pass the negated gain. The
// trigger's unit is named as the source by its id, so the unit itself need not exist any more.
void hurt(const Use& use, int32_t damage, bool direct = false)
{
    use.unit->hurt(damage, DamageSource::Effect, use.effect.triggerEffectType, use.item.getUnitId(), 0, direct);
}

// Multiplied into an amount to give it its direction. Handlers that reckon in losses negate it.
double signOf(const Use& use) { return use.effect.incOrDec.getVal(); }

// Signed: above 0 the unit gains.
int32_t shareOfOwnHp(const Use& use)
{
    // Any "param1" other than the two named gives a base of 0, so the effect changes nothing and
    // counts as failed. The share is truncated before the sign is applied, so a gain and a loss of
    // the same size match, unlike in shareOfBase().
    const FightUnitData& unit = *use.unit->data;
    const double base = use.effect.param1 == OfMaxHp ? unit.maxHp : use.effect.param1 == OfHp ? unit.hp : 0;
    return truncated(signOf(use) * truncated(base * use.effect.value.getVal() / kWhole));
}

// With "param3" a trigger that has seen no attack reckons one of weapon number "param4".
int32_t bulletDamage(const Use& use)
{
    const FightUnit* shooter = use.item.getUnit();
    // A damage already known from an attack is kept; the reckoning needs a shooter that still
    // exists.
    if (use.item.getBulletDamage() == 0 && use.effect.param3 == 1 && shooter) {
        const auto number = static_cast<size_t>(use.effect.param4.getVal());
        // A number beyond the unit's weapons gives weapon sn 0. A negative "param4" ends there
        // too, as the cast makes it huge.
        const int32_t weaponSn = number < shooter->getWeapons().size() ? shooter->getWeapons()[number].getWeapon() : 0;
        // Stored in the item, so later effects and targets of this trigger take the same damage
        // instead of reckoning their own.
        use.item.setBulletDamage(FightUnitManager::damageCal(*shooter, *use.unit, weaponSn).damage);
    }
    return use.item.getBulletDamage();
}

int32_t baseOf(const Use& use)
{
    // The hit points are read when the effect is applied, not when the trigger was accepted. An
    // unknown "param2" gives 0, and a share of 0 makes the effect fail.
    switch (use.effect.param2.getVal()) {
    case BulletDamage: return bulletDamage(use);
    case TriggerMaxHp: return use.item.getTriggerUnitMaxHp();
    case TriggerHp: return use.item.getTriggerUnitCurHp();
    case TargetMaxHp: return use.item.getTargetUnitMaxHp();
    case TargetHp: return use.item.getTargetUnitCurHp();
    default: return 0;
    }
}

// Rounded down, so a loss and a gain of the same size may differ by one.
int32_t shareOfBase(const Use& use, double sign) { return truncated(std::floor(sign * baseOf(use) * use.effect.value.getVal() / kWhole)); }

bool TriggerEffectHp(const Use& use)
{
    // hurt() counts losses, so the gain is negated. A share that comes to 0 is reported as failed
    // and does not touch the unit.
    const int32_t gain = shareOfOwnHp(use);
    if (gain != 0) hurt(use, truncated(-static_cast<double>(gain)));
    return gain != 0;
}

bool TriggerEffectMaxHp(const Use& use)
{
    // Held as a double, so that neither the sum nor the negation can overflow an int32_t before
    // truncated() gets it.
    const double gain = shareOfOwnHp(use);
    if (gain == 0) return false;
    // The maximum moves before the hit points, so hurt() already works against the new one.
    use.unit->setMaxHp(truncated(use.unit->data->maxHp + gain));
    hurt(use, truncated(-gain));
    return true;
}

// With "param1" the greatest hit points follow.
bool loseHp(const Use& use, int32_t loss)
{
    // A loss below 0 is a gain: it heals, and with "param1" it raises the maximum by the same
    // amount.
    if (loss == 0) return false;
    hurt(use, loss);
    if (use.effect.param1 == 1) use.unit->setMaxHp(truncated(static_cast<double>(use.unit->data->maxHp) - loss));
    return true;
}

// The sign is turned round because loseHp() takes a loss: with a sign of 1 and a value of 50 it
// gets -50, which heals 50.
bool TriggerEffectHpVal(const Use& use) { return loseHp(use, truncated(-signOf(use) * use.effect.value.getVal())); }

// The sign goes in before the rounding. With a base of 101 and a value of half kWhole, sign 1
// gives floor(-50.5) = -51, a gain of 51, and sign -1 gives floor(50.5) = 50, a loss of 50.
bool TriggerEffectHpPer(const Use& use) { return loseHp(use, shareOfBase(use, -signOf(use))); }

bool TriggerEffectDie(const Use& use)
{
    // Both deadly types come here and differ only in the last argument, which makes FORCE_DIE a
    // direct hurt.
    hurt(use, kDeadly, effectTypeOf(use.effect) == Type::FORCE_DIE);
    return true;
}

void changeShield(const Use& use, int32_t change, bool percentPool)
{
    if (change > 0) use.unit->buffData->addShield(change, percentPool);
    else use.unit->buffData->subShield(change);
}

bool TriggerEffectShieldVal(const Use& use)
{
    // A refused effect must leave the shield alone, so the store is asked first. Each accepted
    // entry changes the value pool, not just the first of its type.
    if (!TriggerEffectLasting(use)) return false;
    changeShield(use, truncated(signOf(use) * use.effect.value.getVal()), false);
    return true;
}

bool TriggerEffectShieldPer(const Use& use)
{
    // Makes no entry in the store, so no active type can refuse it and no duration is kept for it.
    const int32_t change = shareOfBase(use, signOf(use));
    if (change != 0) changeShield(use, change, true);
    return change != 0;
}

// The unit chooses again, with its new range.
bool TriggerEffectAttRange(const Use& use)
{
    // When refused, the unit keeps the target it has.
    if (!TriggerEffectLasting(use)) return false;
    use.unit->setAttackTarget(nullptr);
    use.unit->setPreAttackTargetId({});
    return true;
}

bool TriggerEffectMindControl(const Use& use)
{
    // A further entry while the unit is already controlled counts as failed and leaves its camp as
    // it is.
    if (TriggerEffectCommon(use) != Outcome::New) return false;
    if (use.unit->units().chgUnitCamp(*use.unit)) return true;
    // The camp could not be changed, so the item takes back the uses it counted for this firing
    // and may fire again.
    use.item.revertActionData();
    return false;
}

// Invisible, invincible or frozen: whoever aims at the unit lets go.
bool TriggerEffectUntargetable(const Use& use)
{
    const Outcome outcome = TriggerEffectCommon(use);
    // The others let go once, at the start; a further entry only lengthens the list and is still a
    // success.
    if (outcome != Outcome::New) return outcome == Outcome::Added;
    const FightUnitManager::Units all = use.unit->units().getAllUnits();
    for (FightUnit* other : all) {
        // The target being attacked and the one chosen in advance are separate, and either would
        // lead the other unit back here.
        if (other->attackTarget() == use.unit) other->setAttackTarget(nullptr);
        if (other->preAttackTarget() == use.unit) other->setPreAttackTargetId({});
    }
    if (effectTypeOf(use.effect) == Type::FROZEN) use.unit->doWait();
    return true;
}

// Shared by taunt and mass pull, which differ only in the link they set. While entries of the type
// last, a second puller does not replace the first, since only New sets the link.
bool linkToTriggerUnit(const Use& use, void (FightUnitBuffData::*link)(const std::string&, const ConfTriggerEffect&))
{
    if (TriggerEffectCommon(use) != Outcome::New || !use.item.getUnit()) return false;
    (*use.unit->buffData.*link)(use.item.getUnitId(), use.effect);
    return true;
}

bool TriggerEffectTaunt(const Use& use) { return linkToTriggerUnit(use, &FightUnitBuffData::doTaunt); }

bool TriggerEffectForceMass(const Use& use) { return linkToTriggerUnit(use, &FightUnitBuffData::doForceMass); }

// "param1" is the speed.
bool TriggerEffectForcePush(const Use& use)
{
    if (!TriggerEffectLasting(use)) return false;
    engine::Vec2 origin;
    if (use.effect.param2 == FromTriggerUnit) origin = use.item.getSelfUnitData().position;
    if (use.effect.param2 == FromTarget) origin = use.item.getTargetUnitData().position;
    const FightUnitData& unit = *use.unit->data;
    // Seconds times speed: 0.5 seconds at a speed of 200 push the unit 100 away.
    const double distance = secondsOf(use.effect.duration) * use.effect.param1.getVal();
    // The path has two points, the present place and the end. The unit's size and whether it flies
    // go into finding the end.
    use.unit->forcePath(
        {unit.position(), TriggerUtil::GetForcePushEndPos(origin, unit.position(), distance, unit.areaValue, isAirType(unit.type))});
    return true;
}

bool TriggerEffectAttMul(const Use& use)
{
    // The counter of hits is made for the first entry of the type only; its own answer then
    // decides the success.
    return TriggerEffectCommon(use) == Outcome::New && use.unit->buffData->createEffectAttMul(use.effect);
}

// The attacker's waits for the player.
bool TriggerEffectSuperWeaponSkill(const Use& use)
{
    if (!use.unit->isAtker()) use.unit->skillStart();
    return true;
}

// With "param1" the points may fall below 0.
bool TriggerEffectCommand(const Use& use)
{
    // Goes to the server with the sns of trigger and effect; the unit itself is not changed here.
    const int32_t change = truncated(signOf(use) * use.effect.value.getVal());
    use.unit->server.doTriggerEffectCommandChange(use.unit->id(), use.item.getConfig()->sn, use.effect.sn, change, use.effect.param1 > 0);
    return true;
}

// Does nothing, yet counts as done, so the row is still reported as a success.
bool TriggerEffectNone(const Use&) { return true; }

// What must hold for the target before a handler runs. The handlers here use the unit without
// testing it for null, so only one that copes with no unit may have Nothing.
enum class Needs { Nothing, Living, LivingMover };
// Ties a type to its precondition and its function. A type should stand in the table once, as the
// first match is taken.
struct Handler {
    Type type;
    Needs needs;
    bool (*apply)(const Use&);
};
// Every other type only lasts.
// clang-format off
constexpr Handler kHandlers[] = {
    {Type::NONE,         Needs::Living,      TriggerEffectNone},
    {Type::HP,           Needs::Living,      TriggerEffectHp},
    {Type::HP_MAXHP,     Needs::Living,      TriggerEffectMaxHp},
    {Type::DIE,          Needs::Living,      TriggerEffectDie},
    {Type::ATT_RANGE,    Needs::Living,      TriggerEffectAttRange},
    {Type::MIND_CONTROL, Needs::Living,      TriggerEffectMindControl},
    {Type::INVISIBLE,    Needs::Living,      TriggerEffectUntargetable},
    {Type::TAUNT,        Needs::LivingMover, TriggerEffectTaunt},
    {Type::FEAR,         Needs::LivingMover, TriggerEffectLasting},
    {Type::INVINCIBLE,   Needs::Living,      TriggerEffectUntargetable},
    {Type::FORCE_PUSH,   Needs::LivingMover, TriggerEffectForcePush},
    {Type::ATT_MUL,      Needs::Living,      TriggerEffectAttMul},
    {Type::SUMMONING,    Needs::Nothing,     TriggerUtil::TriggerEffectSummoning},
    {Type::SHIELD_VAL,   Needs::Living,      TriggerEffectShieldVal},
    {Type::SHIELD_PER,   Needs::Living,      TriggerEffectShieldPer},
    {Type::HP_VAL,       Needs::Living,      TriggerEffectHpVal},
    {Type::HP_PER,       Needs::Living,      TriggerEffectHpPer},
    {Type::FROZEN,       Needs::Living,      TriggerEffectUntargetable},
    {Type::FORCE_MASS,   Needs::LivingMover, TriggerEffectForceMass},
    {Type::FORCE_DIE,    Needs::Living,      TriggerEffectDie},
    {Type::SW_SKILL,     Needs::Living,      TriggerEffectSuperWeaponSkill},
    {Type::COMMAND,      Needs::Living,      TriggerEffectCommand},
    {Type::SUMMONING_EX, Needs::Living,      TriggerUtil::TriggerEffectSummoningEx},
};
// clang-format on

Handler handlerOf(Type type)
{
    for (const Handler& handler : kHandlers)
        if (handler.type == type) return handler;
    // An unlisted type needs no row of its own: it goes into the store with its timing and has no
    // extra work at its start.
    return {type, Needs::Living, TriggerEffectLasting};
}

// Null is tested before the unit is asked anything, and Nothing lets even null pass.
bool CheckTriggerEffect(const FightUnit* unit, Needs needs)
{
    return needs == Needs::Nothing || (unit && !unit->isDie() && (needs == Needs::Living || unit->isMover()));
}

} // namespace

void TriggerUtil::TriggerEffect(TriggerItem& item, FightUnit* unit, float now)
{
    // Each effect is checked afresh, in the order of the trigger's row. If the first one kills the
    // unit, a second that needs it living fails and is reported so.
    for (const ConfTriggerEffect* effect : item.getTriggerEffectVec()) TriggerEffectOnce({item, unit, *effect, now});
}

void TriggerUtil::TriggerEffectOnce(const Application& use)
{
    const Handler handler = handlerOf(effectTypeOf(use.effect));
    // The check comes first, so a handler doesn't run on a target that does not meet its needs.
    const bool done = CheckTriggerEffect(use.unit, handler.needs) && handler.apply(use);
    // Without a unit there is no id to report the result under.
    if (!use.unit) return;
    if (done) TriggerManager::Instance()->setNetSuccEffectId(use.unit->id(), use.effect.sn);
    else TriggerManager::Instance()->setNetFailEffectId(use.unit->id(), use.effect.sn);
}

// False means that there was nothing to end, and the caller then reports no disabled effect.
bool TriggerUtil::ForceEndEffect(FightUnit& unit, const ConfTriggerEffect& effect) { return unit.buffData->disableTriggerEffect(effect); }

} // namespace varn
