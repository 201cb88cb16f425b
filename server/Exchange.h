// The things that a player pays for have numbers, which game and server share. When something is missing, the game
// repeats the function as an exchange, and diamonds pay for the rest; before some it asks for the price. Each feature
// names its own in its own file:
//
//     const Exchange buying{BuyBuilding, 3, &buy};                  // function, least number of parameters, answer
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

// Answers CSExchangeFunc by the same deed as its own request.
struct Exchange {
    Exchange(int function, size_t parameters, void (*deed)(Client&, saved::Player&, const Parameters&, Paying));
};

// Answers CSFuncNeedResource.
struct Quote {
    Quote(int function, size_t parameters, void (*answer)(Client&, saved::Player&, const Parameters&));
};
void sendQuote(Client& client, int function, const std::vector<Price>& prices);

} // namespace server
