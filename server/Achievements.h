// What achievements and daily quests count. Most of it is read off the player; a deed that leaves no trace is reported by its feature.
#pragma once

#include "server/Reply.h"

namespace server {

// "achievementType" of an achievement's row, "condition" of a daily quest's.
enum class Feat {
    Headquarters = 1,
    Level,
    Buildings,
    Walls,
    Troops,
    MissionStars,
    SuppliesOpened,
    ItemsSold,
    Collected,
    TroopsTrained,
    WorksDone, // on buildings; also what is cleared away
    Researched,
    BattlesWon,
    GoodsBought,
    ArenaFights,
    LadderFights,
};

void countFeat(Client& client, saved::Player& player, Feat feat, int64_t times);

// Hears of every deed that is counted.
struct AtFeat {
    using Function = void (*)(Client&, saved::Player&, Feat, int64_t times);
    explicit AtFeat(Function function) { all().push_back(function); }
    static std::vector<Function>& all();
};

} // namespace server
