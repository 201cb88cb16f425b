// The player's city as the server tells it: buildings, builders, troops, research, stars, stocks.
//
// Server messages fill it, screens and scripts ask it. Each part has a file of its own: Store (messages), Query, Army
// (production), Tech (research and upgrades), Stock (builders and storage), Bindings, and Props, which fills the property
// lines of the panels: scripts ask this model for that too.
#pragma once

#include "engine/base/Geometry.h"
#include "game/core/base/Singleton.h"
#include "game/model/ModelUtil.h"
#include "game/model/Records.h"
#include "game/model/Types.h"

#include <army.fwd.h>
#include <city.fwd.h>
#include <monument.fwd.h>
#include <sea.fwd.h>
#include <tech.fwd.h>

#include <array>
#include <functional>
#include <set>
#include <span>

namespace varn::msg {
class DChargeGrade;
class DPaymentGift;
class SCPaymentGiftList;
} // namespace varn::msg

namespace engine {
class Node;
}

namespace varn {

class BaseCity;
class BuildingUnit;
class ConfActor;
class ConfActorAttributeInfo;
class ConfBuildAttributeInfo;
class ConfBuildStarLevel;
class ConfBuilding;
class ConfShopItem;
class ConfSkill;
class ConfSkillAttributeInfo;
class ConfStarLevel;
class ConfTacticalUpgrade;
class ConfTech;
class ConfTrain;

// Keys of the military technologies: their "technologyType".
namespace MilitaryTech {
enum : int32_t { None = 0, GoldOutput = 1, SteelOutput = 2, BuildingDamage = 3, UnitHitPoints = 4, UnitDamage = 5, BuildingHitPoints = 6 };
} // namespace MilitaryTech

// Units of one kind in one building.
struct ArmyData {
    const ConfActor* actor = nullptr;
    int32_t count = 0;
    int32_t starLevel = 1;
    int32_t skinId = 0;
};

struct DecoSecondAttribute {
    int32_t id;
    int32_t value;
    bool operator==(const DecoSecondAttribute&) const = default;
};

// What stands between the player and a technology's next level: the first of these that does.
enum class TechHold { None, Highest, Building, Researching, Agency, Dock };

// The three pages of the technology panel, each with the number of those that can be researched now.
struct TechPages {
    std::array<std::vector<const ConfTech*>, 3> techs;
    std::array<int32_t, 3> researchable{};
};

class MainCityModel : public Singleton<MainCityModel> {
public:
    using Node = engine::Node;
    using Path = const std::string&;
    using Buildings = std::map<int64_t, engine::RefPtr<BuildingData>>;

    MainCityModel();
    ~MainCityModel() override;
    // Before another login. Sea flags and what waits to be shown of weapon command and dock stay.
    void clear();

    // ---- What the server tells. All buildings come between start and end, later ones one by one.
    void startBuildingInfo() { m_receiving = true; }
    void endBuildingInfo();
    bool isReceivingBuildings() const { return m_receiving; }
    void processCommonBuildingData(const msg::SCCommonBuilding& message);
    void processHeaderQuarters(const msg::SCBuildingHeadQuarters& message);
    void processBunker(const msg::SCBuildingBunker& message);
    void processDecoData(const msg::SCBuildingDeco& message);
    void processDefenceBuildingData(const msg::SCBuildingCommonDefence& message);
    void processWeaponCommandBuildingData(const msg::SCBuildingWeaponCommand& message);
    void processDockBuildingData(const msg::SCBuildingDock& message);
    void processTroopTarmacData(const msg::SCBuildingTroopTarmac& message);
    void processSeaLandingShipBuildingData(const msg::SCBuildingSeaLandingShip& message);
    void processNavyShipBuildingData(const msg::SCBuildingSeaTroopTarmac& message);
    void processRallyFlagData(const msg::SCBuildingRallyFlag& message);
    void processSeaFlagBuildingData(const msg::SCBuildingSeaRallyFlag& message);
    void processResearchAgencyData(const msg::SCBuildingResearchAgency& message);
    void processStockBuildingData(const msg::SCBuildingStockpile& message);
    void processTitaniumData(const msg::SCBuildingTitaniumFactory& message);
    void updateTitaniumStatueTime(const msg::SCBuildingTitaniumFactory& message);

    void updateBuildingData(const RecordList<msg::DBuildingPositionChange>& positions);
    // To where the server says, or to its fixed place, which the server is told.
    void moveRecord(BuildingData& record, const msg::DBuildingPositionChange& position) const;
    void updateBuildingCurrencyChanged(const msg::SCBuildingCurrencyChanged& message);
    void updateActorForCancleBuildActor(const msg::SCCancelBuildActor& message);
    void addActor(const msg::SCAddActor& message);
    void removeActor(const msg::SCRemoveActor& message);
    void updateActorTime(const msg::SCBuildingTimer& message);
    void processBuildingStrengthenUpdate(const msg::SCBuildingStrengthenUpdate& message);
    void updateDecoData(const msg::SCBuildingDecoStrengthen& message);
    void processPowerStrengthenSkillChange(const msg::SCPowerStrengthenSkillChange& message);
    void updateTechNology(const msg::SCMilitaryUpdateNew& message);
    void onUpgradeTechResult(const msg::SCUpgradeTechResult& message);
    void onUpgradeTechCompleteResult(const msg::SCUpgradeTechCompleteResult& message);
    void processSCTechBuildingUpStar(const msg::SCTechBuildingUpStar& message);
    void setSoldierStar(int32_t category, int32_t level) { m_soldierStars[category] = level; }
    void saveSoldierActive(const msg::SCSoldierActive& message);
    void processDestroyBuildings(const msg::SCDestoryedBuildings& message);
    void removeBuilding(const msg::SCRemoveBuilding& message);
    // The server says that this building's upgrade is done.
    void updateBuildingOutLine(int64_t id);
    // What a new level has brought waits until the player looks at his city. Whoever brings it into sight calls this.
    void tellOfUpgrades() const;

    // ---- Records
    // Puts a building at its fixed place, if it has one, and takes it in. Answers the record that is kept.
    engine::RefPtr<BuildingData> processBuildingData(engine::RefPtr<BuildingData> record);
    engine::RefPtr<BuildingData> addBuildingData(engine::RefPtr<BuildingData> record);
    engine::RefPtr<BuildingData> updateBuildingData(engine::RefPtr<BuildingData> record);
    void removeBuildingData(int64_t id);
    void removeSceneObjectResult(int64_t id);

    // In ascending order of their ids, as every list of buildings here.
    const Buildings& getBuildingList() const { return m_buildings; }
    BuildingData* getBuildingDataById(int64_t id) const;
    BuildingData* getBuildingDataByType(int32_t type) const;
    std::vector<BuildingData*> getBuildingDataListByType(int32_t type) const;
    // Troop buildings, landing ships and sea troops whose queue the server has told; rally flags are none of them.
    std::vector<BaseTroopData*> getTroopData() const;
    BaseTroopData* getTroopDataById(int64_t id) const;
    SeaFlagData* getSeaFlagDataById(int64_t id) const;
    std::vector<DefenceData*> getDefenceBuildingList() const;
    DefenceData* getDefenceBuilding(int64_t id) const;
    // Of the selected building when the id is not above 0.
    DefenceData* getDefenceBuildingData(int64_t id) const;
    const ConfBuildStarLevel* getDefenceBuildingStarLevel(int64_t id) const;
    ResearchData* getResearchData() const;
    const std::vector<ResearchWorker>* getResearchWorkers() const;
    const std::vector<int64_t>& getDestroyIds() const { return m_destroyedIds; }
    const RecordMap<int32_t, msg::DMilitaryTech>& getMilitaryTechs() const { return m_militaryTechs; }
    // 0 without one of that kind.
    float militaryTechPercent(int32_t technologyType) const;

    // ---- The selected building
    void setCurrentSelectBuilding(engine::WeakPtr<BuildingUnit> unit) { m_selected = std::move(unit); }
    BuildingUnit* getCurrentSelectBuilding() const { return m_selected; }
    const engine::WeakPtr<BuildingUnit>& selectedUnit() const { return m_selected; }
    int64_t getCurrentSelectBuildingId() const;
    engine::ScriptObject* getFunctionUnitByStrID(const std::string& id) const;

    // ---- Counts and limits
    int32_t getBuildingNum(int32_t type) const;
    int32_t getBuildingExtaNum(int32_t type) const;
    int32_t getDecoNum() const;
    // The dock's level limits the type, or else the headquarters' level.
    static constexpr int32_t kLimitedByDock = 2;
    int32_t getBuildingLimitType(int32_t type) const;
    BuildingData* getBelongData(int32_t type) const;
    // Of the first building of that type; 0 without one.
    int32_t levelOf(int32_t buildingType) const;
    int32_t getHeadquartersLevel() const;
    int32_t getBaseBuildingLv() const { return getHeadquartersLevel(); }
    int32_t getBuildingMaxNum(int32_t type) const;
    // At the level of that row of ConfBuilding.
    int32_t getBuildingMaxNum(int32_t type, int32_t confSn) const;
    // The first level above the given one that allows more than now; 0 = none does.
    int32_t getNextMainCityLevel(int32_t type, int32_t level) const;
    int32_t getNextDockLevel(int32_t type, int32_t level) const;
    bool isBuildingCanUpdate(const ConfBuilding* row) const;
    bool checkBuildingLevel(int32_t type, int32_t level) const;
    int32_t getResourcePerHour(int32_t currency) const;
    int32_t getStorageValueById(const ConfBuilding* row, int32_t currency) const;

    // ---- Builders
    void initBuildingQueue(const msg::SCBuildingQueue& message);
    void updateBuildingWorker(const msg::SCBuildingWorker& message);
    void removeBuildingWorkers(const NumberList<int64_t>& ids);
    void RemoveBuildingWorker(int64_t id);
    const RecordMap<int64_t, msg::DBuildingWorker>& getWorkerQueue() const { return m_workers; }
    // Milliseconds from now, until the server says that it is over; the builder's own record says how many they were when it came.
    int64_t getWorkLeftTime(int64_t workerId) const;
    // His record says what is left of his contract by now.
    const msg::DBuildingWorker* getBuildingWorkerBuy() const;
    const msg::DBuildingWorker* GetBuildingWorkerOwer() const;
    const msg::DBuildingWorker* getBuildingWorkerExpect(int64_t id) const;
    const msg::DBuildingWorker* GetBuildingWorkerWithBuildingId(int64_t id) const;
    int32_t GetCanBuildingWorker() const;
    std::string getWorkerQueueString() const;
    // The scripts call back when a builder is free.
    void checkWorker(const std::function<void()>& callback) const;
    void buyBuilding(const ConfShopItem* item) const;

    // ---- Stocks
    void updateResMaxValues();
    int32_t getResMax(int32_t currency) const;
    int32_t getResCurrent(int32_t currency) const;
    bool isResFull(int32_t currency) const;
    void savePaymentGiftList(const msg::SCPaymentGiftList& message);
    void clearPaymentGiftList() { m_paymentGifts.clear(); }
    const std::vector<std::shared_ptr<msg::DPaymentGift>>& getPaymentGifts() const { return m_paymentGifts; }
    // In the order of the gifts.
    const std::vector<RunningTime>& getPaymentGiftTimes() const { return m_paymentGiftTimes; }
    const std::vector<std::shared_ptr<msg::DChargeGrade>>& getChargeGrades() const { return m_chargeGrades; }

    // ---- Research, skills, unlocked units
    // What the city's countdowns of the research building show; -1 without one.
    static int32_t getTechCountTime1();
    static int32_t getTechCountTime2();
    static int32_t getTechCountTime3();
    bool isCanResearch() const;
    bool checkTechPageSign(int32_t techSn, const std::string& sign) const;
    bool checkTechIsSea(int32_t techSn) const;
    // The row that the player has researched of the same line, or the given one.
    const ConfBuilding* getCurrentTechBuildingConf(const ConfBuilding& row) const;
    const ConfSkill* getCurrentTechSkillConf(const ConfSkill& row) const;
    const ConfActor* getCurrentTechActorConf(const ConfActor& row) const;
    // The golden counterpart of a unit when its type was activated as golden.
    int32_t getRealActivedTypeSn(int32_t category, int32_t sn) const;
    bool isSoldierActive(int32_t category) const { return m_activeSoldiers.contains(category); }
    const PowerUpSkill* getSkillPowerUp(int32_t maxLevelSn) const;

    std::vector<const ConfTech*> getCurTechList() const;
    std::vector<const ConfSkill*> getCurSkillList() const;
    std::vector<const ConfSkill*> getAllSkillList(bool onlyShown) const;
    std::vector<const ConfTech*> getTechList(const std::string& sign, const std::vector<const ConfTech*>& held) const;
    TechPages getAllTechList(const std::vector<const ConfTech*>& held) const;
    std::vector<const ConfTrain*> getArmyList(int32_t buildingType) const;
    std::vector<const ConfActor*> getUnlockActorByBarracksBuilding(int32_t category, int32_t barracksLevel) const;
    TechHold holdOn(const ConfTech& tech) const;
    // Kind 1: land, 2: sea, else both.
    bool canResearchTech(int32_t kind) const;
    int32_t getSkillUpgradeNum(const ConfSkill* skill) const;
    int32_t getActorUpgradeNum(const ConfActor* unit) const;
    int32_t getBuildingUpgradeNum(const ConfBuilding* level) const;
    bool actorPropertyCanShow(const ConfActor* unit, const ConfActorAttributeInfo* attribute) const;

    // Bonuses of heroes, as the scripts reckon them: a JSON object by building id or type.
    void setHeroAdditionInfo(const std::map<std::string, std::string>& info) { m_heroBonuses = info; }
    float getHeroMemberValue(const std::string& name) const;
    float getBuildingTraitValue(const std::string& name) const;

    // ---- Stars
    const ConfStarLevel* getStarLevelData(int32_t category) const;
    const ConfStarLevel* getMaxStarLevelData(int32_t category) const;
    const ConfBuildStarLevel* getTbStarCur(int32_t buildingType) const;
    const ConfBuildStarLevel* getTbStarNext(int32_t buildingType) const;

    // ---- Fixed places and decorations. (0, 0) = none
    engine::Vec2 getStaticGridPos(int32_t buildingType, int32_t building) const;
    engine::Vec2 getDecoStaticGridPos(int32_t type1, int32_t type2, int32_t building) const;
    // The next free place of that kind.
    engine::Vec2 getDecoBuildGridPosByType(int32_t type1, int32_t type2) const;
    // With the extra bonus for equal ones.
    std::vector<DecoSecondAttribute> getDecoSecondAttributeList(const DecoData* deco) const;
    std::map<int32_t, DecoSecondAttribute> getAllDecoSecondAttribute() const;
    int32_t getDecoAddPercent(int32_t confSn, int32_t effect) const;

    // ---- Armies
    // At most what the building holds.
    bool canAddArmy(const BaseTroopData* record) const;
    bool canAddArmy() const;
    // Less than what it holds.
    bool canAddArmyInBuilding(BuildingUnit* unit) const;
    bool canSpeedUpAddArmy() const;
    int32_t getProducingTroopCount() const;
    bool isMyArmyEmpty(int32_t buildingType) const;
    std::vector<ArmyData> getMyArmyData() const;
    // Fills the selected building with units, or has the scripts sell what is missing for it.
    void createArmy(int32_t unitType, int32_t sn, bool exactSn);
    void createSeaArmy(int32_t unitType, int32_t sn) const;
    void closeTechModuleToLua() const;

    // ---- What panels show
    static std::string getResName(int32_t currency);
    static std::string getKNumStr(int32_t number);
    static std::string getProduceTimeFormatStr(int32_t seconds, int32_t variant);
    // The last argument is the panels' own and changes nothing.
    static std::string getShowAddPropertyStr(int32_t attributeSn, float value, float delta, bool showDelta, bool);
    static void setupResIcon(Node* node, Path path, int32_t currency);
    static void setupBuildingCostValue(Node* node, Path path, int32_t currency, int32_t amount);
    static void setupBuildingCostNode(Node* node, Path path, const ConfBuilding* row, int32_t multiplier);
    static void setupTechCostNode(Node* node, Path path, const ConfTech* row);
    static void setupActorCostNode(Node* node, Path path, const ConfActor* row);
    static void updateStarLevel(Node* node, Path path, int32_t sn);
    static const ConfBuildAttributeInfo* getConfBuildAttributeInfo(int32_t sn, bool withExtra);
    static const ConfActorAttributeInfo* getConfActorAttributeInfo(int32_t sn, bool withExtra);
    static const ConfSkillAttributeInfo* getConfSkillAttributeInfo(int32_t sn, bool withExtra);
    static void onPropertyTip(engine::ScriptObject* sender, int32_t attribute, int32_t sn, int32_t kind, int32_t starPercent,
                              int32_t starValue, bool plain);

    // Property lines, from node_1 on. `plainValues` leaves out skins and military technologies.
    void setupSkillPropertyNode(Node* node, Path path, const ConfSkill* skill, bool showDelta, bool withExtra,
                                const ConfTacticalUpgrade* upgrade) const;
    bool setupSkillPropertyValue(Node* node, Path line, const ConfSkillAttributeInfo* attribute, const ConfSkill* skill, bool showDelta,
                                 const ConfTacticalUpgrade* upgrade) const;
    // Answers the number of the next free line.
    int32_t setupActorPropertyNode(Node* node, Path path, const ConfActor* unit, bool showDelta, bool withExtra, bool plainValues) const;
    bool setupActorPropertyValue(Node* node, Path line, const ConfActorAttributeInfo* attribute, const ConfActor* unit, bool showDelta,
                                 bool plainValues) const;
    void setupBuildingPropertyNode(Node* node, Path path, const ConfBuilding* level, bool showDelta, bool withExtra,
                                   const ConfBuildStarLevel* star) const;
    bool setupBuildingPropertyValue(Node* node, Path line, const ConfBuildAttributeInfo* attribute, const ConfBuilding* level,
                                    bool showDelta, const ConfBuildStarLevel* star) const;

    // ---- What screens keep here for one another
    BaseCity* getCity() const { return m_city; }
    const engine::WeakPtr<BaseCity>& cityNode() const { return m_city; }
    void setCity(engine::WeakPtr<BaseCity> city) { m_city = std::move(city); }
    BuildingUnit* getPlacingUnit() const { return m_placing; }
    void setPlacingUnit(engine::WeakPtr<BuildingUnit> unit) { m_placing = std::move(unit); }
    bool isFacein() const { return m_faceIn; }
    void setIsFacein(bool in) { m_faceIn = in; }
    // Finished upgrades that the player has not been told of: the building's id, 0 = none.
    PROPERTY(int64_t, PendingHeadquarters, 0)
    PROPERTY(int64_t, PendingWeaponCommand, 0)
    PROPERTY(int64_t, PendingDock, 0)
    // Set by troop buildings while they produce; the main screen plays its sound once and clears it.
    FLAG_PROPERTY(UnitsReady, false)
    FLAG_PROPERTY(GoingToSea, false)
    PROPERTY(bool, IsFirstInGame, true)
    PROPERTY(int64_t, CurBoardBuildingId, 0)
    PROPERTY(int32_t, FreeRecastCount, 0)
    PROPERTY(int32_t, DiscountLeftTimes, 0)
    // The building whose speed-up price an open trade dialog shows.
    PROPERTY(int64_t, SpeedUpBuildingId, 0)

private:
    template <class Record>
    Record* buildingAs(int64_t id) const
    {
        return dynamic_cast<Record*>(getBuildingDataById(id));
    }
    template <class Record, class EventOfIt>
    void announce(const EventOfIt& event, const engine::RefPtr<Record>& record);
    template <class Record, class EventOfIt>
    void announceTroops(const EventOfIt& event, const engine::RefPtr<Record>& record);
    void moveToFixedPlace(BuildingData& record, bool tellServer) const;
    void noteUpgraded(int32_t buildingType, int64_t id);
    const ConfTech* heldTech(int32_t techType, int32_t maxLevelSn) const;
    std::span<ResearchWorker> workingLines() const;
    bool isBusy(const ConfTech& tech) const;
    template <class Row, class SameKind>
    int32_t upgradesOf(const Row& given, SameKind sameKind) const;
    std::string buildingValueText(int32_t attribute, const ConfBuilding& level, const ConfBuilding& next, int32_t starPercent,
                                  bool showDelta) const;

    Buildings m_buildings;
    std::set<int64_t> m_troopIds;
    std::map<int64_t, engine::RefPtr<SeaFlagData>> m_seaFlags;
    RecordMap<int64_t, msg::DBuildingWorker> m_workers;
    std::map<int64_t, RunningTime> m_workTimes; // by builder
    RunningTime m_contractTime;
    std::vector<int64_t> m_destroyedIds;
    std::map<int32_t, int32_t> m_soldierStars;              // unit type -> star level
    std::map<int32_t, int32_t> m_buildingStars;             // building type -> row of ConfBuildStarLevel
    std::map<int32_t, int32_t> m_activeSoldiers;            // unit type -> activated unit
    RecordMap<int32_t, msg::DMilitaryTech> m_militaryTechs; // by technologyType
    std::map<int32_t, int64_t> m_capacities;                // currency -> storage
    std::vector<std::shared_ptr<msg::DPaymentGift>> m_paymentGifts;
    std::vector<RunningTime> m_paymentGiftTimes;
    std::vector<std::shared_ptr<msg::DChargeGrade>> m_chargeGrades;
    std::map<std::string, std::string> m_heroBonuses;
    engine::WeakPtr<BuildingUnit> m_selected, m_placing;
    engine::WeakPtr<BaseCity> m_city;
    bool m_receiving = false;
    bool m_faceIn = false;
};

// A description line with its icon, with `special` the one for weapons.
void setWeaponOrSpecialDesc(engine::Node* node, const std::string& path, const std::string& text, bool special);
void setArmyWeaponOrSpecialDesc(engine::Node* node, const std::string& path, const std::string& text, bool special);

} // namespace varn
