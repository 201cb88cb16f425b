// The cities and their modules as the scripts see them.
#include "engine/node/Shapes.h"
#include "engine/script/Binder.h"
#include "game/city/building/BuildingUI.h"
#include "game/city/scene/City.h"
#include "game/city/scene/MainCityModule.h"
#include "game/city/scene/OtherCityModules.h"
#include "game/city/scene/ResCity.h"
#include "game/city/scene/ScoutCity.h"
#include "game/city/unit/ActorUnit.h"
#include "game/city/wall/WallUnit.h"
#include "game/config/ConfShopItem.h"
#include "game/model/city/MainCityModel.h"

namespace varn {

namespace {

using engine::overload;
using engine::ScriptClass;
using engine::Vec2;
// The seven city and module classes below register under this name. The model at the end is the
// exception and goes under "varnmodel", so a change here does not move it.
constexpr const char* kModule = "varncity";

// The chain of calls runs while this constant is initialised, so registering needs no call from
// elsewhere, and the constant itself is not read again. Constants of one file are initialised from
// top to bottom, so BaseCity is described before the classes that name it as their base; keep it
// first. A script may leave out the idle argument of getBuildingByType, which then counts as
// false. isValidPosition takes either a building or a position. The three raw test functions
// return 0, which tells Lua that they push no results.
const auto baseCity =
    ScriptClass<BaseCity>(kModule, "varn.BaseCity")
        .base<InteractLayer>()
        .fn<&BaseCity::create>("create")
        .fn<&BaseCity::addActor>("addActor")
        .fn<&BaseCity::addMapUnit>("addMapUnit")
        .fn<&BaseCity::clearGrid>("clearGrid")
        .fn<&BaseCity::createBuildingUnit>("createBuildingUnit")
        .fn<&BaseCity::drawDefenceArea>("drawDefenceArea")
        .fn<&BaseCity::drawMapGrid>("drawMapGrid")
        .fn<&BaseCity::getActorUnit>("getActorUnit")
        .fn<&BaseCity::getBgNode>("getBgNode")
        .fn<&BaseCity::getBuildingByConfId>("getBuildingByConfId")
        .fn<[](BaseCity& self, int32_t type, std::optional<bool> idle) { return self.getBuildingByType(type, idle.value_or(false)); }>(
            "getBuildingByType")
        .fn<&BaseCity::getBuildingUnitByID>("getBuildingUnitByID")
        .fn<&BaseCity::getBuildingUnitByStrID>("getBuildingUnitByStrID")
        .fn<&BaseCity::getBuildingsByTypes>("getBuildingsByTypes")
        .fn<&BaseCity::getCurrentScale>("getCurrentScale")
        .fn<&BaseCity::getFgNode>("getFgNode")
        .fn<&BaseCity::getFuncNode>("getFuncNode")
        .fn<&BaseCity::getMapConfig>("getMapConfig")
        .fn<&BaseCity::getMapLayer>("getMapLayer")
        .fn<&BaseCity::getMapUtils>("getMapUtils")
        .fn<[](BaseCity& self, engine::Touch* touch) { return self.getTouchUnit(touch); }>("getTouchUnit")
        .fn<&BaseCity::initMapData>("initMapData")
        .fn<&BaseCity::initPathFindingData>("initPathFindingData")
        .fn<[](BaseCity& self, BuildingUnit& unit) { return self.isValidPosition(&unit); },
            overload<const Vec2&>(&BaseCity::isValidPosition)>("isValidPosition")
        .fn<&BaseCity::moveToCenter>("moveToCenter")
        .fn<&BaseCity::moveToPos>("moveToPos")
        .fn<&BaseCity::removeActor>("removeActor")
        .fn<&BaseCity::removeMapUnit>("removeMapUnit")
        .fn<&BaseCity::resetDefenceArea>("resetDefenceArea")
        .fn<&BaseCity::setMapData>("setMapData")
        .fn<&BaseCity::showMapGrid>("showMapGrid")
        .fn<&BaseCity::updateDefenceArea>("updateDefenceArea")
        .fn<&BaseCity::updatePathData>("updatePathData")
        .raw("initTest", [](lua_State*) { return 0; })
        .raw("processTest", [](lua_State*) { return 0; })
        .raw("destropTest", [](lua_State*) { return 0; });

// Scripts reach the conversion between cells and world positions through getMapUtils of a city. No
// create is registered for it, so this binding offers scripts no way to make one.
const auto mapUtils =
    ScriptClass<MapUtils>(kModule, "varn.MapUtils").fn<&MapUtils::cellToWorld>("cellToWorld").fn<&MapUtils::worldToCell>("worldToCell");

// Lambdas stand where the script's arguments differ from the method's or where a name is
// overloaded. buyBuilding takes the row number of a shop item and looks the row up before it calls
// the city. moveToCenter without arguments goes to the city's own default centre, while with
// arguments the form of BaseCity is taken. listResponder runs join(), the same call that ends
// initWithFile.
const auto city =
    ScriptClass<City>(kModule, "varn.City")
        .base<BaseCity>()
        .fn<[](const MapConfig& config) { return City::create(config); }>("create")
        .fn<[](City& self, int32_t shopItem) { return self.buyBuilding(rowOf<ConfShopItem>(shopItem)); }>("buyBuilding")
        .fn<&City::createMapUnit>("createMapUnit")
        .fn<[](City& self, WallUnit* wall) { self.freeLastWall(wall); }>("freeLastWall")
        .fn<&City::getBuildingBuildUI>("getBuildingBuildUI")
        .fn<[](City& self) { self.join(); }>("listResponder")
        .fn<[](City& self) { self.moveToCenter(); }, &BaseCity::moveToCenter>("moveToCenter")
        .fn<&City::showBuildingInfo>("showBuildingInfo")
        .fn<&City::touchUnit>("touchUnit")
        .fn<&City::unitTouch>("unitTouch")
        .fn<&City::updateCommandBuildingInfo>("updateCommandBuildingInfo")
        .fn<[](City& self, WallUnit* wall, int side) { self.updateWallDir(wall, side); }>("updateWallDir");

// listResponder does nothing here, while on the player's city it joins the event listeners. Having
// the name on both lets a script call it without asking which of the two it holds, so keep the
// empty function.
const auto resCity =
    ScriptClass<ResCity>(kModule, "varn.ResCity")
        .base<BaseCity>()
        .fn<[](const MapConfig& config) { return ResCity::create(config); }>("create")
        .fn<&ResCity::getCurrentBuilding>("getCurrentBuilding")
        .fn<[](ResCity&) {}>("listResponder")
        .fn<&ResCity::showBlockArea>("showBlockArea")
        .fn<&ResCity::touchUnit>("touchUnit")
        .fn<&ResCity::updateData>("updateData");

// Unlike the two city classes above, this one registers no listResponder, and BaseCity has none to
// inherit either. Its create has a lambda of its own, so that the script gets a ScoutCity and not
// what the create of BaseCity would make.
const auto scoutCity =
    ScriptClass<ScoutCity>(kModule, "varn.ScoutCity")
        .base<BaseCity>()
        .fn<[](const MapConfig& config) { return ScoutCity::create(config); }>("create")
        .fn<&ScoutCity::getBuildingInfoView>("getBuildingInfoView")
        .fn<&ScoutCity::updateBuildingInfo>("updateBuildingInfo")
        .fn<&ScoutCity::updateData>("updateData");

// init is registered beside create, so a script can call it by name. The lambda gives create a
// plain form without arguments.
const auto mainCityModule =
    ScriptClass<MainCityModule>(kModule, "varn.MainCityModule")
        .base<BaseUIModule>()
        .fn<[] { return MainCityModule::create(); }>("create")
        .fn<&MainCityModule::init>("init")
        .fn<&MainCityModule::getCity>("getCity")
        .fn<&MainCityModule::setBlackNodeVisible>("setBlackNodeVisible");

// Scripts get the module and its city from here; whatever else they call on it has to come from
// BaseUIModule. Unlike the module above, it registers no init of its own.
const auto scoutCityModule =
    ScriptClass<ScoutCityModule>(kModule, "varn.ScoutCityModule")
        .base<BaseUIModule>()
        .fn<[] { return ScoutCityModule::create(); }>("create")
        .fn<&ScoutCityModule::getCity>("getCity");

// Those functions of the city's model that take what the model knows by name only.
const auto model =
    ScriptClass<MainCityModel>("varnmodel", "varn.MainCityModel")
        .fn<[](MainCityModel& self, BuildingUnit* unit) { self.setCurrentSelectBuilding(unit); }>("setCurrentSelectBuilding")
        .fn<[](MainCityModel& self, BaseCity* shown) { self.setCity(shown); }>("setCity")
        .fn<&MainCityModel::canAddArmyInBuilding>("canAddArmyInBuilding");

} // namespace

} // namespace varn
