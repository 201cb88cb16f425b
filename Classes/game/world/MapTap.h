// Buttons that lie on the world map.
#pragma once

#include "game/ui/PanelPart.h"
#include "game/world/scene/WorldMap.h"

namespace varn {

// They rest while the camera moves by itself: it would leave the menu behind.
inline bool isMapTap(engine::Node* sender)
{
    const WorldMap* map = WorldMap::of(sender);
    return isTap(sender) && !(map && map->isInAnyAni());
}

// The touch goes on to the map, which may be dragged from there.
template <class Owner>
void bindMapButton(engine::Node* node, Owner& owner, void (Owner::*handler)(engine::Node*))
{
    auto* button = dynamic_cast<engine::Widget*>(node);
    if (!button) return;
    button->setSwallowTouches(false);
    button->onClick(engine::whileAlive(&owner, [&owner, handler](engine::Widget* sender) { (owner.*handler)(sender); }));
}

} // namespace varn
