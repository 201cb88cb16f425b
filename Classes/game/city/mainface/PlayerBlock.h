// Who plays, in the corner of the city's overlay and of the world's: mainface/player.layout.
#pragma once

#include "game/ui/PanelPart.h"

namespace varn::PlayerBlock {

// All but his experience. `superVipFormat` is how that overlay writes a grade of the second ten.
void show(const PanelPart& block, const char* superVipFormat);
// With the confirm cue.
void openOwnCard();

} // namespace varn::PlayerBlock
