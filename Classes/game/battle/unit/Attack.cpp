// A unit's attacks, and the damage that it takes. Every step of a hit cuts its result down to a whole number, and the
// game server may reckon along: the order counts.
#include "game/battle/unit/FightUnit.h"

#include "game/battle/hero/HeroSkillManager.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/battle/units/FightUnitManager.h"
#include "game/config/ConfActorSkinLogicData.h"
#include "game/config/ConfWeapon.h"
#include "game/model/Types.h"

namespace varn {

using Effect = TriggerEffectType;

static HeroSkillManager& heroes() { return *HeroSkillManager::Instance(); }
// A factor below zero counts as zero, so a bonus gone negative cannot turn damage into healing.
// scaled(15, 1.5) is 22.
static int32_t scaled(int32_t damage, double factor) { return truncated(damage * std::max(0.0, factor)); }

const FUWeapon* FightUnit::findWeapon(int32_t weaponSn) const
{
    const auto found = std::ranges::find(weapons, weaponSn, &FUWeapon::getWeapon);
    return found == weapons.end() ? nullptr : &*found;
}

// `value` picks which of the weapon's damages is read, so the same hero bonus and ATTACK effect
// apply whichever one is asked for. A weapon that the unit does not carry gives 0.
float FightUnit::boosted(int32_t weaponSn, float (FUWeapon::*value)() const) const
{
    const FUWeapon* weapon = findWeapon(weaponSn);
    if (!weapon) return 0;
    const double byHeroes = heroes().getSkillVal(id(), BuffPerType::Damage, data->parentId);
    return static_cast<float>((weapon->*value)() * byHeroes * buffData->getEffectVal(Effect::ATTACK));
}

// The speed-up is added to 1, while the other two are factors: a speed-up of -0.25 with both
// factors at 1 gives 0.75.
float FightUnit::attackSpeedRate() const
{
    const double byHeroes = heroes().getSkillVal(id(), BuffPerType::AttackSpeed, data->parentId);
    return static_cast<float>((attackSpeedUp.value + 1) * buffData->getEffectVal(Effect::ATT_SPEED) * byHeroes);
}

void FightUnit::setWeaponRate(float rate)
{
    for (FUWeapon& weapon : weapons) weapon.setSpeedRate(rate);
}

// The victim's doDie calls this on its last attacker. The flag makes processAttack ask for the
// next volley at the pace that follows a kill.
void FightUnit::setKillInfo()
{
    killedTarget = true;
    ++killCount;
}

// Only the front weapon fires here. FUWeapon::fire keeps the rhythm, so this can be called at
// every step and does nothing until a shot is due.
void FightUnit::processAttack()
{
    if (weapons.empty()) return;
    const auto shot = weapons.front().fire(server.getTime(), killedTarget);
    if (!shot) return;
    // A copy: whoever hears of the shot may start the skill that changes a super weapon's weapons.
    const FUWeapon weapon = weapons.front();
    // Cleared only once a shot has fallen, so the pace after a kill holds until it is used. It
    // comes before doAttacking so that a kill noted while this shot is dealt counts for the next
    // one.
    killedTarget = false;
    // One volley is one burst of flame. With three bullets, the shot with index 1 begins it and
    // the shot with 0 left ends it through doAttackEnd; with a single bullet both happen in the
    // same call.
    if (shot->index == 1 && isFlameUnit) {
        inForcedAttack = true;
        server.doFlameBegin(id(), weapon.getWeapon());
    }
    doAttacking(weapon);
    if (shot->bulletsLeft == 0) doAttackEnd();
}

// A living pre-attack target goes before the main one. Without a target the shot is spent for
// nothing, and hits on walls alone do not start the Attack skills.
void FightUnit::doAttacking(const FUWeapon& weapon)
{
    bool beyondWalls = false;
    if (isFlameUnit) {
        beyondWalls = burnAround(weapon);
    } else if (const FightUnit* target = preAttackTargetId.living() ? preAttackTarget() : attackTarget()) {
        units().addAttack(*this, *target, weapon);
        beyondWalls = !target->isWall();
    }
    if (beyondWalls) heroes().triggerSkill(ownerId(), TriggerType::Attack);
}

// Whether it hit anything but walls.
bool FightUnit::burnAround(const FUWeapon& weapon)
{
    const ConfWeapon& row = weapon.conf();
    const RangeArea area{position(), weapon.getData().maxDamageRadius, row.targetType};
    const auto hit =
        units().doRangeDamage({.damage = truncated(weapon.getDamagePH()), .fromAtker = isAtker(), .area = area, .sourceId = id()});
    units().addRangeDot(isAtker(), area, truncated(weapon.getDotDamage()), row.dotInterval, row.dotDuration);
    // all_of is true for an empty list, so a burst that hit nothing counts like one that hit only
    // walls.
    return !std::ranges::all_of(hit, &FightUnit::isWall);
}

void FightUnit::doAttackEnd()
{
    if (!isFlameUnit) return;
    inForcedAttack = false;
    server.doFlameEnd(id());
}

// The patient is checked before fire(), so a healer with nobody to heal uses up no shots. Unlike
// processAttack, this fires all the weapons.
void FightUnit::processCure()
{
    const FightUnit* patient = cureTarget();
    if (!patient || patient->data->hp >= patient->data->maxHp) return;
    for (size_t i = 0; i < weapons.size(); ++i)
        if (weapons[i].fire(server.getTime(), false)) units().addAttack(*this, *patient, weapons[i]);
}

// fire() comes before the search, so the shot is spent even when nothing is in range. Units are
// looked for first, and bullets only if the weapon's mask includes them.
void FightUnit::processSecondWeapon()
{
    if (weapons.size() < 2 || !weapons[1].fire(server.getTime(), false)) return;
    killedTarget = false;
    const FUWeapon& weapon = weapons[1];
    const int32_t mask = weapon.conf().targetType;
    const float range = ranged(weapon.getData().maxAttackRange);
    if (const FightUnit* target = units().getTargetInRange(*this, mask, range)) return units().addAttack(*this, *target, weapon);
    if (!(mask & TargetMask::Bullets)) return;
    if (SBulletData* bullet = units().getBulletInRange(*this, range, weapon.conf().bulletSpeed))
        units().addBulletHit(*this, *bullet, weapon);
}

void FightUnit::doBomb()
{
    constexpr float kLongAgo = -10000000;
    enter(Status::Bomb);
    mineBombed = activated = true;
    // Far enough back that an ordinary delay counted from the activation is already over.
    activationTime = kLongAgo;
    deathTime = server.getTime();
    server.doFightUnitDie(id());
    if (!data->weapons.empty()) explode(data->weapons.front());
}

void FightUnit::explode(const FUWeaponData& weapon)
{
    const ConfWeapon& row = *weapon.weaponConf;
    const int64_t damage = truncated(getDamagePH(weapon.weaponSn));
    // Both additions are reckoned from the base damage, not one on top of the other: 100 with
    // damageAdd 10 and damageAddPer 20 gives 100 + 10 + 20 = 130. The sum is made in 64 bits and
    // then saturated.
    units().doRangeDamage({.damage = saturated(damage + data->damageAdd + damage * data->damageAddPer / 100),
                           .fromAtker = isAtker(),
                           .area = {position(), weapon.maxDamageRadius, data->primaryTargetMask},
                           .aoeType = row.aoeType,
                           .sourceId = id()});
    // The stun takes its range and its targets from the weapon's row, so it can reach units that
    // the blast leaves alone.
    if (row.specEffectType == SpecialEffect::Immobilize)
        units().doRangeImmobilize(isAtker(), {position(), row.effectRange, row.specEffectTargetType}, row.persist, DamageSource::Weapon);
}

// Negative damage heals. It runs through the same steps, but strikeBack, the spirit link, the
// shields and the Hurt triggers are for positive damage only.
void FightUnit::hurt(int32_t damage, DamageSource source, int32_t param, const std::string& attackerId, int32_t weaponSn, bool raw)
{
    const bool byWeapon = source == DamageSource::Weapon;
    const bool isBoss = data->type == UnitType::BossBody || data->type == UnitType::BossWeapon;
    // A unit at zero hit points cannot be healed back, and a boss takes nothing but weapon damage,
    // so healing from skills passes it by too.
    if (data->hp <= 0 || (isBoss && !byWeapon)) return;
    FightUnit* attacker = byWeapon || source == DamageSource::Effect ? units().getFightUnitById(attackerId) : nullptr;
    if (source == DamageSource::Skill && !isWall()) reportSkill(param);
    if (byWeapon && attacker && damage > 0) damage = strikeBack(damage, *attacker);

    // Noted before defence and shields, so a hit that they bring down to 0 still starts the Hurt
    // triggers and still marks the attacker.
    const bool hit = damage > 0;
    if (!raw) damage = softened(damage);
    // FORCE_DIE is the one kind of damage that gets past a disabled hurt.
    const bool forced = source == DamageSource::Effect && param == static_cast<int32_t>(Effect::FORCE_DIE);
    if (damage > 0 && !forced && buffData->isDisableHurt()) damage = 0;
    if (byWeapon && damage > 0) damage = TriggerManager::Instance()->doSpirtLinkHurt(*this, damage);
    if (byWeapon && attacker && hit) {
        // The last attacker is the one whom doDie credits with the kill. Only weapon hits set it,
        // so a unit that later burns to death still counts for whoever shot it last.
        attacker->buffData->updateEffectAttMul(weaponSn, id());
        lastAttackerId = attacker;
        lastAttackerWeapon = weaponSn;
        TriggerManager::Instance()->doFatalBondsHurt(*this, damage);
    }
    if (damage > 0) damage = absorb(damage);

    // Damage that takes exactly the last hit point kills, but is no kill for the triggers.
    const int64_t left = int64_t{data->hp} - damage;
    auto hp = static_cast<int32_t>(std::clamp<int64_t>(left, 0, data->maxHp));
    if (hp != data->hp) {
        const bool recovered = recover(hp);
        // Damage 30 on 20 hit points makes left -10: hp becomes 0 and 10 goes down as overflow.
        // After a recovery the overflow is 0, since recover() refuses a unit with no hit points
        // left.
        setHp(hp, std::max<int64_t>(-left, 0));
        server.doFightUnitHpChange(*data, attackerId, weaponSn, recovered, source, param);
    }
    if (hit) {
        heroes().triggerSkill(id(), TriggerType::Hurt);
        report(TriggerConditionType::Hurt);
        report(TriggerConditionType::HurtPer);
    }
    if (left < 0 && !isWall()) reportKill(attacker ? attacker->ownerId() : attackerId);
}

// What the attacker's bonus against this unit makes of the damage; a share of that goes back to him.
int32_t FightUnit::strikeBack(int32_t damage, FightUnit& attacker)
{
    damage = scaled(damage, attacker.buffData->getAttAdditionVal(this));
    // A COUNTER value of 1 means that nothing goes back. At 1.25 a hit of 200 returns 50, and the
    // hit itself stays at 200.
    const int32_t reflected = scaled(damage, buffData->getEffectVal(Effect::COUNTER) - 1);
    // Sent as an Effect, not as a Weapon, so the attacker's own COUNTER does not answer it;
    // otherwise two such units would strike each other back without end.
    if (reflected > 0) attacker.hurt(reflected, DamageSource::Effect, static_cast<int32_t>(Effect::COUNTER), id(), 0, false);
    return damage;
}

int32_t FightUnit::softened(int32_t damage) const
{
    // Healing has a factor of its own and is not touched by the defence. The two factors for
    // damage are multiplied first, so the result is cut down once, not twice.
    if (damage <= 0) return scaled(damage, buffData->getEffectVal(Effect::DISABLE_CURE));
    return scaled(damage, heroes().getSkillVal(id(), BuffPerType::DamageTaken) * buffData->getEffectVal(Effect::DEFENCE));
}

// What gets through the shields.
int32_t FightUnit::absorb(int32_t damage)
{
    if (buffData->getShield() > 0) damage -= buffData->subShield(damage);
    // Counts what passes the shields, overkill included, and healing never takes it back. With 100
    // maxHp, a hit of 60, a cure of 50 and a hit of 70 make 130, so getLostHpPer can go above 1.
    lostHp += damage;
    return damage;
}

bool FightUnit::recover(int32_t& hp)
{
    // `hp` is the value about to be set, while data->hp is still the old one. Only a loss that the
    // unit survives and that reaches the threshold sets off a recovery.
    if (!recovery || hp >= data->hp || hp <= 0 || hasFallen() || hp > recovery->threshold) return false;
    const int32_t amount = truncated(recovery->amount * buffData->getEffectVal(Effect::DISABLE_CURE));
    hp = saturated(std::min<int64_t>(int64_t{hp} + amount, data->maxHp));
    server.doFightUnitHurtRecover(id(), amount);
    // The next recovery needs a further step down from here. With 1000 maxHp, a step of 200 and an
    // amount of 50, the first threshold is 800; a drop to 790 recovers to 840 and moves the
    // threshold to 640.
    recovery->threshold = saturated(int64_t{hp} - recovery->step);
    return true;
}

void FightUnit::reportKill(const std::string& killerId) const
{
    heroes().triggerSkill(killerId, TriggerType::Kill);
    TriggerManager::Instance()->triggerConditon(killerId, TriggerConditionType::Kill, {.other = this});
}

void FightUnit::insertBulletCheckData(int32_t weaponSn, const ShotDamage& shot)
{
    const auto weapon = std::ranges::find(data->weapons, weaponSn, &FUWeaponData::weaponSn);
    // Nothing is noted for a unit without a check record or for a weapon missing from its data.
    if (!data->bulletCheck || weapon == data->weapons.end()) return;
    static const ConfActorSkinLogicData noSkin{};
    const ConfWeapon& row = *weapon->weaponConf;
    const ConfActorSkinLogicData& skin = data->skinConf ? *data->skinConf : noSkin;
    // clang-format off
    data->bulletCheck->insertBulletCheckData({
        // The range stands a second time where the radius belongs: that is what the game server gets to compare.
        row.damagePH, row.scatteringDamage, row.rangeDamagePH, row.maxAttackRange, row.scatteringMaxRange, row.scatteringNumber, row.maxAttackRange,
        skin.damagePH, skin.scatteringDamage, skin.rangeDamage, skin.attackRange, skin.scatteringMaxRange, skin.scatteringNumber, skin.maxDamageRadius,
        data->damageAdd, data->damageAddPer, data->hpAddPer,
        truncated(heroes().getSkillVal(id(), BuffPerType::Damage, data->parentId) * kWhole),
        truncated(buffData->getEffectVal(Effect::ATTACK) * kWhole),
        truncated(shot.multiplier * kWhole),
        shot.restraint, weaponSn, shot.damage, shot.scatterDamage, shot.rangeDamage});
    // clang-format on
}

} // namespace varn
