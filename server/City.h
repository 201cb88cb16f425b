// A player's city: what stands in it, who builds, and the messages that describe it.
#pragma once

#include "server/Reply.h"

#include <vector>

namespace server {

// The building types that the server treats apart.
enum BuildingType {
    Headquarters = 1,
    TroopBuilding = 2,
    Bunker = 3,
    ResearchAgency = 5,
    RallyFlag = 11,
    WeaponCommand = 27,
    TitaniumFactory = 37,
    Decoration = 45,
    Dock = 71,
    LandingShip = 72,
    SeaTroopBuilding = 73,
};
enum BuildingClass { Collector = 10, Storage = 11 };
enum BuildingStatus { Idle = 0, UnderConstruction = 1, Upgrading = 2 };

// What the game repeats as an exchange when something was missing.
enum Function { BuyBuilding = 1, UpgradeBuilding = 2, UpgradeWalls = 3, Research = 5, Train = 7, ChangeTroops = 18 };
enum class Paying { FromStock, RestInDiamonds };

constexpr const char* kBuildings = "ConfBuilding";
constexpr const char* kTechs = "ConfTech";

void startCity(World& world, saved::Player& player);
// The whole snapshot, as it follows a login.
void sendCity(Client& client, saved::Player& player);
void sendBuilding(Client& client, const saved::Building& building);
void sendWorker(Client& client, const msg::DBuildingWorker& worker);
void sendLine(Client& client, const msg::DResearchWorker& line);

// Fills a troop building with units of that row's line, at the level that the player has researched.
void train(Client& client, saved::Player& player, int64_t buildingId, int actor, Paying paying);
// Starts on the level after that one.
void research(Client& client, saved::Player& player, int tech, Paying paying);

// Brings what is due by now to its end, also while the player is away.
struct FinishedWork {
    saved::Building* building;
    msg::DBuildingWorker* worker;
};
std::vector<FinishedWork> finishWorks(World& world, saved::Player& player);

// Whether a building of that row can stand there, in the server's own grid, with that one out of the way.
bool isFree(World& world, const saved::Player& player, int conf, int64_t x, int64_t y, int64_t except);

msg::DBuildingWorker& addWorker(World& world, saved::Player& player);
saved::Building* findBuilding(saved::Player& player, int64_t id);
// The builder who works on it.
msg::DBuildingWorker* findWorker(saved::Player& player, int64_t buildingId);
// One whose contract still runs.
msg::DBuildingWorker* findIdleWorker(const World& world, saved::Player& player);
// The best level that he has of a type; 0 without one.
int64_t levelOf(World& world, const saved::Player& player, int type);

} // namespace server
