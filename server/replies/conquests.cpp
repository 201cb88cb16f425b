// Lords and subjects: how the bond begins, the tribute, and the ways out of it. A lord gives a city up or razes it; a subject
// revolts, or buys himself free.
#include "server/City.h"
#include "server/Exchange.h"
#include "server/world/Attacks.h"
#include "server/world/Conquests.h"
#include "server/world/Trucks.h"

namespace server {

namespace {

constexpr int kEscape = 20; // among the functions that a player pays for

void tellBond(Client& client, saved::Player& player, const Place& place)
{
    tellPlace(client, place);
    tellBase(client, player);
    tellConquests(client, player);
}

// ---- Battles

// Who holds all that he may loses his oldest subject.
void makeRoom(Client& client, saved::Player& player)
{
    std::vector<Place*> subjects;
    for (Place& place : placesOf(client.world, player))
        if (place.relation() == Held) subjects.push_back(&place);
    const auto headquarters = static_cast<int>(levelOf(client.world, player, Headquarters));
    if (subjects.empty() || std::ssize(subjects) < field(client.world.tables, "ConfWorldNPCLimit", headquarters, "playerLimit")) return;
    Place& oldest = *std::ranges::min(subjects, {}, &Place::relationtime);
    setFree(oldest);
    tellPlace(client, oldest);
}

void changeHands(const Victory& victory)
{
    if (victory.aim == Aim::Conquest) {
        makeRoom(victory.client, victory.player);
        bindCity(victory.player, victory.place, Held, victory.client.world.now());
        msg::DHuman& human = *victory.player.mutable_human();
        human.set_conqueredamount(human.conqueredamount() + 1);
        tellConquests(victory.client, victory.player);
    } else if (victory.aim == Aim::Revolt) {
        setFree(victory.place);
        tellBase(victory.client, victory.player);
        victory.result.set_isresist(true);
    }
}

// One request for both ends of a bond.
void abandon(Client& client, saved::Player& player, const msg::CSAbandonFortress& request)
{
    Place* place = findPlace(client.world, player, request.id());
    if (!place || place->relation() != Held) {
        tellConquests(client, player); // the game has counted one off already
        return assault(client, player, request.id(), Aim::Revolt, Paying::FromStock);
    }
    setFree(*place);
    tellBond(client, player, *place);
}

// ---- Without a fight

Place* bondToEnd(Client& client, saved::Player& player, int id, PlaceRelation relation)
{
    return placeOrRefuse(client, player, id, "It is not the time for this.", [&](const Place& place) {
        return place.relation() == relation && place.leftfortresstimestamp() <= client.world.now();
    });
}

void raze(Client& client, saved::Player& player, const msg::CSDisconnectFortress& request)
{
    Place* place = bondToEnd(client, player, request.fortressid(), Held);
    if (!place) return;
    clearPlace(client.world, *place);
    tellBond(client, player, *place);
}

// Gold that is worth a few days of tribute.
Price ransomOf(World& world, const saved::Player& player) { return {Gold, outputOf(world, player, kDay)}; }

void nameRansom(Client& client, saved::Player& player, const Parameters& parameters)
{
    if (bondToEnd(client, player, static_cast<int>(parameters[0]), Lord)) sendQuote(client, kEscape, {ransomOf(client.world, player)});
}

void escape(Client& client, saved::Player& player, const Parameters& parameters, Paying paying)
{
    Place* place = bondToEnd(client, player, static_cast<int>(parameters[0]), Lord);
    if (!place || !Purse(client).pay(paying, {ransomOf(client.world, player)}, kEscape, parameters)) return;
    setFree(*place);
    tellBond(client, player, *place);
}

// ---- Tribute

// "contribute" is the share in percent of what a place brings in. The player's own lord gets his when gold is collected.
void payTributes(Client& client, saved::Player& player)
{
    for (Place& place : *player.mutable_fortresses()) {
        const int rounds = place.relation() == Held ? roundsDone(client.world, place, kTributeRound) : 0;
        if (rounds == 0) continue;
        sendTruck(client, player, place, Gold, outputOf(client.world, player, rounds * kTributeRound) * place.contribute() / 100);
        tellPlace(client, place);
    }
}

const Replies conquests{&abandon, &raze, &payTributes};
const Quote askingForRansom{kEscape, 1, &nameRansom};
const Exchange escaping{kEscape, 1, &escape};
const AtVictory takingOver{&changeHands};

} // namespace

} // namespace server
