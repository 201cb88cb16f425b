// A weapon at work: its damage as the unit deals it, and its rhythm. Volleys begin "attackSpeed" seconds apart,
// counted from the start of the battle; the shots of one volley follow one another after "attackInterval".
#pragma once

#include "game/battle/unit/FightUnitData.h"

namespace varn {

class FUWeapon {
public:
    struct Shot {
        int32_t index; // in its volley, from 1
        int32_t bulletsLeft;
    };

    // What a super weapon has in place of the values of the row.
    struct Reach {
        float rangeDamage, maxAttackRange, maxDamageRadius;
    };

    // `skin` adds to the damage; it may be null.
    FUWeapon(const FUWeaponData& data, const ConfActorSkinLogicData* skin);

    // The shot that falls now, if one does. After a kill the next volley may come at another pace.
    std::optional<Shot> fire(float now, bool afterKill);
    // Whether a carrier launches its next wave now.
    bool fireAircraftCarriers(float now);
    // A factor on the intervals: more is slower.
    void setSpeedRate(float rate) { m_speedRate = rate; }
    void setDamages(const WeaponDamages& damages) { m_damages = damages; }
    void setReach(const Reach& reach) { m_reach = reach; }

    int32_t getWeapon() const { return m_data.weaponSn; }
    const FUWeaponData& getData() const { return m_data; }
    const ConfWeapon& conf() const { return *m_data.weaponConf; }
    float getDamage() const;
    float getDamagePH() const;
    float getDotDamage() const { return m_damages.dotDamage; }
    float getScatteringDamage() const { return m_data.scatteringDamage; }
    float getRangeDamage() const { return m_reach.rangeDamage; }
    float getMaxAttackRange() const { return m_reach.maxAttackRange; }
    float getMaxDamageRadius() const { return m_reach.maxDamageRadius; }
    bool isAcrossWall() const;

private:
    FUWeaponData m_data;
    const ConfActorSkinLogicData* m_skin;
    WeaponDamages m_damages;
    Reach m_reach;
    float m_speedRate = 1;
    int32_t m_bulletsLeft = 0;
    float m_volleyTime = 0, m_shotTime = 0;
};

} // namespace varn
