// The buttons that get the army ready, on every overlay from which an attack may start: "btn_addarmy" refills the
// yards, and "btn_addarmy_speed" ends their training for diamonds.
#pragma once

#include "game/ui/PanelPart.h"

namespace varn::ArmyButtons {

// One of the two, or neither: then false.
bool show(const PanelPart& corner);
// Of the second one. It falls while they train.
void showPrice(const PanelPart& corner);
// While the gate is open, if there is one.
void bind(const PanelPart& corner, const std::function<bool()>& gate = {});

} // namespace varn::ArmyButtons
