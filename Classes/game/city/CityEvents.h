// The city, its main screen and the panels round its buildings.
#pragma once

#include "game/core/event/EventId.h"

namespace varn {

// Forward declarations are enough for the events below that carry these classes, since they do so
// by pointer. Code that looks into such an object has to include its definition.
class BuildingData;
class ConfDeco;
class DefenceData;
// CountdownPriceChanged and BuildingWorkEnded carry this enum by value, which needs its size. The
// fixed underlying type gives that without the list of values; the full definition must name int
// too, or the two declarations clash.
enum FinishCostType : int;

} // namespace varn

namespace varn::Event {

// Each entry gives a name, a number and then the types that travel with the event, in the order in
// which sender and listener must agree: CountdownPriceChanged carries an int64_t, a FinishCostType
// and an int32_t. An entry without types says only that something happened, so a listener to
// BuildingCountdownChanged isn't told which building it was and has to ask for the state itself.
// Numbers rise down the list and none occurs twice; a new entry put in its place by number keeps a
// clash easy to see. Pointers travel bare, so the event doesn't keep their objects alive.
EVENT(PaymentGiftAsked, 2627)                                    // by scripts
EVENT(BagItemPicked, 161104, int32_t, int32_t, int32_t, int64_t) // sn, row, number, item id
EVENT(CitySelectionChanged, 170000)
EVENT(PlacingCancelled, 170002)
EVENT(CityDeselectAsked, 170006)
EVENT(WorkerQueueTextChanged, 170011)
EVENT(BuildingCountdownChanged, 170013)
EVENT(BuildingUnitRenewed, 170014)
EVENT(ProductionCountdownShown, 170033, BuildingData*)
EVENT(RallyFlagsChanged, 170036)
EVENT(PatrolSwitched, 170037)
EVENT(ProductionEnded, 170040, int32_t) // barracks' building type
EVENT(StatuePlacingAsked, 170046, const ConfDeco*)
EVENT(ReportButtonAsked, 170047)
EVENT(WeaponPicked, 180000, int32_t)
EVENT(ArmyGroupRowPicked, 180001, int32_t)
EVENT(ResourceCitySelectionChanged, 180002)
EVENT(AddArmyButtonChanged, 180005)
EVENT(NothingToGuide, 200027)
EVENT(DefencePowerUpAsked, 200102, int32_t, DefenceData*) // for the panel that has just been shown: row, record or null
EVENT(HeadquartersStand, 920002)
EVENT(UnitPlaceChecked, 920003, bool)
EVENT(UnitDragged, 920004)
EVENT(UnitLaidDown, 920005)
EVENT(SpeedUpItemUsed, 920007, int32_t)
EVENT(FunctionUnitTapped, 960002, int64_t)
EVENT(ChargeGiftOver, 960003)
EVENT(FerryReset, 960006)
EVENT(CountdownPriceChanged, 970002, int64_t, FinishCostType, int32_t) // unit, kind, diamonds
EVENT(BuildingWorkEnded, 970003, FinishCostType)
EVENT(LivenessAsked, 970200)
EVENT(LivenessForScripts, 970202)
EVENT(StatueInfoAsked, 970400)
EVENT(StatueImproveAsked, 970401)
EVENT(StatueRecastAsked, 970402)
EVENT(HeroesAsked, 970601)
EVENT(ScoutedCityDescribed, 970604)
EVENT(ScoutedCityRemoved, 970605)
EVENT(HeroDrawAsked, 970606)
EVENT(MainGiftAsked, 970608)
EVENT(MainFaceScriptNotice, 970609)
EVENT(ScoutedCityEntered, 970811)
EVENT(ScoutedCityLeft, 970812)
EVENT(SoldierActivated, 971001, std::string)
EVENT(MainFaceIn, 980104)
EVENT(ResearchSpeedAsked, 980621)
EVENT(DefendersAsked, 980623)
EVENT(TechSpecialTab, 980627, std::string)
EVENT(TechUpgradeTab, 980628)
EVENT(ResearchScriptsDone, 980629)
EVENT(ActivityPanelAsked, 980700, std::string)
EVENT(GuideChainOver, 980701)
EVENT(ProductionShown, 980706)
EVENT(TroopBuildingsRefreshed, 980708)
EVENT(BuildingButtonsIn, 980710)
EVENT(BuildingButtonsOut, 980711)
EVENT(BuildMenuShown, 980712)
EVENT(CameraMoveEnded, 980713)
EVENT(ItemSourceAsked, 980730, std::string)
EVENT(MainChainNoticed, 990002)
EVENT(ResearchShown, 996001)
EVENT(ResearchUpdating, 996002)
EVENT(ResearchUpdated, 996003)
EVENT(TechPanelFilling, 996004)
EVENT(TechPanelFilled, 996005)
EVENT(TechDataSetting, 996006, std::string)
EVENT(TechDataSet, 996007, std::string)
EVENT(SkillInfoSetting, 996008, std::string)
EVENT(SkillInfoSet, 996009, std::string)
EVENT(SkillInfoUpdating, 996010)
EVENT(SkillInfoUpdated, 996011)
EVENT(ArmyInfoSetting, 996012, std::string)
EVENT(ArmyInfoSet, 996013, std::string)
EVENT(ArmyInfoUpdating, 996014)
EVENT(ArmyInfoUpdated, 996015)
EVENT(BuildingDetailSetting, 996016, std::string)
EVENT(BuildingDetailSet, 996017, std::string)
EVENT(BuildingDetailUpdating, 996018)
EVENT(BuildingDetailUpdated, 996019)
EVENT(BuildingUpgradeSetting, 996020, std::string)
EVENT(BuildingUpgradeSet, 996021, std::string)
EVENT(BuildingUpgradeUpdating, 996022)
EVENT(BuildingUpgradeUpdated, 996023)
EVENT(DockLevelledUp, 996024, std::string)
EVENT(ScoutedBuildingInfo, 996027, std::string)
EVENT(ScoutedBuildingTapped, 996028, std::string)
EVENT(SeaShieldHidden, 997000)

} // namespace varn::Event
