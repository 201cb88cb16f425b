/*
 * Makes the unit for a building, either for an existing record or for a configuration id and a
 * cell. Walls are made directly, and so are obstacles that have a record; the rest comes from the
 * script hook and is checked by a cast. unitFor() accepts any BuildingUnit from the scripts, while
 * newUnit() demands the class that asUnitOf() names for the type. An id without a configuration
 * gives null.
 */
#include "game/city/scene/UnitKinds.h"

#include "game/city/building/DefenceUnits.h"
#include "game/city/building/HeadquarterUnit.h"
#include "game/city/building/ResourceUnits.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/scene/BaseCity.h"
#include "game/city/wall/WallUnit.h"
#include "game/core/script/LuaFuncList.h"
#include "game/model/Records.h"

namespace varn::UnitKinds {

namespace {

template <class Unit>
BuildingUnit* as(engine::ScriptObject* made)
{
    // Null for an object of another class and for no object at all, so callers need not test what
    // the scripts return.
    return dynamic_cast<Unit*>(made);
}

BuildingUnit* asUnitOf(int32_t type, engine::ScriptObject* made)
{
    // Types with a class of their own are settled first, then the groups: defences, producers,
    // stores. Any other type needs no more than a BuildingUnit.
    switch (type) {
    case BuildingType::Headquarters: return as<HeadquarterUnit>(made);
    case BuildingType::Troops: return as<TroopUnit>(made);
    case BuildingType::Dome: return as<DomeUnit>(made);
    case BuildingType::RallyFlag: return as<RallyUnit>(made);
    case BuildingType::Titanium: return as<TitaniumUnit>(made);
    case BuildingType::LandingShip: return as<LandingShipUnit>(made);
    case BuildingType::SeaTroops: return as<NavyTroopUnit>(made);
    default: break;
    }
    if (BuildingType::isDefence(type)) return as<DefenceBuildingUnit>(made);
    if (BuildingType::isProducer(type)) return as<ResourceBuildingUnit>(made);
    return BuildingType::isStore(type) ? as<StorageUnit>(made) : as<BuildingUnit>(made);
}

} // namespace

BuildingUnit* unitFor(BaseCity& city, BuildingData& record)
{
    const std::optional<UnitConfig> conf = UnitConfig::ofBuilding(record.confid);
    if (!conf) return nullptr;
    if (conf->buildingType1 == BuildingType::Wall) return WallUnit::create(&city, &record);
    if (conf->buildingType1 == BuildingType::Obstacle) return BuildingUnit::create(&city, &record);
    return as<BuildingUnit>(LuaFuncList::sendCreateBuildingUnitHOOK(&city, &record));
}

BuildingUnit* newUnit(BaseCity& city, int32_t confId, const engine::Vec2& cell)
{
    const std::optional<UnitConfig> conf = UnitConfig::ofBuilding(confId);
    if (!conf) return nullptr;
    if (conf->buildingType1 == BuildingType::Wall) return WallUnit::create(&city, confId, cell);
    engine::ScriptObject* made = LuaFuncList::sendCreateBuildingUnitHOOK(&city, confId, cell);
    BuildingUnit* unit = asUnitOf(conf->buildingType1, made);
    // If the scripts answer a Troops type with a plain BuildingUnit, the cast to TroopUnit gives
    // null. The object is still a unit, so it is told of its removal before null is returned.
    if (BuildingUnit* refused = unit ? nullptr : as<BuildingUnit>(made)) refused->onRemoved();
    return unit;
}

} // namespace varn::UnitKinds
