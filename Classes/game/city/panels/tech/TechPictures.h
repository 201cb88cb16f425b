// The large picture of what a technology is about, and what it stands on.
#pragma once

#include "engine/node/Sprite.h"

#include <cstdint>

namespace varn {

class ConfActor;
class ConfTech;
class PanelPart;

// The number in the names of a soldier's pictures: that of the skin that he wears, where he has skins.
int32_t soldierIcon(const ConfActor& unit, const ConfTech& tech);
// `format` makes the picture's name from `icon`. The sprite is made at the first call, where the row says beside the placeholder.
void showTechPhoto(engine::WeakPtr<engine::Sprite>& photo, engine::Node* placeholder, const ConfTech* tech, const char* format,
                   int32_t icon);
// In place of the earlier one, and of the panel's own ground. None without a row.
void showTechGround(const PanelPart& content, const ConfTech* tech);

} // namespace varn
