// What a place becomes when it changes hands. Nothing here tells the game: see tellPlace(), tellBase() and tellConquests().
#pragma once

#include "server/Calendar.h"
#include "server/world/Places.h"

namespace server {

// So long a cleared place pumps oil for the player.
constexpr int64_t kSiteShift = 2 * kHour;
// A subject pays so often.
constexpr int64_t kTributeRound = 8 * kHour;

// Its player stays; no lord, march or timer does.
void setFree(Place& place);
// Held: the player has been the lord of that city since then. Lord: its player has been his.
void bindCity(const saved::Player& player, Place& place, PlaceRelation relation, int64_t since);
// As its row has it: with its garrison, or with a commander who is new on this map.
void resettle(World& world, saved::Player& player, Place& place);
// Nobody lives there for a shift.
void clearPlace(World& world, Place& place);

// Null, and the game is told these words, for a place that he does not know or that does not fit.
template <class Fits>
Place* placeOrRefuse(Client& client, saved::Player& player, int id, const char* refusal, Fits fits)
{
    Place* place = findPlace(client.world, player, id);
    if (place && fits(*place)) return place;
    client.refuse(refusal);
    return nullptr;
}

// The whole seconds that are paid for until a time.
inline int64_t secondsUntil(const World& world, int64_t time) { return std::max<int64_t>(0, time - world.now() + kSecond - 1) / kSecond; }

} // namespace server
