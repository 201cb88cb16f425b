// The layouts that rows of ConfResCsb name, and how their nodes are played.
#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>
#include <string>

namespace engine {
class Node;
}

namespace varn {

class ConfResCsb;

// "type" of a row.
namespace ResCsbType {
enum : int32_t {
    Layout = 0,  // on the actor or, with a "parent", in the screen's layers
    InMap = 1,   // the screen's animation player shows it
    AttMul = 10, // the count of attack multipliers
    InvisibleStart = 11,
    InvisibleLoop = 12,
    InvisibleEnd = 13,
    InvincibleStart = 14,
    InvincibleLoop = 15,
    InvincibleEnd = 16,
    DisableDirection = 17,
    EnableDirection = 18,
};
} // namespace ResCsbType

// "location" of a row: under the units or over them.
namespace ResCsbLocation {
enum : int32_t { Bottom = 1, Top = 2 };
} // namespace ResCsbLocation

namespace EffectLayout {

std::string fileOf(const std::string& aniName);
// Shows a node of the row's layout and plays it from its start.
void play(engine::Node& node, const ConfResCsb& row, bool loop);
// Hides it, and forgets a pending end.
void stop(engine::Node& node);
void hideAfter(engine::Node& node, float seconds);
// Once; after that time the node hides, or leaves its parent.
void playFor(engine::Node& node, const ConfResCsb& row, float seconds, bool remove);
// For the row's own time.
void playForDuration(engine::Node& node, const ConfResCsb& row, bool remove);
// A hidden node of the pool in the screen's layer under or over all units; null for a row that has no place there.
engine::Node* lendToScreen(const ConfResCsb& row, const engine::Vec2& worldPoint, float scaleX, float scaleY);

} // namespace EffectLayout

} // namespace varn
