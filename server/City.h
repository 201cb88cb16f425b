// A player's city: what stands in it, what it stores, and the messages that describe it. Ground.h knows where things may
// stand, Builders.h who works on them.
#pragma once

#include "server/Reply.h"

#include <algorithm>

namespace varn::msg {
class DResearchWorker;
} // namespace varn::msg

namespace server {

enum BuildingType {
    Headquarters = 1,
    TroopBuilding = 2,
    Bunker = 3,
    ResearchAgency = 5,
    Wall = 8,
    GunTower = 9,
    RallyFlag = 11,
    GoldMine = 18,
    GoldStore = 19,
    OilPump = 20,
    OilStore = 21,
    PowerStore = 24,
    SteelWorks = 25,
    SceneObject = 26,
    WeaponCommand = 27,
    Barracks = 31,
    TitaniumFactory = 37,
    Decoration = 45,
    Dock = 71,
    LandingShip = 72,
    SeaTroopBuilding = 73,
};
enum BuildingClass { Collector = 10, Storage = 11 };
// Of buildings, and of the builders at them.
enum BuildingStatus { Idle = 0, UnderConstruction = 1, Upgrading = 2, Clearing = 3 };

constexpr const char* kBuildings = "ConfBuilding";
constexpr const char* kObjects = "ConfSceneObject";
constexpr const char* kDecorations = "ConfDeco";
constexpr const char* kTechs = "ConfTech";

// The first level of each type stands under this number.
constexpr int firstLevelOf(int type) { return type * 10000 + 1001; }
// The table that has the rows of a type.
constexpr const char* tableOf(int type) { return type == Decoration ? kDecorations : type == SceneObject ? kObjects : kBuildings; }

// In the server's own grid.
struct Cell {
    int x;
    int y;
};

// ---- What stands there
// What a new player finds.
void startCity(World& world, saved::Player& player);
saved::Building& addBuilding(World& world, saved::Player& player, int type, int conf, Cell cell);
// The game is told.
void removeBuilding(Client& client, saved::Player& player, int64_t id);
saved::Building* findBuilding(saved::Player& player, int64_t id);
// A field of its row.
int64_t numberOf(World& world, const saved::Building& building, const char* field);
// The best level that he has of a type; 0 without one.
int64_t levelOf(World& world, const saved::Player& player, int type);
// How many of a type the headquarters or the dock allows.
int64_t allowedOf(World& world, const saved::Player& player, int type);
// Whether the dock's level limits the type, and not that of the headquarters.
bool isOfTheSea(World& world, int type);

// ---- What it holds
int64_t capacityOf(Tables& tables, int conf, int currency);
int64_t capacityOf(World& world, const saved::Player& player, int currency);
// Every store of a currency is as full as all of them together.
int64_t storedIn(World& world, const saved::Player& owner, const saved::Building& store);
// The troops, also those who are due and whom their owner, who is away, has not seen yet.
google::protobuf::RepeatedField<int> unitsIn(const World& world, const saved::Building& building);
// Adds what a collector has brought in until then to its stock. Before anything changes its output.
void settleOutput(World& world, const saved::Player& owner, saved::Building& building, int64_t until);
inline void settleOutput(World& world, const saved::Player& owner, saved::Building& building)
{
    settleOutput(world, owner, building, world.now());
}

// ---- Messages
// The whole snapshot, as it follows a login.
void sendCity(Client& client, saved::Player& player);
void sendBuilding(Client& client, const saved::Building& building);
// The stores and bunkers whose share of the stocks has changed.
void sendStores(Client& client, saved::Player& player);
void sendBoosts(Client& client, const saved::Player& player);
void sendLine(Client& client, const msg::DResearchWorker& line);

// A builder or a line of research, with the times that are left now.
template <class Worker>
Worker onWire(const World& world, Worker worker)
{
    worker.set_lefttime(std::max<int64_t>(0, worker.lefttimestamp() - world.now()));
    worker.set_leftlifetime(std::max<int64_t>(0, worker.leftlifetimestamp() - world.now()));
    return worker;
}

// Who was hired for a time goes when it is over, and his work is done.
template <class Removal, class Worker>
void endContract(Client& client, google::protobuf::RepeatedPtrField<Worker>& workers, bool (*isIdle)(const Worker&))
{
    const auto over = std::ranges::find_if(workers, [&](const Worker& worker) {
        return worker.lifetime() != 0 && isIdle(worker) && worker.leftlifetimestamp() <= client.world.now();
    });
    if (over == workers.end()) return;
    Removal removal;
    removal.add_ids(over->id());
    workers.erase(over);
    client.world.players.changed();
    client.send(removal);
}

} // namespace server
