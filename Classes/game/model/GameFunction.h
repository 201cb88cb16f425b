// The features that open with a level of the headquarters, by their rows of ConfGameFunc.
#pragma once

#include <cstdint>

namespace varn::GameFunction {

enum : int32_t {
    Deployment = 100,
    Squads = 200,
    FirstSquad = 2001, // the other two follow
    DefencePowerUp = 4001,
    SkillPowerUp = 5001,
    ClassicArena = 7001,
    Shop = 8001,
    DailyTasks = 9001,
    Arena = 10001,
};

// False without its row.
bool isOpen(int32_t function);
// 0 without its row.
int32_t levelOf(int32_t function);

} // namespace varn::GameFunction
