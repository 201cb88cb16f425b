/*
 * Adds a skin's bonus to a weapon's table figure, and finds the aircraft carrier row of an actor.
 * The figure getters name one field of the weapon and one of the skin; sum() fetches both rows and
 * figure() turns a missing row into 0. An unknown skin therefore leaves the plain weapon figure.
 */
#include "game/battle/input/SkinUtils.h"

#include "game/battle/input/BattleConfProxy2Lua.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinLogicData.h"
#include "game/config/ConfSkinAircraftCarriersInfo.h"
#include "game/config/ConfWeapon.h"

namespace varn {

namespace {

using Skin = ConfActorSkinLogicData;

template <class Row, class Number>
float figure(const Row* row, Number Row::* field)
{
    return row ? static_cast<float>((row->*field).getVal()) : 0;
}

template <class OfWeapon, class OfSkin>
float sum(int32_t weaponSn, OfWeapon ConfWeapon::* ofWeapon, int32_t skinSn, OfSkin Skin::* ofSkin)
{
    return figure(SkinUtils::GetConfWeapon(weaponSn), ofWeapon) + figure(SkinUtils::GetSkinLogicData(skinSn), ofSkin);
}

} // namespace

const ConfWeapon* SkinUtils::GetConfWeapon(int32_t weaponSn) { return rowOf<ConfWeapon>(weaponSn); }

const Skin* SkinUtils::GetSkinLogicData(int32_t skinSn)
{
    // While the proxy exists its answer is final; the table is read only without it.
    const BattleConfProxy2Lua* proxy = BattleConfProxy2Lua::Instance();
    return proxy ? proxy->get(skinSn) : rowOf<Skin>(skinSn);
}

float SkinUtils::GetWeaponMaxAttackRange(int32_t weaponSn, int32_t skinSn)
{
    return sum(weaponSn, &ConfWeapon::maxAttackRange, skinSn, &Skin::attackRange);
}

float SkinUtils::GetWeaponMaxDamageRadius(int32_t weaponSn, int32_t skinSn)
{
    return sum(weaponSn, &ConfWeapon::maxDamageRadius, skinSn, &Skin::maxDamageRadius);
}

float SkinUtils::GetWeaponScatteringMaxRange(int32_t weaponSn, int32_t skinSn)
{
    return sum(weaponSn, &ConfWeapon::scatteringMaxRange, skinSn, &Skin::scatteringMaxRange);
}

int32_t SkinUtils::GetWeaponScatteringNumber(int32_t weaponSn, int32_t skinSn)
{
    // Cut to a whole number only after adding: 1.5 and 1.5 give 3, not 2.
    return truncated(sum(weaponSn, &ConfWeapon::scatteringNumber, skinSn, &Skin::scatteringNumber));
}

float SkinUtils::GetWeaponScatteringDamage(int32_t weaponSn, int32_t skinSn)
{
    return sum(weaponSn, &ConfWeapon::scatteringDamage, skinSn, &Skin::scatteringDamage);
}

float SkinUtils::GetWeaponRangeDamage(int32_t weaponSn, int32_t skinSn)
{
    // The choice looks at the weapon alone. With rangeDamagePH 0, damagePH 100 and a skin's 20 the
    // result is 120; with rangeDamagePH 40 it is 60.
    const bool hasOwn = !CalculateUtil::IsEqual(figure(GetConfWeapon(weaponSn), &ConfWeapon::rangeDamagePH), 0);
    return sum(weaponSn, hasOwn ? &ConfWeapon::rangeDamagePH : &ConfWeapon::damagePH, skinSn, &Skin::rangeDamage);
}

int32_t SkinUtils::GetAircraftCarriersInfoSn(int32_t actorSn, int32_t skinSn)
{
    if (const Skin* skin = GetSkinLogicData(skinSn); skin && skin->aircraftCarriersInfo > 0) {
        // Group and actor must both match; without such a row the actor's own value below is used.
        const auto* planes = firstRow<ConfSkinAircraftCarriersInfo>([&](const ConfSkinAircraftCarriersInfo& row) {
            return row.skinAircraftCarriersGroup == skin->aircraftCarriersInfo && row.actorSn == actorSn;
        });
        if (planes) return planes->aircraftCarriersInfo;
    }
    const auto* actor = rowOf<ConfActor>(actorSn);
    return actor ? actor->aircraftCarriersInfo : 0;
}

} // namespace varn
