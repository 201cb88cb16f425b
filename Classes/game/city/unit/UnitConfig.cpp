/*
 * Builds one plain record about a unit kind out of whichever config table has its number, so that
 * callers need not know the table. The columns shared by the three tables are copied first, and
 * the building and statue tables add their own on top. For one given building, the figures in the
 * last viewed fortress are then laid over the table's.
 */
#include "game/city/unit/UnitConfig.h"

#include "game/config/ConfBuilding.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfSceneObject.h"
#include "game/core/base/CalculateUtil.h"
#include "game/model/Bounds.h"
#include "game/model/WorldModel.h"

#include <world.pb.h>

namespace varn {

namespace {

// Compiles for a row type only if it has all these columns under these names; fields not copied
// keep their defaults.
template <class Row>
UnitConfig shapeOf(const Row& row)
{
    UnitConfig conf;
    conf.sn = row.sn;
    conf.name = row.name;
    conf.width = row.width;
    conf.height = row.height;
    conf.image = row.buildingCsdImage;
    conf.buildingClass = row.buildingClass;
    conf.buildingType1 = row.buildingType1;
    conf.buildingType2 = row.buildingType2;
    conf.forbidenAreaWidth = row.forbidenAreaWidth;
    return conf;
}

UnitConfig confOf(const ConfBuilding& row)
{
    UnitConfig conf = shapeOf(row);
    conf.minAttackRange = row.minAttackRange;
    conf.maxAttackRange = row.maxAttackRange;
    conf.triggerRadius = row.triggerRadius;
    conf.regenTime = row.regenTime;
    conf.hqActorSn = row.hqActorSn;
    conf.level = row.level;
    conf.hp = row.hp;
    conf.damage = truncated(row.damage);
    conf.alt1Damage = row.alt1Damage;
    conf.alt2Damage = row.alt2Damage;
    conf.alt3Damage = row.alt3Damage;
    return conf;
}

UnitConfig confOf(const ConfDeco& row)
{
    UnitConfig conf = shapeOf(row);
    conf.hp = row.hp;
    conf.level = row.level;
    conf.gradeID = row.gradeID;
    return conf;
}

// The hp from the table is replaced here, while level and the other damage fields keep the table's
// values.
void takeViewed(UnitConfig& conf, const msg::DBuildingViewInfo& viewed)
{
    conf.hp = viewed.hp();
    conf.attributeId = viewed.attributeid();
    conf.strengthenId = viewed.strengthenid();
    conf.leftTime = boundedAmount(viewed.lefttime());
    conf.atkAdd = viewed.atkadd();
    conf.atkValueAdd = viewed.atkvalueadd();
    conf.effectType = viewed.effecttype();
    conf.effectValue = viewed.effectvalue();
    conf.starLevelId = viewed.starlevelid();
    conf.damage1 = viewed.damage1();
    conf.damage2 = viewed.damage2();
}

} // namespace

std::optional<UnitConfig> UnitConfig::ofBuilding(int32_t sn)
{
    // The first table with the row wins, so a number found in two of them is read as a building
    // before an obstacle or statue.
    if (const auto* row = rowOf<ConfBuilding>(sn)) return confOf(*row);
    if (const auto* row = rowOf<ConfSceneObject>(sn)) return shapeOf(*row);
    if (const auto* row = rowOf<ConfDeco>(sn)) return confOf(*row);
    return std::nullopt;
}

UnitConfig UnitConfig::getUnitConfigBySn(int32_t sn, int64_t buildingId)
{
    UnitConfig conf = ofBuilding(sn).value_or(UnitConfig());
    // Set again because an unknown number leaves a default record, whose sn is 0. A buildingId of
    // 0 skips the fortress.
    conf.sn = sn;
    const msg::SCViewFortress* fortress = buildingId != 0 ? WorldModel::Instance()->getViewFortress() : nullptr;
    if (!fortress) return conf;
    const auto viewed = std::ranges::find(fortress->buildings(), buildingId, [](const auto& each) { return each.buildinginfo().id(); });
    if (viewed != fortress->buildings().end()) takeViewed(conf, *viewed);
    return conf;
}

} // namespace varn
