// The world map. Every player has his own: the clouds that he has opened and the places that lie under them.
#include "server/City.h"

#include <world.pb.h>

namespace server {

namespace {

constexpr const char* kClouds = "ConfCloud";
constexpr const char* kPlaces = "ConfFortress";

void openCloud(Tables& tables, saved::Player& player, int cloud)
{
    player.add_clouds(cloud);
    for (const auto& [sn, row] : tables.rows(kPlaces)) {
        if (tables.number(kPlaces, sn, "cloud") != cloud) continue;
        msg::DFortress& fortress = *player.add_fortresses();
        fortress.set_id(sn);
        fortress.set_type(static_cast<int>(tables.number(kPlaces, sn, "type")));
        fortress.set_npcid(static_cast<int>(tables.number(kPlaces, sn, "npc")));
    }
}

void startWorld(World& world, saved::Player& player)
{
    for (const auto& [sn, row] : world.tables.rows(kClouds))
        if (world.tables.flag(kClouds, sn, "open")) openCloud(world.tables, player, sn);
}

void enterWorld(Client& client, saved::Player& player, const msg::CSEnterWorld&)
{
    const msg::DHuman& human = player.human();
    msg::SCBaseFortress base;
    msg::DWorldPlayer& self = *base.mutable_player();
    self.set_id(human.id());
    self.set_name(human.name());
    self.set_level(human.level());
    self.set_icon(human.imageid());
    self.set_leaguename(human.unionname());
    client.send(base);

    msg::SCOpenedClouds clouds;
    *clouds.mutable_clouds() = player.clouds();
    client.send(clouds);
    msg::SCFortress places;
    *places.mutable_fortress() = player.fortresses();
    client.send(places);

    const auto level = static_cast<int>(levelOf(client.world, player, Headquarters));
    msg::SCConquerQueueInfo conquests;
    conquests.set_count(0);
    conquests.set_totalcount(static_cast<int>(client.world.tables.number("ConfWorldNPCLimit", level, "playerLimit")));
    client.send(conquests);
}

const Replies worldMap{&startWorld, &enterWorld};

} // namespace

} // namespace server
