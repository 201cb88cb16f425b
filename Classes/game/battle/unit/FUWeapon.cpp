/*
 * Decides at each call whether a shot falls, from the times of the last volley and the last shot,
 * and adds the skin's share to the damage. A carrier's waves use only the volley clock.
 */
#include "game/battle/unit/FUWeapon.h"

#include "game/config/ConfActorSkinLogicData.h"
#include "game/config/ConfWeapon.h"

namespace varn {

FUWeapon::FUWeapon(const FUWeaponData& data, const ConfActorSkinLogicData* skin)
    : m_data(data), m_skin(skin), m_damages{conf().damage, conf().damagePH, conf().dotDamage},
      m_reach{data.rangeDamage, data.maxAttackRange, data.maxDamageRadius}
{}

std::optional<FUWeapon::Shot> FUWeapon::fire(float now, bool afterKill)
{
    const ConfWeapon& row = conf();
    const float interval = afterKill && row.killEffectValue != 0.0f ? row.killEffectValue : row.attackSpeed;
    // A new volley refills the bullets and drops any left over. With bulletNumber 3, attackSpeed 2
    // and attackInterval 0.25, it starts at 2 and the others follow once more than 0.25 has passed
    // each time.
    if (now - m_volleyTime >= m_speedRate * interval) {
        m_bulletsLeft = row.bulletNumber;
        m_volleyTime = now;
    } else if (!(now - m_shotTime > m_speedRate * row.attackInterval)) {
        return std::nullopt;
    }
    if (m_bulletsLeft <= 0) return std::nullopt;
    --m_bulletsLeft;
    m_shotTime = now;
    return Shot{row.bulletNumber - m_bulletsLeft, m_bulletsLeft};
}

bool FUWeapon::fireAircraftCarriers(float now)
{
    if (m_speedRate * conf().attackSpeed > now - m_volleyTime) return false;
    m_volleyTime = now;
    return true;
}

float FUWeapon::getDamage() const { return m_damages.damage + (m_skin ? static_cast<float>(m_skin->damage) : 0); }
float FUWeapon::getDamagePH() const { return m_damages.damagePH + (m_skin ? m_skin->damagePH.getVal() : 0); }
bool FUWeapon::isAcrossWall() const { return conf().acrossWall; }

} // namespace varn
