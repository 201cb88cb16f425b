// A player's city: what stands in it, who builds, and the messages that describe it.
#pragma once

#include "server/Reply.h"

#include <vector>

namespace server {

// The building types that the server treats apart.
enum BuildingType { Headquarters = 1, TroopBuilding = 2, ResearchAgency = 5, RallyFlag = 11, WeaponCommand = 27, Dock = 71 };
enum BuildingClass { Collector = 10, Storage = 11 };
enum BuildingStatus { Idle = 0, UnderConstruction = 1, Upgrading = 2 };

constexpr const char* kBuildings = "ConfBuilding";

void startCity(World& world, saved::Player& player);
// The whole snapshot, as it follows a login.
void sendCity(Client& client, saved::Player& player);
void sendBuilding(Client& client, const saved::Building& building);
void sendWorker(Client& client, const msg::DBuildingWorker& worker);

// Brings what is due by now to its end, also while the player is away.
struct FinishedWork { saved::Building* building; msg::DBuildingWorker* worker; };
std::vector<FinishedWork> finishWorks(World& world, saved::Player& player);

// Whether a building of that row can stand there, in the server's own grid, with that one out of the way.
bool isFree(World& world, const saved::Player& player, int conf, int x, int y, int64_t except);

msg::DBuildingWorker& addWorker(World& world, saved::Player& player);
saved::Building* findBuilding(saved::Player& player, int64_t id);
// The builder who works on it.
msg::DBuildingWorker* findWorker(saved::Player& player, int64_t buildingId);
// One whose contract still runs.
msg::DBuildingWorker* findIdleWorker(const World& world, saved::Player& player);
// The best level that he has of a type; 0 without one.
int64_t levelOf(World& world, const saved::Player& player, int type);

} // namespace server
