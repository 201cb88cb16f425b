#include "game/config/TemplateDataUtil.h"

#include "engine/base/Format.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorAudio.h"
#include "game/config/ConfActorType.h"
#include "game/config/ConfBattleEffect.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfBuildingAudio.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfDecoStaticLocation.h"
#include "game/config/ConfStaticLocation.h"
#include "game/config/ConfWeapon.h"
#include "game/config/CurrencyIcons.h"
#include "game/config/ServerConfig.h"
#include "game/config/ActorIcon.h"
#include "game/core/base/Directions.h"

namespace varn {

void TemplateDataUtil::getMapUnitInfoById(int32_t sn, int32_t& width, int32_t& height, int32_t& type)
{
    const auto take = [&](const auto& row) {
        width = row.width;
        height = row.height;
        type = row.buildingType1;
    };
    if (const auto* building = rowOf<ConfBuilding>(sn)) take(*building);
    else if (const auto* deco = rowOf<ConfDeco>(sn)) take(*deco);
}

std::string TemplateDataUtil::getHitEffectOfWeapon(int32_t weaponSn)
{
    const auto* weapon = rowOf<ConfWeapon>(weaponSn);
    return weapon ? weapon->hitEffect : std::string();
}

std::string TemplateDataUtil::getBattleEffect(const std::string& name, float angle)
{
    const auto* effect = rowOf<ConfBattleEffect>(name);
    if (!effect) return name + "_0";
    if (effect->direction == 0) return effect->format;
    return engine::format(effect->format, Directions::nearest(effect->direction, angle));
}

std::string TemplateDataUtil::getResourceIcon(int32_t currency) { return currencyIcon(currency); }

std::string TemplateDataUtil::getActorIcon(int32_t actorSn, int32_t skinLogicId)
{
    return engine::format("army_head_%d.png", iconOfActor(actorSn, skinLogicId));
}

const ConfActorType* TemplateDataUtil::getConfActorType(int32_t actorSn)
{
    const auto* actor = rowOf<ConfActor>(actorSn);
    return actor ? rowOf<ConfActorType>(actor->category) : nullptr;
}

bool TemplateDataUtil::isAirActor(int32_t actorSn)
{
    const auto* type = getConfActorType(actorSn);
    return type && type->air != 0;
}

int32_t TemplateDataUtil::getTroopAddType(int32_t actorSn, bool air, bool seaBattle)
{
    const auto* type = getConfActorType(actorSn);
    if (!type) return 0;
    if (seaBattle) return type->landSea == 0 ? 4 : type->landSea == 1 ? 3 : 0;
    if (air) return 2;
    return type->landSea == 1 && ServerConfig::Instance()->getSwitchBool("fix_troopType", true) ? 3 : 1;
}

const ConfActor* TemplateDataUtil::getActorConfByBuildingType(const ConfActor& row, int32_t level)
{
    const int32_t wanted = level < 1 ? 1 : level;
    return firstRow<ConfActor>([&](const ConfActor& r) {
        return r.category == row.category && r.level == wanted && r.maxLevelSn == row.maxLevelSn;
    });
}

const ConfActorAudio* TemplateDataUtil::getActorAudio(int32_t category, int32_t type)
{
    return firstRow<ConfActorAudio>([&](const ConfActorAudio& r) { return r.category == category && r.type == type; });
}

const ConfBuildingAudio* TemplateDataUtil::getBuildingAudio(int32_t buildingType1, int32_t buildingType2)
{
    return firstRow<ConfBuildingAudio>([&](const ConfBuildingAudio& r) {
        return r.buildingType1 == buildingType1 && r.buildingType2 == buildingType2;
    });
}

const ConfStaticLocation* TemplateDataUtil::getStaticLocation(int32_t buildingType, int32_t building)
{
    return firstRow<ConfStaticLocation>([&](const ConfStaticLocation& r) {
        return r.buildingType == buildingType && r.building == building;
    });
}

const ConfDecoStaticLocation* TemplateDataUtil::getStaticLocation(int32_t buildingType1, int32_t buildingType2, int32_t building)
{
    return firstRow<ConfDecoStaticLocation>([&](const ConfDecoStaticLocation& r) {
        return r.buildingType1 == buildingType1 && r.buildingType2 == buildingType2 && r.building == building;
    });
}

} // namespace varn
