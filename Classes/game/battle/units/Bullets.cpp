// Shots: their damage, their flight, and what they do when they arrive.
#include "game/battle/units/Targets.h"

#include "game/battle/input/BattleDefUtil.h"
#include "game/battle/input/BattleTypes.h"
#include "game/battle/input/SkinManager.h"
#include "game/battle/input/SkinUtils.h"
#include "game/battle/server/FightServer.h"
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/trigger/TriggerManager.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfWeapon.h"
#include "game/model/Types.h"

namespace varn {

using engine::Vec2;

namespace {

constexpr int32_t kHoming = 1; // "bulletMode"

// Scenery and the boss have no level, and every limit lets them in.
int32_t levelOf(const FightUnitData& unit)
{
    switch (unit.type) {
    case UnitType::SceneObject:
    case UnitType::Decoration:
    case UnitType::BossBody:
    case UnitType::BossWeapon: return INT32_MAX;
    }
    // A troop must have its actorConf, which is read unchecked. A building without a row has level
    // 0, so only limits of 0 or less let it in.
    if (isTroopType(unit.type) || unit.type == UnitType::ActorRequest) return unit.actorConf->level;
    return unit.buildingConf ? unit.buildingConf->level : 0;
}

// The percent that a weapon does more against that kind of target.
int32_t restraintOf(const ConfWeapon& weapon, const FightUnitData& target)
{
    struct Rule {
        bool kindFits;
        int32_t leastLevel;
        float percent;
    };
    // The order matters: the first rule that fits wins and nothing is added up. If the category
    // gives 20 and the building type 50, the result is 20. A rule whose level is not reached is
    // passed over, and the next one gets its chance.
    const Rule rules[] = {
        {weapon.restraintActorCategory1 == target.category, weapon.limitActorLevel1, weapon.restraintActorRatio1},
        {weapon.restraintActorCategory2 == target.category, weapon.limitActorLevel2, weapon.restraintActorRatio2},
        {weapon.restraintActorCategory3 == target.category, weapon.limitActorLevel3, weapon.restraintActorRatio3},
        {weapon.restraintBuildingType1 == target.buildingType, weapon.limitBuildingLevel1, weapon.restraintBuildingRatio1},
        {weapon.restraintBuildingType2 == target.buildingType, weapon.limitBuildingLevel2, weapon.restraintBuildingRatio2},
        {weapon.restraintBuildingType3 == target.buildingType, weapon.limitBuildingLevel3, weapon.restraintBuildingRatio3},
    };
    for (const Rule& rule : rules)
        if (rule.kindFits && levelOf(target) >= rule.leastLevel) return truncated(rule.percent);
    return 0;
}

float secondsFor(float distance, const ConfWeapon& weapon) { return weapon.bulletSpeed > 0 ? distance / weapon.bulletSpeed : 0; }

float flightTimeOf(const ConfWeapon& weapon, float distance)
{
    switch (weapon.attackMode.getVal()) {
    // A fixed bulletTime goes before the speed. Without one, a distance of 300 at speed 600 takes
    // 0.5 seconds. The other modes take the same time at any distance.
    case AttackMode::Projectile: return weapon.bulletTime > 0.01f ? weapon.bulletTime.getVal() : secondsFor(distance, weapon);
    case AttackMode::Beam: return 0.15f;
    case AttackMode::Instant: return 0.25f;
    case AttackMode::Arc: return 0.5f;
    default: return 0;
    }
}

// Around the target, each in a sector of its own.
std::vector<Vec2> scatterPointsOf(const FUWeaponData& weapon, const Vec2& from, const Vec2& to)
{
    const ConfWeapon& row = *weapon.weaponConf;
    if (weapon.scatteringNumber <= 0 || (row.attackMode != AttackMode::Beam && row.attackMode != AttackMode::Arc)) return {};
    // Four points give sectors of 90 degrees, the first one turned 90 degrees from the line of
    // fire. Each angle strays at most 31.5 degrees from its middle, which leaves 27 degrees free
    // between neighbours.
    const float heading = std::atan2(to.y - from.y, to.x - from.x), sector = 6.2831855f / static_cast<float>(weapon.scatteringNumber);
    std::vector<Vec2> points;
    for (int32_t i = 1; i <= weapon.scatteringNumber; ++i) {
        const float middle = heading + static_cast<float>(i) * sector;
        const float radius = CalculateUtil::Random(row.scatteringMinRange, weapon.scatteringMaxRange);
        const float angle = CalculateUtil::Random(middle - 0.35f * sector, middle + 0.35f * sector);
        points.push_back(to + Vec2(std::cos(angle), std::sin(angle)) * radius);
    }
    return points;
}

SBulletData bulletOf(const FightUnit& shooter, const FUWeapon& weapon, const Vec2& targetPos)
{
    SBulletData bullet;
    bullet.id = BattleDefUtil::getStringID();
    bullet.shooter = &shooter;
    // The bullet keeps a pointer, so the weapon's row must outlive the flight.
    bullet.weapon = &weapon.conf();
    bullet.isAtker = shooter.isAtker();
    bullet.interceptable = weapon.conf().bulletHit != 0;
    bullet.fireTime = shooter.server.getTime();
    bullet.targetPos = targetPos;
    return bullet;
}

// By the skin of the shooter's troop, and by his buffs as they are when it arrives.
float radiusOf(const SBulletData& bullet)
{
    const float radius = SkinUtils::GetWeaponMaxDamageRadius(bullet.weapon->sn, SkinManager::Instance()->getSkinSn(bullet.shooter.id()));
    const FightUnit* shooter = bullet.shooter.get();
    // If the shooter is gone, the radius stays without his buff.
    return shooter ? static_cast<float>(radius * shooter->buffData->getEffectVal(TriggerEffectType::DAMAGE_RANGE)) : radius;
}

RangeDamage splashOf(const SBulletData& bullet, int32_t damage, const Vec2& centre, float radius)
{
    // A cure is booked as coming from the other side, so that it falls on the healer's own: for an
    // attacker's cure, true != true gives false.
    return {.damage = damage,
            .fromAtker = bullet.isAtker != bullet.cure,
            .area = {centre, radius, bullet.weapon->targetType},
            .aoeType = bullet.weapon->aoeType,
            .sourceId = bullet.shooter.id()};
}

void hitDirectly(FightUnit& unit, const SBulletData& bullet)
{
    unit.hurt(bullet.shot.damage, DamageSource::Weapon, 0, bullet.shooter.id(), bullet.weapon->sn, false);
}

} // namespace

ShotDamage FightUnitManager::damageCal(const FightUnit& shooter, const FightUnit& target, int32_t weaponSn)
{
    const auto* weapon = rowOf<ConfWeapon>(weaponSn);
    // An unknown weapon gives a shot of zeros, which addAttack does not fire.
    if (!weapon) return {};
    const FightUnitData& own = *shooter.data;
    ShotDamage shot;
    shot.restraint = restraintOf(*weapon, *target.data);
    // The percent works on the base alone, not on damageAdd. Base 200, damageAddPer 20, restraint
    // 30 and damageAdd 10 give 200 + 10 + 100 = 310, and hpAddPer then applies to that whole sum.
    // The steps run in 64 bits so that large values are capped and do not wrap.
    const auto strengthened = [&](float value) {
        const int64_t base = truncated(value), percent = saturated(int64_t{own.damageAddPer} + shot.restraint);
        return plusPercent(saturated(base + own.damageAdd + base * percent / 100), own.hpAddPer);
    };
    shot.multiplier = static_cast<float>(shooter.buffData->getAttMulVal(weaponSn, target.id()));
    // The multiplier belongs to this one target, so only the direct damage gets it; scatter and
    // splash go without.
    shot.damage = truncated(static_cast<float>(strengthened(shooter.getDamagePH(weaponSn))) * shot.multiplier);
    shot.scatterDamage = strengthened(shooter.getScatteringDamage(weaponSn));
    shot.rangeDamage = strengthened(shooter.getRangeDamage(weaponSn));
    return shot;
}

void FightUnitManager::addAttack(FightUnit& shooter, const FightUnit& target, const FUWeapon& weapon)
{
    const ShotDamage shot = damageCal(shooter, target, weapon.getWeapon());
    // Without direct damage there is no shot at all, whatever its splash would have been.
    if (shot.damage == 0) return;
    SBulletData& bullet = m_bullets.emplace_back(bulletOf(shooter, weapon, target.position()));
    bullet.target = &target;
    bullet.cure = shooter.data->isDoctor;
    bullet.shot = shot;
    bullet.flightTime = flightTimeOf(weapon.conf(), shooter.position().distance(target.position()));
    bullet.scatterPoints = scatterPointsOf(weapon.getData(), shooter.position(), target.position());
    shooter.insertBulletCheckData(weapon.getWeapon(), shot);
    // Shots at walls set off no triggers, neither here nor on arrival in deliver.
    if (!target.isWall())
        TriggerManager::Instance()->triggerConditon(
            shooter.ownerId(), TriggerConditionType::Attack, {.other = &target, .damage = shot.damage});
    // Comes last, when the bullet is completely filled in.
    m_server.doFightUnitAttack(bullet);
}

void FightUnitManager::addBulletHit(const FightUnit& shooter, SBulletData& target, const FUWeapon& weapon)
{
    SBulletData& bullet = m_bullets.emplace_back(bulletOf(shooter, weapon, target.targetPos));
    bullet.targetBulletId = target.id;
    // The plain damage of the weapon, without the bonuses that damageCal adds.
    bullet.shot.damage = truncated(shooter.getDamagePH(weapon.getWeapon()));
    bullet.flightTime = secondsFor(shooter.position().distance(target.targetPos), weapon.conf());
    // From now on getBulletInRange passes this bullet over, except for the unit that it is meant
    // for.
    target.beingIntercepted = true;
    m_server.doFightUnitAttack(bullet);
}

SBulletData* FightUnitManager::getBulletById(const std::string& id)
{
    const auto found = std::ranges::find(m_bullets, id, &SBulletData::id);
    return found == m_bullets.end() ? nullptr : &*found;
}

// One that is meant for the unit itself, or one in mid flight that the shot can still catch.
SBulletData* FightUnitManager::getBulletInRange(const FightUnit& unit, float range, float speed)
{
    for (SBulletData& bullet : m_bullets) {
        if (bullet.isAtker == unit.isAtker()) continue;
        // A bullet aimed at the unit itself is returned whatever its range, its progress or the
        // shots already under way at it.
        if (bullet.target == &unit) return &bullet;
        // The tests for 0 also protect the two divisions below.
        if (!bullet.interceptable || bullet.beingIntercepted || bullet.flightTime <= 0 || speed <= 0) continue;
        const float distance = unit.position().distance(bullet.targetPos);
        // Fired at 10 with a flight of 2 seconds, at time 11 a bullet has 1 second left and a
        // progress of 0.5. A shot over 300 at speed 600 needs 0.5 seconds and catches it. The
        // distance runs to the bullet's aim, not to where it is now.
        const float remaining = bullet.flightTime + bullet.fireTime - m_server.getTime(), progress = 1 - remaining / bullet.flightTime;
        if (distance < range && progress > 0.1f && progress < 0.75f && remaining > distance / speed) return &bullet;
    }
    return nullptr;
}

void FightUnitManager::processBullet(float now)
{
    for (auto bullet = m_bullets.begin(); bullet != m_bullets.end();) {
        // A homing bullet follows its target for as long as that exists, and afterwards keeps the
        // last place.
        if (const FightUnit* target = bullet->target.get(); target && bullet->weapon->bulletMode == kHoming)
            bullet->targetPos = target->position();
        // An intercepted bullet leaves at once and is never delivered. Others stay until their
        // time is exceeded: fired at 10 with 0.5 seconds of flight, one is still under way at
        // exactly 10.5.
        if (!bullet->intercepted && bullet->flightTime >= now - bullet->fireTime) {
            ++bullet;
            continue;
        }
        if (!bullet->intercepted) deliver(*bullet);
        bullet = m_bullets.erase(bullet);
    }
}

void FightUnitManager::deliver(const SBulletData& bullet)
{
    if (bullet.isInterception()) {
        // Only marks the other bullet, because processBullet is walking the list and does the
        // erasing itself. One further on goes in the same pass, an earlier one in the next. If it
        // has already arrived, nothing is found and the shot is lost.
        if (SBulletData* target = getBulletById(bullet.targetBulletId)) target->intercepted = true;
        return;
    }
    // A cure ends with strike: no immobilizing, no scatter, no laser.
    if (bullet.cure) strike(bullet, radiusOf(bullet));
    else hurtByBullet(bullet);

    const FightUnit *shooter = bullet.shooter.get(), *target = bullet.target.get();
    if (!target || target->isWall()) return;
    TriggerManager::Instance()->triggerConditon(
        shooter ? shooter->ownerId() : bullet.shooter.id(), TriggerConditionType::BulletBomb, {.other = target});
}

void FightUnitManager::hurtByBullet(const SBulletData& bullet)
{
    const ConfWeapon& weapon = *bullet.weapon;
    const float radius = radiusOf(bullet);
    // The place comes back from strike so that the immobilizing lies where the splash did, which
    // may be the target's present position.
    const Vec2 centre = strike(bullet, radius);
    if (weapon.specEffectType == SpecialEffect::Immobilize)
        doRangeImmobilize(bullet.isAtker, {centre, weapon.effectRange, weapon.specEffectTargetType}, weapon.persist, DamageSource::Weapon);
    // Each point has a splash of its own with nobody excluded, so a unit near several points can
    // be hurt more than once, the target included.
    for (const Vec2& point : bullet.scatterPoints) doRangeDamage(splashOf(bullet, bullet.shot.scatterDamage, point, radius));
    if (weapon.laserLength > 0 && weapon.laserWidth > 0) fireLaser(bullet);
}

// The hit and its splash; gives the place. A weapon with a splash damage of its own hits its target apart from that,
// any other that splashes reaches it only through the splash.
Vec2 FightUnitManager::strike(const SBulletData& bullet, float radius)
{
    // Radius 0 means a direct hit alone. With a radius and a rangeDamagePH of 0 there is only the
    // splash; with both, the hit and the splash.
    const bool direct = radius <= 0 || bullet.weapon->rangeDamagePH != 0.0f;
    FightUnit* target = direct ? bullet.target.living() : nullptr;
    if (target) hitDirectly(*target, bullet);
    if (radius <= 0) return bullet.targetPos;

    RangeDamage splash = splashOf(bullet, bullet.shot.rangeDamage, target ? target->position() : bullet.targetPos, radius);
    // Keeps the target from taking the splash on top of the direct hit.
    splash.excluded = direct ? bullet.target.get() : nullptr;
    doRangeDamage(splash);
    return splash.area.centre;
}

// Everybody along the line from the shooter through the target.
void FightUnitManager::fireLaser(const SBulletData& bullet)
{
    const FightUnit *shooter = bullet.shooter.get(), *target = bullet.target.get();
    // The line needs both ends, so there is no beam once either unit is gone.
    if (!shooter || !target) return;
    const Vec2 start = shooter->position();
    const float length = bullet.weapon->laserLength, width = bullet.weapon->laserWidth;
    // The width comes off the length: 500 long and 50 wide gives a line of 450, and whoever is
    // within 50 of it is hit.
    const Vec2 end = beamEnd(start, target->position(), length - width);
    const auto inBeam = [&](const FightUnit& unit) {
        // The target is left out because strike has already dealt with it.
        return &unit != target && CalculateUtil::DistanceLine(start, end, unit.position()) <= width;
    };
    for (FightUnit* unit : getTargets(bullet.isAtker, bullet.weapon->targetType, Standing::BuildingsAndWalls).all(inBeam))
        hitDirectly(*unit, bullet);
}

} // namespace varn
