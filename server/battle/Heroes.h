// What makes a battle more than its units: heroes, the cores of towers, and special rules.
#pragma once

#include "server/City.h"

#include <battle.pb.h>

namespace server {

// Keys of ConfGeneral.
enum General { NoGeneral = 0, MajorStone = 1, CaptainReyes = 2, DoctorLind = 3, Viper = 4, WardenHolt = 5, BaronessKessel = 6 };

// He takes command of the squad that has the fewest heroes, Doctor Lind of the Colossus. Veterans gain a star, up to their last.
void appointHero(World& world, saved::Player& player, General general);

// After addDefender, for a base that nobody has built: what its commander has at that level.
void fortify(World& world, msg::SCBattleInfo& battle, int level);

} // namespace server
