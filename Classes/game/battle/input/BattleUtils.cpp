/*
 * Turns a battle's map row and building list into the cells open for dropping troops, and looks up
 * the weapons an actor carries in a skin. Areas come as rectangles from the map row; eachCell cuts
 * them to the grid and numbers their cells, and for the ground the surroundings of blocking
 * buildings are marked and left out. The area helpers append to the list they get, so
 * CalcCastAreaInfo clears the old lists first. The weapon lookups share one map, filled from the
 * table on first use.
 */
#include "game/battle/input/BattleUtils.h"

#include "game/battle/input/BattleTypes.h"
#include "game/battle/input/SkinUtils.h"
#include "game/battle/map/AreaRect.h"
#include "game/battle/map/GridBits.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinLogicData.h"
#include "game/config/ConfActorSkinWeapon.h"
#include "game/config/ConfBattleTypeInfo.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfBuildingClass.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfNpcMap.h"
#include "game/config/ConfSceneObject.h"
#include "game/config/ServerConfig.h"

#include <battle.pb.h>

#include <cmath>

namespace varn {

namespace {

// (skin weapon group, actor) -> weapon
std::map<std::pair<int32_t, int32_t>, int32_t> S_MapSkinWeapon;

// Column by column; what lies beyond the grid is left out.
template <class Visit>
void eachCell(const ConfNpcMap& map, const AreaRect& rect, Visit visit)
{
    const int endX = std::min(rect.getX() + rect.getW(), map.groundWide), endY = std::min(rect.getY() + rect.getH(), map.groundHigh);
    // A cell's index is y + x * groundHigh, so with 40 rows cell (2, 3) is 83. With x outside and
    // y inside, the indexes come out ascending.
    for (int x = std::max(rect.getX(), 0); x < endX; ++x)
        for (int y = std::max(rect.getY(), 0); y < endY; ++y) visit(y + x * map.groundHigh);
}

void appendArea(const ConfNpcMap& map, uint8_t areaBit, BattleUtils::Cells& cells)
{
    eachCell(map, AreaRect::ofMap(map, areaBit).value_or(AreaRect()), [&](int index) { cells.push_back(index); });
}

// Its footprint and one cell around it, when it is of a class that blocks.
template <class Row>
AreaRect surroundings(int32_t sn, int x, int y)
{
    const Row* row = rowOf<Row>(sn);
    const auto* kind = row ? rowOf<ConfBuildingClass>(row->buildingClass) : nullptr;
    // Without the size check a footprint 0 wide would still forbid a strip two cells wide.
    if (!kind || !kind->block || row->width < 1 || row->height < 1) return {};
    // A 3 by 2 building at (10, 10) forbids x 9 to 13 and y 9 to 12.
    return {x - 1, y - 1, row->width + 2, row->height + 2};
}

AreaRect forbiddenBy(const msg::DBattleBuilding& building, const AreaRect& ground)
{
    const int x = truncated(std::round(building.pos().x())), y = truncated(std::round(building.pos().y()));
    // A building whose own cell lies outside the ground forbids nothing, even if its border would
    // reach in.
    if (!ground.contains(x, y)) return {};
    switch (building.subtype()) {
    case BuildingSubtype::Building:
    case BuildingSubtype::Special: return surroundings<ConfBuilding>(building.sn(), x, y);
    case BuildingSubtype::Decoration: return surroundings<ConfDeco>(building.sn(), x, y);
    case BuildingSubtype::SceneObject: return surroundings<ConfSceneObject>(building.sn(), x, y);
    }
    return {};
}

} // namespace

void BattleUtils::CalcCastAreaInfo(const msg::SCBattleInfo& battle, CastAreas& areas)
{
    const ConfNpcMap* map = ServerConfig::Instance()->getRealBattleMapConf(battle.stageid());
    if (!map) return;
    areas.clear();
    calcCastAreaGround(*map, battle, areas[AreaBit::Ground]);
    // The air takes the ground's list, so this must follow the ground's calculation; the map's own
    // air area is not read.
    areas[AreaBit::Air] = areas[AreaBit::Ground];
    calcCastAreaShip(*map, areas[AreaBit::Ship]);
    calcCastAreaSeaArea(*map, areas[AreaBit::Sea]);
    calcCastAreaSeaBeach(*map, areas[AreaBit::Beach]);
}

void BattleUtils::calcCastAreaGround(const ConfNpcMap& map, const msg::SCBattleInfo& battle, Cells& cells)
{
    const AreaRect ground = AreaRect::ofMap(map, AreaBit::Ground).value_or(AreaRect());
    // The marks span the whole grid because eachCell hands out grid indexes. Overlapping buildings
    // just set a mark twice, so no cell is listed more than once.
    std::vector<bool> forbidden(static_cast<size_t>(std::max(map.groundWide * map.groundHigh, 0)));
    for (const msg::DBattleBuilding& building : battle.buildings())
        eachCell(map, forbiddenBy(building, ground), [&](int index) { forbidden[static_cast<size_t>(index)] = true; });
    eachCell(map, ground, [&](int index) {
        if (!forbidden[static_cast<size_t>(index)]) cells.push_back(index);
    });
}

void BattleUtils::calcCastAreaShip(const ConfNpcMap& map, Cells& cells) { appendArea(map, AreaBit::Ship, cells); }
void BattleUtils::calcCastAreaSeaArea(const ConfNpcMap& map, Cells& cells) { appendArea(map, AreaBit::Sea, cells); }
void BattleUtils::calcCastAreaSeaBeach(const ConfNpcMap& map, Cells& cells) { appendArea(map, AreaBit::Beach, cells); }

bool BattleUtils::IsSeaFightType(int32_t battleType)
{
    const auto* row = rowOf<ConfBattleTypeInfo>(battleType);
    // The two fixed types matter only when the table has no row for the type.
    return row ? row->isSea : battleType == BattleType::Sea || battleType == BattleType::SeaExercise;
}

void BattleUtils::InitMapSkinWeapon()
{
    // Once filled, the map is not built again. Of two rows with the same group and actor, the
    // later one stays.
    if (!S_MapSkinWeapon.empty()) return;
    for (const auto& [sn, row] : ConfActorSkinWeapon::m_rows) S_MapSkinWeapon[{row.skinWeaponGroup, row.actorSn}] = row.weaponSn;
}

void BattleUtils::GetWeaponBySkinGroup(int32_t group, int32_t actorSn, int32_t& weaponSn)
{
    // The caller must fill weaponSn beforehand, since a negative group or a failed lookup leaves
    // it as it was.
    InitMapSkinWeapon();
    if (group == 0) weaponSn = 0;
    if (group <= 0) return;
    if (const auto found = S_MapSkinWeapon.find({group, actorSn}); found != S_MapSkinWeapon.end()) weaponSn = found->second;
}

void BattleUtils::GetSkinWeapon(int32_t actorSn, int32_t skinSn, int32_t& weapon1, int32_t& weapon2, int32_t& deathWeapon)
{
    const auto* actor = rowOf<ConfActor>(actorSn);
    if (!actor) return;
    // The actor's own weapons go in first, because the skin lookups below may leave a value
    // untouched.
    weapon1 = actor->weapon1;
    weapon2 = actor->weapon2;
    deathWeapon = actor->deathDamage;

    const ConfActorSkinLogicData* skin = SkinUtils::GetSkinLogicData(skinSn);
    if (!skin) return;
    GetWeaponBySkinGroup(skin->weapon1, actorSn, weapon1);
    GetWeaponBySkinGroup(skin->weapon2, actorSn, weapon2);
    GetWeaponBySkinGroup(skin->deathDamage, actorSn, deathWeapon);
}

} // namespace varn
