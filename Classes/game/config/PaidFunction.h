// What the server numbers among the things that a player pays for: diamonds take the place of what is missing.
#pragma once

#include <cstdint>

namespace varn::PaidFunction {

enum : int32_t {
    BuyBuilding = 1,
    UpgradeBuilding = 2,
    UpgradeWalls = 3,
    ClearObstacle = 4,
    Research = 5,
    TrainAll = 6,
    Train = 7,
    Attack = 8,
    Revenge = 9,
    OpenCloud = 12,
    PowerUpTower = 15,
    PowerUpSkill = 16,
    Invade = 17,
    ChangeTroops = 18,
    BreakFree = 20,
    TakesZero = 21,
    ArenaGoods = 23,
    HeadPicture = 24,
    Mission = 25,
    Sweep = 26
};

} // namespace varn::PaidFunction
