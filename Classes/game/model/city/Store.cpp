#include "game/model/city/MainCityModel.h"

#include <city.pb.h>
#include <payment_mail.pb.h>

namespace varn {

MainCityModel::MainCityModel() = default;
MainCityModel::~MainCityModel() = default;
void MainCityModel::clear() {}
void MainCityModel::endBuildingInfo() {}
void MainCityModel::processCommonBuildingData(const msg::SCCommonBuilding&) {}
void MainCityModel::processHeaderQuarters(const msg::SCBuildingHeadQuarters&) {}
void MainCityModel::processBunker(const msg::SCBuildingBunker&) {}
void MainCityModel::processDecoData(const msg::SCBuildingDeco&) {}
void MainCityModel::processDefenceBuildingData(const msg::SCBuildingCommonDefence&) {}
void MainCityModel::processWeaponCommandBuildingData(const msg::SCBuildingWeaponCommand&) {}
void MainCityModel::processDockBuildingData(const msg::SCBuildingDock&) {}
void MainCityModel::processTroopTarmacData(const msg::SCBuildingTroopTarmac&) {}
void MainCityModel::processSeaLandingShipBuildingData(const msg::SCBuildingSeaLandingShip&) {}
void MainCityModel::processNavyShipBuildingData(const msg::SCBuildingSeaTroopTarmac&) {}
void MainCityModel::processRallyFlagData(const msg::SCBuildingRallyFlag&) {}
void MainCityModel::processSeaFlagBuildingData(const msg::SCBuildingSeaRallyFlag&) {}
void MainCityModel::processResearchAgencyData(const msg::SCBuildingResearchAgency&) {}
void MainCityModel::processStockBuildingData(const msg::SCBuildingStockpile&) {}
void MainCityModel::processTitaniumData(const msg::SCBuildingTitaniumFactory&) {}
void MainCityModel::updateTitaniumStatueTime(const msg::SCBuildingTitaniumFactory&) {}
void MainCityModel::updateBuildingData(const RecordList<msg::DBuildingPositionChange>&) {}
void MainCityModel::updateBuildingCurrencyChanged(const msg::SCBuildingCurrencyChanged&) {}
void MainCityModel::updateActorForCancleBuildActor(const msg::SCCancelBuildActor&) {}
void MainCityModel::addActor(const msg::SCAddActor&) {}
void MainCityModel::removeActor(const msg::SCRemoveActor&) {}
void MainCityModel::updateActorTime(const msg::SCBuildingTimer&) {}
void MainCityModel::processBuildingStrengthenUpdate(const msg::SCBuildingStrengthenUpdate&) {}
void MainCityModel::updateDecoData(const msg::SCBuildingDecoStrengthen&) {}
void MainCityModel::processPowerStrengthenSkillChange(const msg::SCPowerStrengthenSkillChange&) {}
void MainCityModel::updateTechNology(const msg::SCMilitaryUpdateNew&) {}
void MainCityModel::onUpgradeTechResult(const msg::SCUpgradeTechResult&) {}
void MainCityModel::onUpgradeTechCompleteResult(const msg::SCUpgradeTechCompleteResult&) {}
void MainCityModel::processSCTechBuildingUpStar(const msg::SCTechBuildingUpStar&) {}
void MainCityModel::saveSoldierActive(const msg::SCSoldierActive&) {}
void MainCityModel::processDestroyBuildings(const msg::SCDestoryedBuildings&) {}
void MainCityModel::removeBuilding(const msg::SCRemoveBuilding&) {}
void MainCityModel::updateBuildingOutLine(int64_t) {}
engine::RefPtr<BuildingData> MainCityModel::processBuildingData(engine::RefPtr<BuildingData>) { return {}; }
engine::RefPtr<BuildingData> MainCityModel::addBuildingData(engine::RefPtr<BuildingData>) { return {}; }
engine::RefPtr<BuildingData> MainCityModel::updateBuildingData(engine::RefPtr<BuildingData>) { return {}; }
void MainCityModel::removeBuildingData(int64_t) {}
void MainCityModel::removeSceneObjectResult(int64_t) {}
BuildingData* MainCityModel::getBuildingDataById(int64_t) const { return nullptr; }
BuildingData* MainCityModel::getBuildingDataByType(int32_t) const { return nullptr; }
std::vector<BuildingData*> MainCityModel::getBuildingDataListByType(int32_t) const { return {}; }
std::vector<BaseTroopData*> MainCityModel::getTroopData() const { return {}; }
BaseTroopData* MainCityModel::getTroopDataById(int64_t) const { return nullptr; }
SeaFlagData* MainCityModel::getSeaFlagDataById(int64_t) const { return nullptr; }
std::vector<DefenceData*> MainCityModel::getDefenceBuildingList() const { return {}; }
DefenceData* MainCityModel::getDefenceBuilding(int64_t) const { return nullptr; }
DefenceData* MainCityModel::getDefenceBuildingData(int64_t) const { return nullptr; }
const ConfBuildStarLevel* MainCityModel::getDefenceBuildingStarLevel(int64_t) const { return nullptr; }
ResearchData* MainCityModel::getResearchData() const { return nullptr; }
const std::vector<ResearchWorker>*MainCityModel::getResearchWorkers() const { return nullptr; }
int64_t MainCityModel::getCurrentSelectBuildingId() const { return {}; }
engine::ScriptObject* MainCityModel::getFunctionUnitByStrID(const std::string&) const { return nullptr; }
int32_t MainCityModel::getBuildingNum(int32_t) const { return {}; }
int32_t MainCityModel::getBuildingExtaNum(int32_t) const { return {}; }
int32_t MainCityModel::getDecoNum() const { return {}; }
int32_t MainCityModel::getBuildingLimitType(int32_t) const { return {}; }
BuildingData* MainCityModel::getBelongData(int32_t) const { return nullptr; }
int32_t MainCityModel::getHeadquartersLevel() const { return {}; }
int32_t MainCityModel::getBuildingMaxNum(int32_t) const { return {}; }
int32_t MainCityModel::getBuildingMaxNum(int32_t, int32_t) const { return {}; }
int32_t MainCityModel::getNextMainCityLevel(int32_t, int32_t) const { return {}; }
int32_t MainCityModel::getNextDockLevel(int32_t, int32_t) const { return {}; }
bool MainCityModel::isBuildingCanUpdate(const ConfBuilding*) const { return {}; }
bool MainCityModel::checkBuildingLevel(int32_t, int32_t) const { return {}; }
int32_t MainCityModel::getResourcePerHour(int32_t) const { return {}; }
int32_t MainCityModel::getStorageValueById(const ConfBuilding*, int32_t) const { return {}; }
void MainCityModel::initBuildingQueue(const msg::SCBuildingQueue&) {}
void MainCityModel::updateBuildingWorker(const msg::SCBuildingWorker&) {}
void MainCityModel::RemoveBuildingWorker(int64_t) {}
const msg::DBuildingWorker* MainCityModel::getBuildingWorkerBuy() const { return nullptr; }
const msg::DBuildingWorker* MainCityModel::GetBuildingWorkerOwer() const { return nullptr; }
const msg::DBuildingWorker* MainCityModel::getBuildingWorkerExpect(int64_t) const { return nullptr; }
const msg::DBuildingWorker* MainCityModel::GetBuildingWorkerWithBuildingId(int64_t) const { return nullptr; }
int32_t MainCityModel::GetCanBuildingWorker() const { return {}; }
std::string MainCityModel::getWorkerQueueString() const { return {}; }
void MainCityModel::checkWorker(const std::function<void()>&) const {}
void MainCityModel::buyBuilding(const ConfShopItem*) const {}
void MainCityModel::updateResMaxValues() {}
int32_t MainCityModel::getResMax(int32_t) const { return {}; }
int32_t MainCityModel::getResCurrent(int32_t) const { return {}; }
bool MainCityModel::isResFull(int32_t) const { return {}; }
void MainCityModel::savePaymentGiftList(const msg::SCPaymentGiftList&) {}
int32_t MainCityModel::getTechCountTime1() { return {}; }
int32_t MainCityModel::getTechCountTime2() { return {}; }
int32_t MainCityModel::getTechCountTime3() { return {}; }
bool MainCityModel::isCanResearch() const { return {}; }
bool MainCityModel::checkTechPageSign(int32_t, const std::string&) const { return {}; }
bool MainCityModel::checkTechIsSea(int32_t) const { return {}; }
const ConfBuilding* MainCityModel::getCurrentTechBuildingConf(const ConfBuilding&) const { return nullptr; }
const ConfSkill* MainCityModel::getCurrentTechSkillConf(const ConfSkill&) const { return nullptr; }
const ConfActor* MainCityModel::getCurrentTechActorConf(const ConfActor&) const { return nullptr; }
int32_t MainCityModel::getRealActivedTypeSn(int32_t, int32_t) const { return {}; }
const PowerUpSkill* MainCityModel::getSkillPowerUp(int32_t) const { return nullptr; }
std::vector<const ConfTech*> MainCityModel::getCurTechList() const { return {}; }
std::vector<const ConfSkill*> MainCityModel::getCurSkillList() const { return {}; }
std::vector<const ConfSkill*> MainCityModel::getAllSkillList(bool) const { return {}; }
std::vector<const ConfTech*> MainCityModel::getTechList(const std::string&, const std::vector<const ConfTech*>&) const { return {}; }
TechPages MainCityModel::getAllTechList(const std::vector<const ConfTech*>&) const { return {}; }
std::vector<const ConfTrain*> MainCityModel::getArmyList(int32_t) const { return {}; }
std::vector<const ConfActor*> MainCityModel::getUnlockActorByBarracksBuilding(int32_t, int32_t) const { return {}; }
bool MainCityModel::canResearchTech(int32_t) const { return {}; }
int32_t MainCityModel::getSkillUpgradeNum(const ConfSkill*) const { return {}; }
int32_t MainCityModel::getActorUpgradeNum(const ConfActor*) const { return {}; }
int32_t MainCityModel::getBuildingUpgradeNum(const ConfBuilding*) const { return {}; }
bool MainCityModel::actorPropertyCanShow(const ConfActor*, const ConfActorAttributeInfo*) const { return {}; }
float MainCityModel::getHeroMemberValue(const std::string&) const { return {}; }
float MainCityModel::getBuildingTraitValue(const std::string&) const { return {}; }
const ConfStarLevel* MainCityModel::getStarLevelData(int32_t) const { return nullptr; }
const ConfStarLevel* MainCityModel::getMaxStarLevelData(int32_t) const { return nullptr; }
const ConfBuildStarLevel* MainCityModel::getTbStarCur(int32_t) const { return nullptr; }
const ConfBuildStarLevel* MainCityModel::getTbStarNext(int32_t) const { return nullptr; }
engine::Vec2 MainCityModel::getStaticGridPos(int32_t, int32_t) const { return {}; }
engine::Vec2 MainCityModel::getDecoStaticGridPos(int32_t, int32_t, int32_t) const { return {}; }
engine::Vec2 MainCityModel::getDecoBuildGridPosByType(int32_t, int32_t) const { return {}; }
std::vector<DecoSecondAttribute> MainCityModel::getDecoSecondAttributeList(const DecoData*) const { return {}; }
std::map<int32_t, DecoSecondAttribute> MainCityModel::getAllDecoSecondAttribute() const { return {}; }
int32_t MainCityModel::getDecoAddPercent(int32_t, int32_t) const { return {}; }
bool MainCityModel::canAddArmy(const BaseTroopData*) const { return {}; }
bool MainCityModel::canAddArmy() const { return {}; }
bool MainCityModel::canAddArmyInBuilding(BuildingUnit*) const { return {}; }
bool MainCityModel::canSpeedUpAddArmy() const { return {}; }
int32_t MainCityModel::getProducingTroopCount() const { return {}; }
bool MainCityModel::isMyArmyEmpty(int32_t) const { return {}; }
std::vector<ArmyData> MainCityModel::getMyArmyData() const { return {}; }
void MainCityModel::createArmy(int32_t, int32_t, bool) {}
void MainCityModel::createSeaArmy(int32_t, int32_t) const {}
void MainCityModel::closeTechModuleToLua() const {}
std::string MainCityModel::getResName(int32_t) { return {}; }
std::string MainCityModel::getKNumStr(int32_t) { return {}; }
std::string MainCityModel::getProduceTimeFormatStr(int32_t, int32_t) { return {}; }
std::string MainCityModel::getShowAddPropertyStr(int32_t, float, float, bool, bool) { return {}; }
void MainCityModel::setupResIcon(engine::Node*, const std::string&, int32_t) {}
void MainCityModel::setupBuildingCostValue(engine::Node*, const std::string&, int32_t, int32_t) {}
void MainCityModel::setupBuildingCostNode(engine::Node*, const std::string&, const ConfBuilding*, int32_t) {}
void MainCityModel::setupTechCostNode(engine::Node*, const std::string&, const ConfTech*) {}
void MainCityModel::setupActorCostNode(engine::Node*, const std::string&, const ConfActor*) {}
void MainCityModel::updateStarLevel(engine::Node*, const std::string&, int32_t) {}
const ConfBuildAttributeInfo* MainCityModel::getConfBuildAttributeInfo(int32_t, bool) { return nullptr; }
const ConfActorAttributeInfo* MainCityModel::getConfActorAttributeInfo(int32_t, bool) { return nullptr; }
const ConfSkillAttributeInfo* MainCityModel::getConfSkillAttributeInfo(int32_t, bool) { return nullptr; }
void MainCityModel::onPropertyTip(engine::ScriptObject*, int32_t, int32_t, int32_t, int32_t, int32_t, bool) {}
void MainCityModel::setupSkillPropertyNode(engine::Node*, const std::string&, const ConfSkill*, bool, bool, const ConfTacticalUpgrade*) const {}
bool MainCityModel::setupSkillPropertyValue(engine::Node*, const std::string&, const ConfSkillAttributeInfo*, const ConfSkill*, bool, const ConfTacticalUpgrade*) const { return {}; }
int32_t MainCityModel::setupActorPropertyNode(engine::Node*, const std::string&, const ConfActor*, bool, bool, bool) const { return {}; }
bool MainCityModel::setupActorPropertyValue(engine::Node*, const std::string&, const ConfActorAttributeInfo*, const ConfActor*, bool, bool) const { return {}; }
void MainCityModel::setupBuildingPropertyNode(engine::Node*, const std::string&, const ConfBuilding*, bool, bool, const ConfBuildStarLevel*) const {}
bool MainCityModel::setupBuildingPropertyValue(engine::Node*, const std::string&, const ConfBuildAttributeInfo*, const ConfBuilding*, bool, const ConfBuildStarLevel*) const { return {}; }
void MainCityModel::showUpgraded(int32_t, int64_t, bool) {}
bool MainCityModel::moveToFixedPlace(BuildingData&, bool) { return {}; }
bool MainCityModel::isBusy(const ConfTech&) const { return {}; }
int32_t MainCityModel::levelOf(int32_t) const { return {}; }

} // namespace varn
