// The buttons that get the army ready, on every overlay from which an attack may start: "btn_addarmy" refills the
// yards, and "btn_addarmy_speed" ends their training for diamonds.
#pragma once

#include "game/ui/PanelPart.h"

namespace varn::ArmyButtons {

// One of the two, or neither: then false.
bool show(const PanelPart& corner);
void refill();
void hurry();

} // namespace varn::ArmyButtons
