// The buildings of the player's city, one record each, as the server last described them.
//
// MainCityModel owns the records; city, panels and scripts look at them. A record keeps its address when the
// server describes its building again. Only when the building's class changes does another take its place, and
// the old one lives to the end of the frame.
#pragma once

#include "engine/base/Object.h"
#include "game/core/event/RunningTime.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace varn::msg {
class DCommonBuilding;
class DCommonSeaBuilding;
class DResearchWorker;
class SCRemoveResearchWorker;
class SCResearchWorker;
} // namespace varn::msg

namespace varn {

class BuildingData : public engine::Object {
public:
    void fromCommonBuilding(const msg::DCommonBuilding& message);
    void fromCommonSeaBuilding(const msg::DCommonSeaBuilding& message);

    int64_t id = 0;
    int32_t confid = 0;   // row of ConfBuilding, or of ConfDeco
    int32_t x = 0, y = 0; // grid of the client's city; a sea rally flag keeps the server's
    int32_t status = 0;   // BuildingStatus
    bool extra = false;
    int32_t type = 0;
    int32_t serialNumber = 0; // which of its type, where places are fixed; 0 = none
};

class DockData : public BuildingData {};

class StorageData : public BuildingData {
public:
    int64_t amount = 0;
    int32_t currency = 0;
};

class TitaniumData : public BuildingData {
public:
    int32_t monumentId = 0; // the statue that is made or waits, a row of ConfDeco
    int32_t attributeId = 0;
    bool place = false; // done: it may be placed
    RunningTime monumentTime;
};

// Buildings that hold resources.
class StoreData : public BuildingData {
public:
    void setStore(int32_t currency, int64_t amount) { m_store[currency] = amount; }
    int64_t getResource(int32_t currency) const;
    const std::map<int32_t, int64_t>& getResourceList() const { return m_store; }

private:
    std::map<int32_t, int64_t> m_store;
};

class HeaderQuarterData : public StoreData {
public:
    int32_t mode = 0; // how troops are deployed
};

class BunkerData : public StoreData {};

class DefenceData : public BuildingData {
public:
    int32_t strengthenLevel = 0;
    RunningTime strengthenTime;
    int32_t starLevelId = 0; // row of ConfBuildStarLevel; none below 1
};

// A skill whose power is raised for a while.
struct PowerUpSkill {
    int32_t sn = 0;
    int32_t strengenLevel = 0;
    RunningTime time;
};

class WeaponCommandData : public BuildingData {
public:
    std::vector<PowerUpSkill> skills;
};

// A decoration or statue.
class DecoData : public BuildingData {
public:
    struct SecondAttribute {
        int32_t id;
        int32_t value;
        bool lock;
    };

    int32_t attributeId = 0;
    int32_t strengthenId = 0;
    RunningTime strengthenTime;
    std::vector<SecondAttribute> secondAttributes;
    int32_t replaceAttributeId = 0;
    int32_t replaceAttributeValue = 0;
    int32_t statuePos = 0; // which of the fixed places of its kind
};

// One line of research.
class ResearchWorker {
public:
    enum Type : int32_t { Normal = 1, Golden = 2, Third = 10 };

    ResearchWorker() = default;
    explicit ResearchWorker(const msg::DResearchWorker& message);

    int64_t id = 0;
    int32_t techId = 0;
    RunningTime researchTime, rentTime;
    bool permanent = false;
    bool hasSpeedUp = false;
    bool golden = false;
    int32_t type = 0;
};

class ResearchData : public BuildingData {
public:
    const ResearchWorker* getResearchWorkerByType(int32_t type) const;
    const ResearchWorker* getNormalWorker() const { return getResearchWorkerByType(ResearchWorker::Normal); }
    const ResearchWorker* getGolderWorker() const { return getResearchWorkerByType(ResearchWorker::Golden); }
    bool isGoldenLineAvailable() const { return getGolderWorker() != nullptr; }

    // Of the normal, the golden and the third line; -1 without the line.
    int32_t getTechId1() const;
    int32_t getTechId2() const;
    int32_t getTechId3() const;
    int64_t getLeftTime1() const;
    int64_t getLeftTime2() const;
    int64_t getLeftTime3() const;
    int64_t getLineLifeTime1() const;
    int64_t getLineLifeTime2() const;
    int64_t getLineLifeTime3() const;
    // What the city's countdowns show; of the third line the milliseconds that are left.
    int32_t getCountTime1() const;
    int32_t getCountTime2() const;
    int32_t getCountTime3() const;

    void addWorker(const msg::SCResearchWorker& message);
    void removeWorker(const msg::SCRemoveResearchWorker& message);
    // Done or called off: the line that worked on it is idle.
    void endResearch(int32_t techId);

    std::vector<int32_t> techIds; // rows of ConfTech that the player holds
    std::vector<ResearchWorker> workers;
};

// Buildings with a queue of units.
class BaseTroopData : public BuildingData {
public:
    std::vector<int32_t> actors; // rows of ConfActor, one a unit
    RunningTime productionTime;
    int32_t controlGroup = 0;
    int32_t buildId = 0; // the unit in production
    int32_t skinSn = 0;
    int32_t actorId = 0; // the unit produced last
};

class TroopData : public BaseTroopData {};

class FlagData : public TroopData {
public:
    int32_t state = 0;
};

class SeaFlagData : public BaseTroopData {
public:
    int32_t state = 0;
};

class LandingShipData : public BaseTroopData {};
class NavyTroopData : public BaseTroopData {};

} // namespace varn
