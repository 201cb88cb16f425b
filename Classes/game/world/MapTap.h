// Taps on what lies on the world map.
#pragma once

#include "game/core/node/DisplayUtil.h"
#include "game/model/Tutorial.h"

namespace varn {

// A drag is no tap. Under the tutorial's overlay the map stands still, so every touch counts.
inline bool isMapTap(engine::Node* sender)
{
    constexpr float kLongestTap = 8;
    return Tutorial::step() || DisplayUtil::ClickCheck(sender, kLongestTap);
}

// The touch goes on to the map, which may be dragged from there. Nothing is called once the owner is gone.
template <class Owner>
void bindMapButton(engine::Node* node, Owner& owner, void (Owner::*handler)(engine::Node*))
{
    auto* button = dynamic_cast<engine::Widget*>(node);
    if (!button) return;
    button->setSwallowTouches(false);
    button->onClick([alive = engine::WeakPtr<Owner>(&owner), handler](engine::Widget* sender) {
        if (alive) (alive.get()->*handler)(sender);
    });
}

} // namespace varn
