// A weapon's figures with what a skin adds. Skins go by their logic sn; a row that is missing counts as zeros.
#pragma once

#include <cstdint>

namespace varn {

class ConfActorSkinLogicData;
class ConfWeapon;

class SkinUtils {
public:
    static const ConfWeapon* GetConfWeapon(int32_t weaponSn);
    static const ConfActorSkinLogicData* GetSkinLogicData(int32_t skinSn);

    static float GetWeaponMaxAttackRange(int32_t weaponSn, int32_t skinSn);
    static float GetWeaponMaxDamageRadius(int32_t weaponSn, int32_t skinSn);
    static float GetWeaponScatteringMaxRange(int32_t weaponSn, int32_t skinSn);
    static int32_t GetWeaponScatteringNumber(int32_t weaponSn, int32_t skinSn);
    static float GetWeaponScatteringDamage(int32_t weaponSn, int32_t skinSn);
    // What those around the target take; a weapon that names nothing for them deals its full damage.
    static float GetWeaponRangeDamage(int32_t weaponSn, int32_t skinSn);
    // The carrier's row of ConfAircraftCarriers.
    static int32_t GetAircraftCarriersInfoSn(int32_t actorSn, int32_t skinSn);
};

} // namespace varn
