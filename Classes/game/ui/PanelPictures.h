// Actors and pictures in a panel, at the place of a placeholder of its layout, which is hidden. A placeholder holds one
// thing at a time. When it has a child "size", the thing is made to fit that box; else it is placed as `placing` says,
// or as large as the placeholder. Each answers null without a placeholder.
#pragma once

#include "game/ui/PanelKit.h"

namespace varn {

class ActorAnimation;
class ConfActor;

// Idling, and named after its id. One of that id that is there stays as it is.
ActorAnimation* placeActor(engine::Node* placeholder, const std::string& id, std::optional<Placing> placing = {});
engine::Node* placePicture(engine::Node* placeholder, const std::string& image);
void clearPlace(engine::Node* placeholder);

// The large picture of a unit.
std::string actorPhoto(const ConfActor& unit);

} // namespace varn
