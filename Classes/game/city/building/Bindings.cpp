// The units of a city as the scripts see them.
#include "engine/script/Binder.h"
#include "game/animation/ActorAnimation.h"
#include "game/city/building/BuildingUI.h"
#include "game/city/building/DefenceUnits.h"
#include "game/city/building/HeadquarterUnit.h"
#include "game/city/building/ResourceUnits.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/scene/BaseCity.h"
#include "game/city/unit/ActorUnit.h"
#include "game/city/unit/FunctionUnit.h"
#include "game/city/wall/WallUnit.h"
#include "game/core/script/LuaBindUiDelegate.h"
#include "game/model/Records.h"
#include "game/ui/widgets/CountdownNode.h"

namespace varn {

namespace {

using engine::overload;
using engine::ScriptClass;
using engine::Vec2;
using Unit = BuildingUnit;
// Each class below is registered under this module name, so a change here changes where scripts
// find all of them.
constexpr const char* kModule = "varncity";

// Pairs the key that scripts read with the member it comes from. The pointer type admits int32_t
// members only; other fields are put into the table by hand in tableOf. The keys are part of what
// scripts rely on, so their spelling, such as forbidenAreaWidth, has to stay even if a member is
// renamed. A new number needs just one more row.
constexpr std::pair<const char*, int32_t UnitConfig::*> kNumbersOfUnits[] = {
    {"sn", &UnitConfig::sn},
    {"buildingClass", &UnitConfig::buildingClass},
    {"buildingType1", &UnitConfig::buildingType1},
    {"buildingType2", &UnitConfig::buildingType2},
    {"width", &UnitConfig::width},
    {"height", &UnitConfig::height},
    {"minAttackRange", &UnitConfig::minAttackRange},
    {"maxAttackRange", &UnitConfig::maxAttackRange},
    {"triggerRadius", &UnitConfig::triggerRadius},
    {"forbidenAreaWidth", &UnitConfig::forbidenAreaWidth},
    {"regenTime", &UnitConfig::regenTime},
    {"hqActorSn", &UnitConfig::hqActorSn},
    {"level", &UnitConfig::level},
    {"hp", &UnitConfig::hp},
    {"damage", &UnitConfig::damage},
    {"alt1Damage", &UnitConfig::alt1Damage},
    {"alt2Damage", &UnitConfig::alt2Damage},
    {"alt3Damage", &UnitConfig::alt3Damage},
    {"attributeId", &UnitConfig::attributeId},
    {"strengthenId", &UnitConfig::strengthenId},
    {"atkAdd", &UnitConfig::atkAdd},
    {"atkValueAdd", &UnitConfig::atkValueAdd},
    {"effectType", &UnitConfig::effectType},
    {"effectValue", &UnitConfig::effectValue},
    {"starLevelId", &UnitConfig::starLevelId},
    {"rangeOverride1", &UnitConfig::rangeOverride1},
    {"rangeOverride2", &UnitConfig::rangeOverride2},
    {"rangeOverride3", &UnitConfig::rangeOverride3},
    {"gradeID", &UnitConfig::gradeID},
    {"areaValue", &UnitConfig::areaValue},
};

// Builds a new table on each call of the script's getConf. It holds copies of the values, so a
// script that writes to it doesn't alter the row that the unit uses.
engine::ScriptValue tableOf(const UnitConfig& conf)
{
    // The fields that are not in kNumbersOfUnits. Keys here and there share one table, and a key
    // in both would end with the value from the loop below.
    engine::ScriptDict table{{"name", conf.name},         {"image", conf.image},     {"secondImage", conf.secondImage},
                             {"leftTime", conf.leftTime}, {"damage1", conf.damage1}, {"damage2", conf.damage2}};
    // Reads the member through its pointer: the pair of "hp" and &UnitConfig::hp sets table["hp"]
    // to conf.hp.
    for (const auto& [name, number] : kNumbersOfUnits) table[name] = conf.*number;
    return table;
}

// A class of building: made for a record, or for a row at a cell.
template <class Kind, class Base>
ScriptClass<Kind> kind(const char* name)
{
    // Both forms go under the one name "create" and differ in their arguments: a city and a
    // record, or a city, a row number and a cell. Kind therefore has to offer both as static
    // functions, or this doesn't compile. The functions take references and pass on addresses, so
    // Kind::create gets no null city or record from here. The word template is needed because the
    // type of the chain depends on Kind.
    return ScriptClass<Kind>(kModule, name)
        .template base<Base>()
        .template fn<[](BaseCity& city, BuildingData& record) { return Kind::create(&city, &record); },
                     [](BaseCity& city, int32_t sn, const Vec2& cell) { return Kind::create(&city, sn, cell); }>("create");
}

// This constant and those after it are not read anywhere; building them at start-up is what
// registers the classes. Within one source file that happens in the order of definition, and each
// class here that serves as a base comes before those that name it. Keep that order for a new
// class. getGridPos has two forms, wrapped in functions of their own: without an argument it asks
// the unit, with a point it passes that point on.
const auto mapUnit =
    ScriptClass<MapUnit>(kModule, "varn.MapUnit")
        .base<DragNode>()
        .fn<&MapUnit::getActor>("getActor")
        .fn<[](MapUnit& self) { return self.getGridPos(); }, [](MapUnit& self, const Vec2& at) { return self.getGridPos(at); }>(
            "getGridPos");

// The functions that every kind of building inherits in scripts. Some names don't map one to one:
// getUpgradeLeftTimereal is a second name for getUpgradeLeftTime, and freeSeconds belongs to
// CountdownNode but is reached through the unit. showCountDown is the form that takes
// milliseconds, a type and a status, whereas getUpgradeLeftTime and getGoldenResearchLeftTime
// answer in seconds. updateCountDownIcon accepts a second number and drops it, so calls with one
// or two arguments do the same. updateData takes either a record or a number with a point.
const auto buildingUnit =
    withLuaFunctions(kind<Unit, MapUnit>("varn.BuildingUnit"))
        .fn<&Unit::addMoveCallBack>("addMoveCallBack")
        .fn<&Unit::build>("build")
        .fn<&Unit::cancelBuild>("cancelBuild")
        .fn<&Unit::clearCountdown>("clearCountdown")
        .fn<&Unit::clearOldPos>("clearOldPos")
        .fn<&Unit::disableDrag>("disableDrag")
        .fn<&Unit::enableDrag>("enableDrag")
        .fn<&CountdownNode::freeSeconds>("freeSeconds")
        .fn<&Unit::getActorPos>("getActorPos")
        .fn<&Unit::getAvailableGridPos>("getAvailableGridPos")
        .fn<&Unit::getBasePos>("getBasePos")
        .fn<&Unit::getBuildingState>("getBuildingState")
        .fn<&Unit::getCity>("getCity")
        .fn<[](Unit& self) { return tableOf(*self.getConf()); }>("getConf")
        .fn<&Unit::getData>("getData")
        .fn<&Unit::getGoldenResearchLeftTime>("getGoldenResearchLeftTime")
        .fn<&Unit::getHeight>("getHeight")
        .fn<&Unit::getNeighbourGrid>("getNeighbourGrid")
        .fn<&Unit::getNodeByVarStr>("getNodeByVarStr")
        .fn<&Unit::getSelfRect>("getSelfRect")
        .fn<&Unit::getShopId>("getShopId")
        .fn<&Unit::getSize>("getSize")
        .fn<&Unit::getUpgradeLeftTime>("getUpgradeLeftTime")
        .fn<&Unit::getUpgradeLeftTime>("getUpgradeLeftTimereal")
        .fn<&Unit::hide>("hide")
        .fn<&Unit::hideCD>("hideCD")
        .fn<&Unit::hideInfo>("hideInfo")
        .fn<&Unit::initBuildUI>("initBuildUI")
        .fn<&Unit::isEnableDrag>("isEnableDrag")
        .fn<&Unit::isLayDown>("isLayDown")
        .fn<&Unit::isNew>("isNew")
        .fn<&Unit::layDown>("layDown")
        .fn<&Unit::liftUp>("liftUp")
        .fn<&Unit::onDragCancel>("onDragCancel")
        .fn<&Unit::onDragEnd>("onDragEnd")
        .fn<&Unit::resetToOldPos>("resetToOldPos")
        .fn<&Unit::saveLastCDState>("saveLastCDState")
        .fn<&Unit::setBasePos>("setBasePos")
        .fn<&Unit::setConfValue>("setConfValue")
        .fn<&Unit::setCountdownVisible>("setCountdownVisible")
        .fn<&Unit::setMoveWithMsg>("setMoveWithMsg")
        .fn<&Unit::setNewPos>("setNewPos")
        .fn<&Unit::setShopID>("setShopID")
        .fn<&Unit::setState>("setState")
        .fn<&Unit::setUIVisible>("setUIVisible")
        .fn<&Unit::show>("show")
        .fn<&Unit::showBloodbar>("showBloodbar")
        .fn<&Unit::showCD>("showCD")
        .fn<overload<int64_t, int32_t, int32_t>(&Unit::showCountDown)>("showCountDown")
        .fn<&Unit::showDustEffect>("showDustEffect")
        .fn<&Unit::showHeroDefend>("showHeroDefend")
        .fn<&Unit::showInfo>("showInfo")
        .fn<&Unit::showInfoCountDown>("showInfoCountDown")
        .fn<&Unit::showStatueEffect>("showStatueEffect")
        .fn<&Unit::showStatueStength>("showStatueStength")
        .fn<&Unit::showUpdateArrow>("showUpdateArrow")
        .fn<&Unit::trainning>("trainning")
        .fn<[](Unit& self, int32_t type, std::optional<int64_t>) { self.updateCountDownIcon(type); }>("updateCountDownIcon")
        .fn<overload<BuildingData*>(&Unit::updateData), overload<int32_t, const Vec2&>(&Unit::updateData)>("updateData")
        .fn<&Unit::updateData2Lua>("updateData2Lua")
        .fn<&Unit::updateSpeedBuffer>("updateSpeedBuffer")
        .fn<&Unit::updateUI>("updateUI");

// From here on a building class adds only its name, its base and its own two forms of create; the
// other functions come through the base. Without an own create a script would get the base's, and
// with it an object of the base class.
const auto headquarters = kind<HeadquarterUnit, Unit>("varn.HeadquarterUnit");
const auto titanium = kind<TitaniumUnit, Unit>("varn.TitaniumUnit");
const auto defence = kind<DefenceBuildingUnit, Unit>("varn.DefenceBuildingUnit");
// Its base is DefenceBuildingUnit and not the plain unit, so it belongs after defence.
const auto dome = kind<DomeUnit, DefenceBuildingUnit>("varn.DomeUnit");
const auto wall = kind<WallUnit, Unit>("varn.WallUnit");
const auto producer = kind<ResourceBuildingUnit, Unit>("varn.ResourceBuildingUnit");
const auto mine = kind<MineUnit, ResourceBuildingUnit>("varn.MineUnit");
const auto store = kind<StorageUnit, Unit>("varn.StorageUnit");
// The common base of the yard, the landing ship and the harbour yard below; the rally flag reaches
// it by way of TroopUnit.
const auto troops = kind<BaseTroopUnit, Unit>("varn.BaseTroopUnit");
const auto yard = kind<TroopUnit, BaseTroopUnit>("varn.TroopUnit");
const auto flag = kind<RallyUnit, TroopUnit>("varn.RallyUnit");
const auto landingShip = kind<LandingShipUnit, BaseTroopUnit>("varn.LandingShipUnit");
const auto harbourYard = kind<NavyTroopUnit, BaseTroopUnit>("varn.NavyTroopUnit");
// Registered without kind and so without a create: scripts can use the MapUnit functions on such a
// unit, but have no way here to make one.
const auto functionUnit = ScriptClass<FunctionUnit>(kModule, "varn.FunctionUnit").base<MapUnit>();

// Derives from MapUnit and not from BuildingUnit, so none of the building functions apply. Two
// entries take more than they use: moveTo accepts a third, optional flag and ignores it, and
// setAlive accepts its flag and does nothing. Both let a script call them in that form without an
// error.
const auto actorUnit =
    ScriptClass<ActorUnit>(kModule, "varn.ActorUnit")
        .base<MapUnit>()
        .fn<[](BaseCity& city, int32_t sn, const Vec2& position, std::optional<int32_t> skinSn, std::optional<int32_t>) {
            // A script may leave out the skin, which then counts as 0. The last optional number is
            // accepted and not passed on.
            return ActorUnit::create(&city, sn, position, skinSn.value_or(0));
        }>("create")
        .fn<&ActorUnit::addActionCallback>("addActionCallback")
        .fn<&ActorUnit::addMoveCallback>("addMoveCallback")
        .fn<&ActorUnit::fold>("fold")
        .fn<&ActorUnit::getId>("getId")
        .fn<&ActorUnit::getResUI>("getResUI")
        .fn<&ActorUnit::getTeamIndex>("getTeamIndex")
        .fn<&ActorUnit::loadResUI>("loadResUI")
        .fn<&ActorUnit::moveComplete>("moveComplete")
        .fn<[](ActorUnit& self, const Vec2& target, float facing, std::optional<bool>) { self.moveTo(target, facing); }>("moveTo")
        .fn<&ActorUnit::moveToDirect>("moveToDirect")
        .fn<&ActorUnit::moveToTarget>("moveToTarget")
        .fn<&ActorUnit::removeMoveCallback>("removeMoveCallback")
        .fn<[](ActorUnit&, bool) {}>("setAlive")
        .fn<&ActorUnit::setHome>("setHome")
        .fn<&ActorUnit::stopPatrol>("stopPatrol")
        .fn<&ActorUnit::turnTo>("turnTo")
        .fn<&ActorUnit::unFold>("unFold")
        .fn<&ActorUnit::unload>("unload");

// The wrapper around create fixes the script's form to one without arguments.
const auto selection =
    ScriptClass<BuildingUI>(kModule, "varn.BuildingUI")
        .base<engine::Node>()
        .fn<[] { return BuildingUI::create(); }>("create")
        .fn<&BuildingUI::hide>("hide")
        .fn<&BuildingUI::listResponder>("listResponder")
        .fn<&BuildingUI::setUIMode>("setUIMode")
        .fn<&BuildingUI::show>("show")
        .fn<&BuildingUI::updateData>("updateData");

// Inherits show, hide, setUIMode and the rest from BuildingUI, and needs its own create because
// the inherited one makes a plain BuildingUI.
const auto confirmation =
    ScriptClass<BuildingBuildUI>(kModule, "varn.BuildingBuildUI")
        .base<BuildingUI>()
        .fn<[] { return BuildingBuildUI::create(); }>("create")
        .fn<&BuildingBuildUI::getYesBtnNode>("getYesBtnNode")
        .fn<&BuildingBuildUI::getNoBtnNode>("getNoBtnNode");

} // namespace

} // namespace varn
