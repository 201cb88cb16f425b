// The things that a player pays for have numbers, which game and server share. When something is missing, the game
// repeats the function as an exchange, and diamonds pay for the rest; before some it asks for the price. Each feature
// names its own in its own file:
//
//     const Exchange buying{BuyBuilding, 3, &buyWithDiamonds};      // function, least number of parameters, answer
//     const Quote refillPrice{TrainAll, 0, &quoteRefills};
#pragma once

#include "server/Purse.h"
#include "server/Reply.h"

#include <vector>

namespace server {

enum Function {
    BuyBuilding = 1,
    UpgradeBuilding = 2,
    UpgradeWalls = 3,
    ClearObject = 4,
    Research = 5,
    TrainAll = 6,
    Train = 7,
    PowerUpTower = 15,
    PowerUpSkill = 16,
    ChangeTroops = 18,
    BuyGoods = 23,
    BuyHeadImage = 24
};

using Parameters = std::vector<int64_t>;
using FunctionAnswer = void (*)(Client&, saved::Player&, const Parameters&);

// Answers CSExchangeFunc.
struct Exchange {
    Exchange(int function, size_t parameters, FunctionAnswer answer);
};

// Answers CSFuncNeedResource.
struct Quote {
    Quote(int function, size_t parameters, FunctionAnswer answer);
};
void sendQuote(Client& client, int function, const std::vector<Price>& prices);

} // namespace server
