// The way from a battle back to where the player came from. Unless the server has switched that off, the scripts first
// cover the screen, and say when the battle may go.
#pragma once

namespace engine {
class Node;
}

namespace varn {

// By the numbers that the scripts know them by.
enum class BattleExit { FromResult = 5, FromReplay = 7 };

// `asker` is what the player has closed. Should it be gone by then, so is its battle, and nothing happens.
void leaveBattle(engine::Node& asker, BattleExit exit);

} // namespace varn
