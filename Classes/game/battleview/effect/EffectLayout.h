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
// Hides it, and forgets a pending end.
void stop(engine::Node& node);
// Hides it then, or takes it off its parent.
void endAfter(engine::Node& node, float seconds, bool remove = false);
// Shows a node of the row's layout, which plays once, for that time.
void playFor(engine::Node& node, const ConfResCsb& row, float seconds, bool remove);
// As its row says: once or in a loop, for the row's own time.
void playForDuration(engine::Node& node, const ConfResCsb& row, bool remove);
// A hidden node of the pool in the screen's layer under or over all units; null for a row that has no place there.
engine::Node* lendToScreen(const ConfResCsb& row, const engine::Vec2& worldPoint, float scaleX, float scaleY);

} // namespace EffectLayout

} // namespace varn
