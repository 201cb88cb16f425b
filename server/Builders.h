// The work on a city's buildings: who does it, and what comes of it when its time is over.
#pragma once

#include "server/City.h"

namespace varn::msg {
class DBuildingWorker;
} // namespace varn::msg

namespace server {

constexpr const char* kGoods = "ConfShopItem";

msg::DBuildingWorker& addWorker(World& world, saved::Player& player);
// The builder who works on it.
msg::DBuildingWorker* findWorker(saved::Player& player, int64_t buildingId);
// One whose contract still runs. Without one the player is told.
msg::DBuildingWorker* needWorker(Client& client, saved::Player& player);
void sendWorker(Client& client, const msg::DBuildingWorker& worker);

// Building and builder have that status until the time is over.
void startWork(Client& client, saved::Building& building, msg::DBuildingWorker& worker, BuildingStatus status, int64_t seconds);
// The builder leaves; the building stays as it is.
void releaseWorker(Client& client, msg::DBuildingWorker& worker);
// The same work done at once, without a builder. sendProgress() follows, once for all that were done.
void workAtOnce(Client& client, saved::Player& player, saved::Building& building, BuildingStatus status);
// Level, experience, load and combat power.
void sendProgress(Client& client, saved::Player& player);
// Brings what is due by now to its end.
void finishWorks(Client& client, saved::Player& player);
// The same before a login: the game is told nothing.
void finishWorksUnseen(World& world, saved::Player& player);

// The row of the build menu that sells that first level, for resources or for an item; 0 without one.
int goodsFor(Tables& tables, int conf, bool forItem = false);
// What the buildings have taken of the city's load, and how much it bears.
int64_t loadOf(World& world, const saved::Player& player);
int64_t loadLimitOf(World& world, const saved::Player& player);

} // namespace server
