/*
 * Finds a super weapon's pictures, animations and timings in the config tables. Most getters go
 * through look, which follows skinSn to a skin row and, failing that, sn to a type row. The static
 * ones work from bare numbers and need no unit. initActorSn has to run before getDroopAreaValue,
 * which looks up the actor it chose.
 */
#include "game/battle/input/BattleSuperWeaponUnit.h"

#include "game/config/ConfActorType.h"
#include "game/config/ConfSuperWeapon.h"
#include "game/config/ConfSuperWeaponSkin.h"
#include "game/config/ConfSuperWeaponSkinData.h"
#include "game/config/ConfSuperWeaponStar.h"
#include "game/config/ConfSuperWeaponType.h"
#include "game/config/TemplateDataUtil.h"

namespace varn {

namespace {

constexpr float kShakeStrength = 8;

const ConfSuperWeaponSkin* skinRow(int32_t skinSn)
{
    const auto* data = rowOf<ConfSuperWeaponSkinData>(skinSn);
    return data ? rowOf<ConfSuperWeaponSkin>(data->skinId) : nullptr;
}

const ConfSuperWeaponType* typeRow(int32_t sn)
{
    const auto* weapon = rowOf<ConfSuperWeapon>(sn);
    return weapon ? rowOf<ConfSuperWeaponType>(weapon->type) : nullptr;
}

bool isSet(int32_t number) { return number > 0; }
bool isSet(const std::string& text) { return !text.empty(); }
// The strengths are left out because they are constant and would make every shake count as set.
// One positive time is enough, and the other then comes from the skin too, even if it is 0.
bool isSet(const ScreenShakeInfo& shake) { return shake.frontDuration > 0 || shake.duration > 0; }

// `read` takes either row: the two name their fields alike.
template <class Read>
auto look(int32_t sn, int32_t skinSn, Read read)
{
    using Value = decltype(read(*typeRow(sn)));
    // A skin row alone is not enough: a 0 or an empty text in it falls through to the type. The
    // decltype above is never evaluated, so a missing type row does no harm there.
    if (const auto* skin = skinRow(skinSn); skin && isSet(read(*skin))) return read(*skin);
    const auto* type = typeRow(sn);
    return type ? read(*type) : Value();
}

float seconds(int32_t milliseconds) { return static_cast<float>(milliseconds) / 1000; }

} // namespace

void BattleSuperWeaponUnit::initActorSn(bool sea)
{
    if (const auto* weapon = rowOf<ConfSuperWeapon>(m_sn)) m_actorSn = sea ? weapon->actorSnSea : weapon->actorSn;
}

std::string BattleSuperWeaponUnit::getIcon() const
{
    return look(m_sn, m_skinSn, [](const auto& row) { return row.icon; });
}

std::string BattleSuperWeaponUnit::getSkillIcon() const
{
    return look(m_sn, m_skinSn, [](const auto& row) { return row.skillIcon; });
}

uint8_t BattleSuperWeaponUnit::getDroopAreaValue() const
{
    const ConfActorType* type = TemplateDataUtil::getConfActorType(m_actorSn);
    return type ? static_cast<uint8_t>(type->droopAreaValue) : 0;
}

int32_t BattleSuperWeaponUnit::getSkillColdTime() const
{
    // Skin first, then star: a skin duration of 0 with a star duration of 8000 gives 8000.
    if (const auto* skin = rowOf<ConfSuperWeaponSkinData>(m_skinSn); skin && skin->duration > 0) return skin->duration;
    const auto* star = rowOf<ConfSuperWeaponStar>(m_star);
    return star && star->duration > 0 ? star->duration.getVal() : -1;
}

int32_t BattleSuperWeaponUnit::getRetreatGroundAnimationSn() const
{
    return look(m_sn, m_skinSn, [](const auto& row) { return row.retreatGroundAnimationSn; });
}

int32_t BattleSuperWeaponUnit::GetSkillBattleAniSn(int32_t sn, int32_t, int32_t skinSn)
{
    return look(sn, skinSn, [](const auto& row) { return row.animationSn; });
}

int32_t BattleSuperWeaponUnit::GetDroopAniSn(int32_t sn, int32_t, int32_t skinSn, bool sea)
{
    // Land or sea is chosen before look tests the value, so a skin with only a land animation gets
    // the type's sea animation.
    return look(sn, skinSn, [sea](const auto& row) { return sea ? row.droopSeaAnimationSn : row.droopAnimationSn; });
}

bool BattleSuperWeaponUnit::IsDroopShake(int32_t, int32_t, int32_t skinSn)
{
    // No fallback to the type here: without a skin row there is no shake.
    const auto* skin = skinRow(skinSn);
    return skin && skin->isDroopShake;
}

void BattleSuperWeaponUnit::GetShakeInfo(int32_t sn, int32_t, int32_t skinSn, ScreenShakeInfo& shake)
{
    shake = look(sn, skinSn, [](const auto& row) {
        return ScreenShakeInfo{kShakeStrength, kShakeStrength, seconds(row.shakeFrontDuration), seconds(row.shakeDuration)};
    });
}

float BattleSuperWeaponUnit::GetSkillPauseDuration(int32_t sn, int32_t, int32_t skinSn)
{
    // Converted only after look, because isSet takes whole numbers: 500 ms counts as set, but 0.5
    // would be cut to 0 and the skin passed over.
    return seconds(look(sn, skinSn, [](const auto& row) { return row.animationDuration; }));
}

} // namespace varn
