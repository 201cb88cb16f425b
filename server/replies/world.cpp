// Entering the world map, and opening its clouds.
#include "server/City.h"
#include "server/Exchange.h"
#include "server/Purse.h"
#include "server/world/Clouds.h"

namespace server {

namespace {

constexpr int kOpenCloud = 12; // among the functions that a player pays for
constexpr int kRadar = 30;

void enterWorld(Client& client, saved::Player& player, const msg::CSEnterWorld&)
{
    client.hasMap = false;
    tellMapOnce(client, player);
}

// The radar level of the first cloud that is still there: none that needs more may be opened before it.
int levelInTurn(Tables& tables, const saved::Player& player)
{
    for (const auto& [cloud, row] : tables.rows(kClouds))
        if (!hasOpened(player, cloud)) return field(tables, kClouds, cloud, "radarLevel");
    return 0;
}

void explore(Client& client, saved::Player& player, const Parameters& asked, Paying paying)
{
    const auto cloud = static_cast<int>(asked[0]);
    Tables& tables = client.world.tables;
    tellMapOnce(client, player);
    if (!tables.has(kClouds, cloud) || hasOpened(player, cloud)) return client.refuse("There is no cloud to clear.");
    const int needed = field(tables, kClouds, cloud, "radarLevel");
    if (levelOf(client.world, player, kRadar) < needed) return client.refuse("Your radar does not reach that far.");
    if (needed > levelInTurn(tables, player)) return client.refuse("Explore the nearer regions first.");
    const Price price{field(tables, kClouds, cloud, "resourceType"), tables.number(kClouds, cloud, "openCost")};
    if (!Purse(client).pay(paying, {price}, kOpenCloud, {cloud})) return;

    msg::SCOpenedClouds opened;
    opened.add_clouds(cloud);
    client.send(opened);
    for (const Place* place : openCloud(client.world, player, cloud)) tellPlace(client, *place);
}

void exploreFromStock(Client& client, saved::Player& player, const msg::CSOpenedCloud& request)
{
    explore(client, player, {request.cloudid()}, Paying::FromStock);
}

const Replies worldMap{&enterWorld, &exploreFromStock};
const Exchange exploring{kOpenCloud, 1, &explore};

} // namespace

} // namespace server
