// Opening a box, on the map or in the store: the effect of its kind plays in its place, and then the server is asked.
#pragma once

#include "engine/node/Node.h"

#include <functional>

namespace varn {

class ConfBoxType;

// Pictures and effects count the kinds from 0; the first is the plain box, which needs no key and is never stored.
namespace BoxOpening {

constexpr int32_t kPlainBox = 1;
constexpr int32_t kInStore = 0; // in place of a position on the map

int32_t keysFor(const ConfBoxType& kind);
// With a key when the player has one. False, and nothing is sent, when it was begun for a key that is gone: nobody has
// agreed to pay diamonds.
bool send(const ConfBoxType& kind, int32_t position, bool forKey);
// It goes when it is over. Without its layout that is at once, and the answer is null.
engine::Node* playEffect(int32_t index, engine::Node* parent, const engine::Vec2& place, std::function<void()> over);

} // namespace BoxOpening

} // namespace varn
