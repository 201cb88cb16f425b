// What scripts ask of the city. Records come as tables, in which 64-bit numbers are decimal texts; rows of the
// configuration are named by their sn.
#include "engine/node/Node.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorAttributeInfo.h"
#include "game/config/ConfBuildAttributeInfo.h"
#include "game/config/ConfBuildStarLevel.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfShopItem.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfSkillAttributeInfo.h"
#include "game/config/ConfStarLevel.h"
#include "game/config/ConfTacticalUpgrade.h"
#include "game/config/ConfTech.h"
#include "game/core/base/StringUtil.h"
#include "game/model/ScriptRecords.h"
#include "game/model/city/MainCityModel.h"

#include <army.pb.h>
#include <city.pb.h>
#include <monument.pb.h>
#include <payment.pb.h>
#include <tech.pb.h>

namespace varn {

using engine::ScriptArray;
using engine::ScriptDict;
using engine::ScriptValue;
using City = MainCityModel;

namespace {

// A script number held as a double is exact for whole numbers only up to 2^53, so 9007199254740993
// would come out as 9007199254740992. As text, an id survives the way to the scripts and back.
ScriptValue text(int64_t number) { return std::to_string(number); }

ScriptArray numbers(const std::vector<int32_t>& list) { return {list.begin(), list.end()}; }

ScriptDict tableOf(const DecoData::SecondAttribute& attribute)
{
    return {{"id", attribute.id}, {"value", attribute.value}, {"lock", attribute.lock}};
}

// upgradeTime is what told() gives and upgradeTimeEnd is the end of the same timer. lineLifeTime
// is an end as well, of the rent, in spite of a name that sounds like a duration.
ScriptDict tableOf(const ResearchWorker& line)
{
    return {{"id", text(line.id)},
            {"upgradingId", line.techId},
            {"upgradeTime", text(line.researchTime.told())},
            {"lineLifeTime", text(line.rentTime.end())},
            {"isEverLine", line.permanent},
            {"hasSpeedUp", line.hasSpeedUp},
            {"isGoldenLine", line.golden},
            {"workerType", line.type},
            {"upgradeTimeEnd", text(line.researchTime.end())}};
}

// Declared ahead of tablesOf, which calls tableOf by its plain name. Lookup by argument type
// searches varn but not this unnamed namespace, so an overload that is first declared below the
// template would not be found.
ScriptDict tableOf(const BuildingData* record);
ScriptDict tableOf(const DefenceData* record);
ScriptDict tableOf(const ArmyData& army);

// The type of the list's elements, not of the object behind a pointer, picks the overload.
// BaseTroopData pointers convert to BuildingData and get the full table with className, while
// DefenceData pointers match their own, differently shaped table exactly.
template <class Record>
ScriptArray tablesOf(const std::vector<Record>& records)
{
    ScriptArray tables;
    for (const Record& record : records) tables.emplace_back(tableOf(record));
    return tables;
}

// The fields of each kind, with its class name. The more special kinds come first.
void addKind(ScriptDict& table, const BuildingData& record)
{
    // Takes in every class derived from BaseTroopData. A TroopData record is therefore told to
    // scripts as "BaseTroopData", and only flags get a name of their own.
    if (const auto* troops = dynamic_cast<const BaseTroopData*>(&record)) {
        // Looked for inside this branch because a flag needs all the troop fields as well. As a
        // later branch of the chain it would not be reached.
        const auto* flag = dynamic_cast<const FlagData*>(troops);
        // leftTime and finishTime are of the production here. Other kinds use the key leftTime for
        // another timer, so a script has to look at className before it reads it. actorType
        // carries buildId, the number that getMyArmyData passes to getRealActivedTypeSn.
        table.insert({{"actors", numbers(troops->actors)},
                      {"leftTime", text(troops->productionTime.told())},
                      {"finishTime", text(troops->productionTime.end())},
                      {"group", troops->controlGroup},
                      {"actorType", troops->buildId},
                      {"serialNumber", troops->serialNumber},
                      {"actorId", troops->actorId},
                      {"className", flag ? "FlagData" : "BaseTroopData"}});
        // The key is missing for troops that are not a flag, rather than being there with a 0.
        if (flag) table["state"] = flag->state;
    } else if (const auto* titanium = dynamic_cast<const TitaniumData*>(&record)) {
        // The timer of a monument has a key of its own, monumentLeftTime, and not the leftTime
        // that the other kinds share.
        table.insert({{"monumentId", titanium->monumentId},
                      {"attributeId", titanium->attributeId},
                      {"place", titanium->place},
                      {"monumentLeftTime", text(titanium->monumentTime.told())},
                      {"className", "TitaniumData"}});
    } else if (const auto* deco = dynamic_cast<const DecoData*>(&record)) {
        // leftTime is the strengthening here, not a production. The second attributes become an
        // array of small tables, which is empty when the record has none.
        table.insert({{"secondAttributes", tablesOf(deco->secondAttributes)},
                      {"attributeId", deco->attributeId},
                      {"strengthenId", deco->strengthenId},
                      {"leftTime", text(deco->strengthenTime.told())},
                      {"replaceAttributeId", deco->replaceAttributeId},
                      {"replaceAttributeValue", deco->replaceAttributeValue},
                      {"statuePos", deco->statuePos},
                      {"className", "DecoData"}});
    } else if (const auto* headquarters = dynamic_cast<const HeaderQuarterData*>(&record)) {
        table.insert({{"mode", headquarters->mode}, {"className", "HeaderQuarterData"}});
    } else if (const auto* research = dynamic_cast<const ResearchData*>(&record)) {
        // techids are plain numbers, but the workers are whole tables in the form that the
        // script's getResearchWorkers also gives, so scripts can read both with the same code.
        table.insert({{"techids", numbers(research->techIds)}, {"workers", tablesOf(research->workers)}, {"className", "ResearchData"}});
    } else if (const auto* storage = dynamic_cast<const StorageData*>(&record)) {
        // The amount goes through saturated and stays a number, unlike the amounts of a bunker
        // below, which are texts. A script that handles both has to convert the latter before it
        // calculates.
        table.insert({{"amount", saturated(storage->amount)}, {"currency", storage->currency}, {"className", "StorageData"}});
    } else if (const auto* defence = dynamic_cast<const DefenceData*>(&record)) {
        // leftTime and leftTimeGet are taken from one timer, the first by told() and the second by
        // toldAt(), so they belong together. The same four fields appear in the table for
        // DefenceData pointers below; a change to one of the two should be made in the other.
        table.insert({{"strengthenLevel", defence->strengthenLevel},
                      {"leftTime", text(defence->strengthenTime.told())},
                      {"leftTimeGet", text(defence->strengthenTime.toldAt())},
                      {"starLevelId", defence->starLevelId},
                      {"className", "DefenceData"}});
    } else if (const auto* bunker = dynamic_cast<const BunkerData*>(&record)) {
        // Built up first and inserted as a whole, so that currencyList is there as an empty array
        // even when the bunker holds nothing.
        ScriptArray currencies;
        for (const auto& [type, amount] : bunker->getResourceList())
            currencies.emplace_back(ScriptDict{{"type", type}, {"currency", text(amount)}});
        table.insert({{"currencyList", currencies}, {"className", "BunkerData"}});
    } else {
        // Catches plain records and kinds without a branch above. With it className is set
        // whichever way the chain goes, and scripts can rely on finding it.
        table["className"] = "BuildingData";
    }
}

// Reads through the pointer at once, so callers must not pass null; the script's
// getBuildingDataById tests for it before it comes here. The table is a copy: writing to it
// changes nothing in the city, and later changes of the record do not show in it.
ScriptDict tableOf(const BuildingData* record)
{
    ScriptDict table{{"id", text(record->id)},   {"x", record->x},         {"y", record->y},      {"confid", record->confid},
                     {"status", record->status}, {"extra", record->extra}, {"type", record->type}};
    // Goes by the real class of the object, so a DefenceData record that arrives as a BuildingData
    // pointer still gets its own fields and class name.
    addKind(table, *record);
    return table;
}

// The two damages have no source.
ScriptDict tableOf(const DefenceData* record)
{
    // Leaner than the general table: it has no className, type or extra, but the two damages.
    // Which form a script sees depends on the call: getDefenceBuildingList gives this one if its
    // list is of DefenceData pointers, and getBuildingList gives the general one.
    return {{"id", text(record->id)},
            {"x", record->x},
            {"y", record->y},
            {"confid", record->confid},
            {"status", record->status},
            {"strengthenLevel", record->strengthenLevel},
            {"leftTime", text(record->strengthenTime.told())},
            {"leftTimeGet", text(record->strengthenTime.toldAt())},
            {"starLevelId", record->starLevelId},
            {"damage1", 0.0},
            {"damage2", 0.0}};
}

ScriptDict tableOf(const ArmyData& army)
{
    // Needs an actor that is not null, which getMyArmyData ensures by leaving out units without a
    // row. sn is a wrapped number, so it is unwrapped here before it goes into the table. The star
    // level and the skin of the entry are not passed on.
    return {{"level", army.actor->level}, {"confid", army.actor->sn.getVal()}, {"count", army.count}};
}

// Gives an array for one record as well as for many, so lookups by id and by type look the same to
// a script.
ScriptValue buildings(const std::vector<BuildingData*>& records) { return tablesOf(records); }

template <class Row>
engine::ScriptValue snOf(const Row* row)
{
    // No row gives an empty value instead of 0, so that a script can tell a missing row from a
    // number. The cast unwraps sn to a plain number.
    return row ? ScriptValue(static_cast<int32_t>(row->sn)) : ScriptValue();
}
template <class Row>
const Row* rowIfNamed(std::optional<int32_t> sn)
{
    // For arguments that a script may leave out. Without a number the result is null and no row is
    // looked up; a number goes to rowOf like any other.
    return sn ? rowOf<Row>(*sn) : nullptr;
}

} // namespace

// The class is registered while the static objects of this source are initialised, before the
// model below, as the order within one source is that of definition. Scripts can make a record,
// fill it and hand it to addBuildingData or updateBuildingData. This is the object itself, unlike
// the tables that the queries of the model give. getId answers with a text, like the ids in those
// tables. extra can be read here but not set, and type is not offered.
static const auto recordBinding =
    engine::ScriptClass<BuildingData>("varnmodel", "varn.BuildingData")
        .constructor()
        .fn<[](BuildingData& self) { return std::to_string(self.id); }>("getId")
        .fn<[](BuildingData& self, int64_t id) { self.id = id; }>("setId")
        .fn<[](BuildingData& self) { return self.confid; }>("getConfid")
        .fn<[](BuildingData& self, int32_t confid) { self.confid = confid; }>("setConfid")
        .fn<[](BuildingData& self) { return self.x; }>("getX")
        .fn<[](BuildingData& self, int32_t x) { self.x = x; }>("setX")
        .fn<[](BuildingData& self) { return self.y; }>("getY")
        .fn<[](BuildingData& self, int32_t y) { self.y = y; }>("setY")
        .fn<[](BuildingData& self) { return self.status; }>("getStatus")
        .fn<[](BuildingData& self, int32_t status) { self.status = status; }>("setStatus")
        .fn<[](BuildingData& self) { return self.extra; }>("getExtra");

// The quoted names are what scripts call: a C++ method can be renamed freely as long as its text
// stays. Members that take and give simple values are bound directly. Lambdas stand in where a row
// has to be found by its sn, a record turned into a table, or a 64-bit number into text. Handlers
// wrapped in OfBytes take a message as bytes. Two functions under one name, as for canAddArmy and
// getBuildingMaxNum, differ in the number of their arguments.
static const auto binding =
    engine::ScriptClass<City>("varnmodel", "varn.MainCityModel")
        .fn<&City::Instance>("Instance")
        .fn<&City::clear>("clear")
        // Messages, as the bytes of their frames
        .fn<&City::startBuildingInfo>("startBuildingInfo")
        .fn<&City::endBuildingInfo>("endBuildingInfo")
        .fn<&OfBytes<&City::processCommonBuildingData>::call>("processCommonBuildingData")
        .fn<&OfBytes<&City::processDecoData>::call>("processDecoData")
        .fn<&OfBytes<&City::processHeaderQuarters>::call>("processHeaderQuarters")
        .fn<&OfBytes<&City::processDefenceBuildingData>::call>("processDefenceBuildingData")
        .fn<&OfBytes<&City::processRallyFlagData>::call>("processRallyFlagData")
        .fn<&OfBytes<&City::processResearchAgencyData>::call>("processResearchAgencyData")
        .fn<&OfBytes<&City::processTroopTarmacData>::call>("processTroopTarmacData")
        .fn<&OfBytes<&City::processWeaponCommandBuildingData>::call>("processWeaponCommandBuildingData")
        .fn<&OfBytes<&City::processStockBuildingData>::call>("processStockBuildingData")
        .fn<&OfBytes<&City::processTitaniumData>::call>("processTitaniumData")
        .fn<&OfBytes<&City::updateTitaniumStatueTime>::call>("updateTitaniumStatueTime")
        .fn<&OfBytes<&City::processPowerStrengthenSkillChange>::call>("processPowerStrengthenSkillChange")
        .fn<&OfBytes<&City::processBuildingStrengthenUpdate>::call>("processBuildingStrengthenUpdate")
        .fn<&OfBytes<&City::processDestroyBuildings>::call>("processDestroyBuildings")
        .fn<&OfBytes<&City::removeBuilding>::call>("removeBuilding")
        .fn<&OfBytes<&City::addActor>::call>("addActor")
        .fn<&OfBytes<&City::removeActor>::call>("removeActor")
        .fn<&OfBytes<&City::updateActorTime>::call>("updateActorTime")
        .fn<&OfBytes<&City::updateDecoData>::call>("updateDecoData")
        .fn<&OfBytes<&City::updateTechNology>::call>("updateTechNology")
        .fn<&OfBytes<&City::onUpgradeTechResult>::call>("onUpgradeTechResult")
        .fn<&OfBytes<&City::onUpgradeTechCompleteResult>::call>("onUpgradeTechCompleteResult")
        .fn<&OfBytes<&City::saveSoldierActive>::call>("saveSoldierActive")
        .fn<&OfBytes<&City::initBuildingQueue>::call>("initBuildingQueue")
        .fn<&OfBytes<&City::updateBuildingWorker>::call>("updateBuildingWorker")
        .fn<&OfBytes<&City::savePaymentGiftList>::call>("savePaymentGiftList")
        .fn<&City::clearPaymentGiftList>("clearPaymentGiftList")
        .fn<&City::RemoveBuildingWorker>("RemoveBuildingWorker")
        .fn<&City::updateBuildingOutLine>("updateBuildingOutLine")
        .fn<[](City& self, BuildingData& record) { self.addBuildingData(&record); }>("addBuildingData")
        .fn<[](City& self, BuildingData& record) { self.updateBuildingData(engine::RefPtr<BuildingData>(&record)); }>("updateBuildingData")
        .fn<&City::removeBuildingData>("removeBuildingData")
        .fn<&City::removeSceneObjectResult>("removeSceneObjectResult")
        // Records as tables
        .fn<[](City& self) {
            // The key of the map is dropped, since each table carries the same building's id as a
            // text. Every call builds all the tables anew, so a script that needs a single
            // building is better served by getBuildingDataById.
            ScriptArray tables;
            for (const auto& [id, record] : self.getBuildingList()) tables.emplace_back(tableOf(record.get()));
            return ScriptValue(tables);
        }>("getBuildingList")
        .fnOrNothing<[](City& self) { return ScriptValue(tablesOf(self.getTroopData())); }>("getTroopData")
        .fn<[](City& self, const std::string& id) {
            // The id comes in as the decimal text that the tables and getId give out, and is
            // parsed back to 64 bits here.
            BuildingData* record = self.getBuildingDataById(StringUtil::ParseI64(id));
            // An unknown id gives an empty array and a known one an array of one table. A script
            // therefore tests the length, and takes the first element.
            return buildings(record ? std::vector<BuildingData*>{record} : std::vector<BuildingData*>());
        }>("getBuildingDataById")
        .fn<[](City& self, int32_t type) { return buildings(self.getBuildingDataListByType(type)); }>("getBuildingDataListByType")
        .fn<[](City& self) { return ScriptValue(tablesOf(self.getDefenceBuildingList())); }>("getDefenceBuildingList")
        .fn<[](City& self) { return ScriptValue(tablesOf(self.getMyArmyData())); }>("getMyArmyData")
        .fn<[](City& self) {
            ScriptArray tables;
            // The times are the fields of the stored worker as they stand, not read from a running
            // timer as those of buildings and research are. Ids and times go as texts, while
            // status stays a number.
            for (const auto& [id, worker] : self.getWorkerQueue())
                tables.emplace_back(ScriptDict{
                    {"id", text(worker->id())},
                    {"status", worker->status()},
                    {"buildingId", text(worker->buildingid())},
                    {"leftTime", text(worker->lefttime())},
                    {"lifeTime", text(worker->lifetime())},
                    {"leftLifeTime", text(worker->leftlifetime())},
                    {"hasSpeedUp", worker->hasspeedup()}});
            return ScriptValue(tables);
        }>("getWorkerQueue")
        .fn<[](City& self) {
            const std::vector<ResearchWorker>* lines = self.getResearchWorkers();
            // No list at all gives an empty value, but a list without lines gives an empty array.
            // Scripts can tell the two apart, and have to test for the first before they go
            // through the lines.
            return lines ? ScriptValue(tablesOf(*lines)) : ScriptValue();
        }>("getResearchWorkers")
        .fn<[](City& self) {
            ScriptArray ids;
            // Texts again, so that a script can compare them directly with the id of a building's
            // table.
            for (const int64_t id : self.getDestroyIds()) ids.push_back(text(id));
            return ScriptValue(ids);
        }>("getDestroyIds")
        .fn<&City::getResearchData>("getResearchData")
        .fn<&City::getDefenceBuilding>("getDefenceBuilding")
        .fn<&City::getDefenceBuildingData>("getDefenceBuildingData")
        .fn<[](City& self, int64_t id) { return snOf(self.getDefenceBuildingStarLevel(id)); }>("getDefenceBuildingStarLevel")
        // The selected building
        .fn<[](City& self) { return std::to_string(self.getCurrentSelectBuildingId()); }>("getCurrentSelectBuildingId")
        .fn<[](City& self) { return self.selectedUnit().object(); }>("getCurrentSelectBuilding")
        .fn<&City::getFunctionUnitByStrID>("getFunctionUnitByStrID")
        .fn<[](City& self) { return self.cityNode().object(); }>("getCity")
        // Counts and limits
        .fn<&City::getBuildingNum>("getBuildingNum")
        .fn<&City::getBuildingExtaNum>("getBuildingExtaNum")
        .fn<&City::getDecoNum>("getDecoNum")
        .fn<engine::overload<int32_t>(&City::getBuildingMaxNum), engine::overload<int32_t, int32_t>(&City::getBuildingMaxNum)>(
            "getBuildingMaxNum")
        .fn<&City::getNextMainCityLevel>("getNextMainCityLevel")
        .fn<&City::getNextDockLevel>("getNextDockLevel")
        .fn<&City::getHeadquartersLevel>("getHeadquartersLevel")
        .fn<&City::getBaseBuildingLv>("getBaseBuildingLv")
        .fn<[](City& self, int32_t sn) {
            const auto* row = rowOf<ConfBuilding>(sn);
            // The row is tested first, so an sn that is not in the configuration answers false and
            // the model is not asked.
            return row && self.isBuildingCanUpdate(row);
        }>("isBuildingCanUpdate")
        .fn<&City::checkBuildingLevel>("checkBuildingLevel")
        .fn<&City::getResourcePerHour>("getResourcePerHour")
        .fn<[](City& self, int32_t sn, int32_t currency) { return self.getStorageValueById(rowOf<ConfBuilding>(sn), currency); }>(
            "getStorageValueById")
        // Builders and stocks
        .fn<[](City& self) { return MessageTable{self.getBuildingWorkerBuy()}; }>("getBuildingWorkerBuy")
        .fn<[](City& self) { return MessageTable{self.GetBuildingWorkerOwer()}; }>("GetBuildingWorkerOwer")
        .fn<[](City& self, int64_t id) { return MessageTable{self.getBuildingWorkerExpect(id)}; }>("getBuildingWorkerExpect")
        .fn<[](City& self, int64_t id) { return MessageTable{self.GetBuildingWorkerWithBuildingId(id)}; }>(
            "GetBuildingWorkerWithBuildingId")
        .fn<&City::GetCanBuildingWorker>("GetCanBuildingWorker")
        .fn<&City::getWorkerQueueString>("getWorkerQueueString")
        .fn<&City::checkWorker>("checkWorker")
        .fn<[](City& self, int32_t sn) {
            // An unknown sn does nothing, and the script is not told of it.
            if (const auto* item = rowOf<ConfShopItem>(sn)) self.buyBuilding(item);
        }>("buyBuilding")
        .fn<&City::updateResMaxValues>("updateResMaxValues")
        .fn<&City::getResMax>("getResMax")
        .fn<&City::getResCurrent>("getResCurrent")
        .fn<&City::isResFull>("isResFull")
        // Research
        .fn<&City::getTechCountTime1>("getTechCountTime1")
        .fn<&City::getTechCountTime2>("getTechCountTime2")
        .fn<&City::isCanResearch>("isCanResearch")
        .fn<&City::canResearchTech>("canResearchTech")
        .fn<&City::closeTechModuleToLua>("closeTechModuleToLua")
        .fn<&City::getRealActivedTypeSn>("getRealActivedTypeSn")
        .fn<[](City& self, int32_t sn) {
            const auto* row = rowOf<ConfSkill>(sn);
            // The model takes a row by pointer, so an unknown sn is answered here, with 0. To a
            // script that looks the same as a count of 0. The units and buildings below are
            // handled alike.
            return row ? self.getSkillUpgradeNum(row) : 0;
        }>("getSkillUpgradeNum")
        .fn<[](City& self, int32_t sn) {
            const auto* row = rowOf<ConfActor>(sn);
            return row ? self.getActorUpgradeNum(row) : 0;
        }>("getActorUpgradeNum")
        .fn<[](City& self, int32_t sn) {
            const auto* row = rowOf<ConfBuilding>(sn);
            return row ? self.getBuildingUpgradeNum(row) : 0;
        }>("getBuildingUpgradeNum")
        .fn<&City::setHeroAdditionInfo>("setHeroAdditionInfo")
        .fn<&City::getHeroMemberValue>("getHeroMemberValue")
        .fn<[](City& self, int32_t category) { return snOf(self.getStarLevelData(category)); }>("getStarLevelData")
        .fn<&City::getDecoAddPercent>("getDecoAddPercent")
        // Armies
        .fn<[](City& self) { return self.canAddArmy(); },
            [](City& self, BuildingData* record) { return self.canAddArmy(dynamic_cast<BaseTroopData*>(record)); }>("canAddArmy")
        .fn<&City::canSpeedUpAddArmy>("canSpeedUpAddArmy")
        .fn<&City::getProducingTroopCount>("getProducingTroopCount")
        .fn<&City::isMyArmyEmpty>("isMyArmyEmpty")
        .fn<&City::createArmy>("createArmy")
        .fn<&City::createSeaArmy>("createSeaArmy")
        // Texts and layouts
        .fn<&City::getResName>("getResName")
        .fn<&City::getKNumStr>("getKNumStr")
        .fn<&City::getProduceTimeFormatStr>("getProduceTimeFormatStr")
        .fn<&City::getShowAddPropertyStr>("getShowAddPropertyStr")
        .fn<&City::setupResIcon>("setupResIcon")
        .fn<&City::setupBuildingCostValue>("setupBuildingCostValue")
        .fn<[](City&, engine::Node* node, const std::string& path, int32_t sn, int32_t multiplier) {
            // A static method, called through the class. The unused City parameter is there so
            // that scripts can call it on the instance like the rest; the same goes for the
            // technology and unit costs that follow.
            City::setupBuildingCostNode(node, path, rowOf<ConfBuilding>(sn), multiplier);
        }>("setupBuildingCostNode")
        .fn<[](City&, engine::Node* node, const std::string& path, int32_t sn) {
            City::setupTechCostNode(node, path, rowOf<ConfTech>(sn));
        }>("setupTechCostNode")
        .fn<[](City&, engine::Node* node, const std::string& path, int32_t sn) {
            City::setupActorCostNode(node, path, rowOf<ConfActor>(sn));
        }>("setupActorCostNode")
        .fn<&City::updateStarLevel>("updateStarLevel")
        .fn<&City::onPropertyTip>("onPropertyTip")
        .fn<[](City& self, engine::Node* node, const std::string& path, int32_t sn, bool showDelta, bool withExtra,
               std::optional<int32_t> upgrade) {
            // The last argument may be left out by a script, and the model then gets a null
            // upgrade row.
            self.setupSkillPropertyNode(node, path, rowOf<ConfSkill>(sn), showDelta, withExtra, rowIfNamed<ConfTacticalUpgrade>(upgrade));
        }>("setupSkillPropertyNode")
        .fn<[](City& self, engine::Node* node, const std::string& path, int32_t sn, bool showDelta, bool withExtra, bool plainValues) {
            // Takes plainValues where the skill and building versions take an optional row, and
            // hands back the model's result, which those two do not.
            return self.setupActorPropertyNode(node, path, rowOf<ConfActor>(sn), showDelta, withExtra, plainValues);
        }>("setupActorPropertyNode")
        .fn<[](City& self, engine::Node* node, const std::string& path, int32_t sn, bool showDelta, bool withExtra,
               std::optional<int32_t> star) {
            // Here the optional row is one of star levels. A script that leaves it out passes null
            // in its place.
            self.setupBuildingPropertyNode(node, path, rowOf<ConfBuilding>(sn), showDelta, withExtra, rowIfNamed<ConfBuildStarLevel>(star));
        }>("setupBuildingPropertyNode")
        .fn<[](City& self, engine::Node* node, const std::string& line, int32_t attributeSn, int32_t sn, bool showDelta,
               std::optional<int32_t> upgrade) {
            const auto* attribute = rowOf<ConfSkillAttributeInfo>(attributeSn);
            const auto* skill = rowOf<ConfSkill>(sn);
            // Both rows must exist before the model is called; if either is missing the answer is
            // false. The upgrade is not part of the test, because it may be left out.
            return attribute && skill &&
                   self.setupSkillPropertyValue(node, line, attribute, skill, showDelta, rowIfNamed<ConfTacticalUpgrade>(upgrade));
        }>("setupSkillPropertyValue")
        .fn<[](City& self, engine::Node* node, const std::string& line, int32_t attributeSn, int32_t sn, bool showDelta, bool plainValues) {
            const auto* attribute = rowOf<ConfActorAttributeInfo>(attributeSn);
            const auto* unit = rowOf<ConfActor>(sn);
            // The same guard as for skills: with an unknown attribute or unit the answer is false,
            // and the node is left as it was.
            return attribute && unit && self.setupActorPropertyValue(node, line, attribute, unit, showDelta, plainValues);
        }>("setupActorPropertyValue")
        .fn<[](City& self, engine::Node* node, const std::string& line, int32_t attributeSn, int32_t sn, bool showDelta,
               std::optional<int32_t> star) {
            const auto* attribute = rowOf<ConfBuildAttributeInfo>(attributeSn);
            // An unknown attribute answers false before the model is called. The star row is null
            // when the script names none.
            return attribute && self.setupBuildingPropertyValue(
                                    node, line, attribute, rowOf<ConfBuilding>(sn), showDelta, rowIfNamed<ConfBuildStarLevel>(star));
        }>("setupBuildingPropertyValue")
        // What screens keep here
        .fn<&City::isFacein>("isFacein")
        .fn<&City::setIsFacein>("setIsFacein")
        .fn<&City::getIsFirstInGame>("getIsFirstInGame")
        .fn<&City::setIsFirstInGame>("setIsFirstInGame")
        .fn<&City::getCurBoardBuildingId>("getCurBoardBuildingId")
        .fn<&City::setCurBoardBuildingId>("setCurBoardBuildingId")
        .fn<&City::getFreeRecastCount>("getFreeRecastCount")
        .fn<&City::setFreeRecastCount>("setFreeRecastCount")
        .fn<&City::getDiscountLeftTimes>("getDiscountLeftTimes")
        .fn<&City::setDiscountLeftTimes>("setDiscountLeftTimes");

} // namespace varn
