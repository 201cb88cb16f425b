// What is made sure of before a fight is begun, on the map, in a scouted base and in the arenas.
#pragma once

#include "game/config/ModuleId.h"

#include <functional>

namespace varn {

// False, and a notice tells the player, while he has no troops.
bool checkArmy();
// There is one fight at a time, whoever it is against: the buttons that begin one rest while the server prepares another.
bool isFightPrepared();
// Goes on at once, or after a yes when the scripts say that the fight would use a super weapon up. Who asks something
// himself next takes the second dialog for this.
void confirmSuperWeapon(std::function<void()> fight, const char* yesKey = "confirm", ModuleType dialog = ModuleId::AskDialog);

} // namespace varn
