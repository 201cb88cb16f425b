// The places on a player's world map. Everybody has a map of his own: the rows of ConfFortress under the clouds that he
// has opened. A place is kept as the record that the game gets. To change one, change it and tell it:
//
//     Place* place = findPlace(client.world, player, request.id());
//     if (!place) return client.refuse(...);
//     place->set_invadestatus(Outgoing);
//     place->set_leftfortresstimestamp(client.world.now() + march);
//     tellPlace(client, *place);
//
// Its two timers are kept as the times of their ends, "leftFortressTimeStamp" and "collectLeftTimeStamp"; the spans that
// the game reads are worked out when it is sent. "rematchLeftTime" is a time too; "invadeLeftTime" is the whole march.
#pragma once

#include "server/Reply.h"

#include <world.pb.h>

#include <vector>

namespace server {

using Place = msg::DFortress;

constexpr const char* kPlaces = "ConfFortress";
constexpr const char* kClouds = "ConfCloud";

// "type", "relation" and "invadeStatus" of a place.
enum PlaceKind { Site = 0, ResourcePoint = 1, CityPlace = 2, ResourceLand = 3, LimitedPoint = 4 };
enum PlaceRelation { Elite = -1, Stranger = 0, Rematch = 1, Held = 2, Lord = 3 };
enum Invasion { NoInvasion = 0, Outgoing = 1, Incoming = 2 };

// ---- Finding. The map is laid out when it is first asked for, so that its timers start then. Places keep their addresses.
google::protobuf::RepeatedPtrField<Place>& placesOf(World& world, saved::Player& player);
// Null for one that is under a cloud, or nowhere.
Place* findPlace(World& world, saved::Player& player, int id);
// The city of his lord; null while he is free.
Place* lordPlace(World& world, saved::Player& player);
// The level of the place's row: how strong its garrison is while no player holds it.
int levelOfPlace(World& world, const Place& place);

// ---- Who is there
// Who lives in it ("player") and who is his lord ("owner"); null for nobody. See withBase() for their buildings.
saved::Player* holderOf(World& world, const Place& place);
saved::Player* ownerOf(World& world, const Place& place);
// For "player" and "owner".
msg::DWorldPlayer asWorldPlayer(const saved::Player& player);
// A neighbour of about that headquarters level who is neither a comrade nor yet on the player's map, as long as there is such a one.
saved::Player& freshNeighbour(World& world, saved::Player& player, int level);

// ---- Telling. Each notes that the players have changed.
void tellPlace(Client& client, const Place& place);
// The own base, whose "owner" is the player of lordPlace(). After that place has come or gone.
void tellBase(Client& client, saved::Player& player);
// How many cities he holds or marches to, of how many. After that has changed.
void tellConquests(Client& client, saved::Player& player);
// A game that holds one place never asks for the others, so the first that it hears of brings the whole map. The three
// above see to that.
void tellMapOnce(Client& client, saved::Player& player);

// What a feature adds when a game gets the map: static const AtMap boxes{&sendBoxes};
struct AtMap {
    using Function = void (*)(Client&, saved::Player&);
    explicit AtMap(Function function) { all().push_back(function); }
    static std::vector<Function>& all();
};

} // namespace server
