// Fights about the places of a player's map, from the request to the reports: who defends, what it costs, loot, losses and
// medals. What a victory makes of the place is said by the feature whose place it is:
//
//     const AtVictory conquering{&takeCity};       // hears every victory, and looks whether it is one of its own
#pragma once

#include "server/Purse.h"
#include "server/world/Places.h"

#include <battle.pb.h>

namespace server {

// A conquest needs a march that has arrived; in a city that has a lord it is fought against him.
enum class Aim { Raid, Conquest, Revolt };

// Begins the battle, or tells the game why not, and that its map may zoom out again.
void assault(Client& client, saved::Player& player, int placeId, Aim aim, Paying paying);

struct Victory {
    Client& client;
    saved::Player& player;
    Place& place; // is told to the game afterwards
    Aim aim;
    const Place& before;         // as it was fought for
    msg::SCBattleResult& result; // for payReward()
};

struct AtVictory {
    using Function = void (*)(const Victory&);
    explicit AtVictory(Function function) { all().push_back(function); }
    static std::vector<Function>& all()
    {
        static std::vector<Function> functions;
        return functions;
    }
};

} // namespace server
