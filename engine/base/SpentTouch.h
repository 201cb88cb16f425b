// The finger that came down last may have ended something by that, such as a text line or a tip. Then it isn't meant for the
// ground behind it as well.
#pragma once

namespace engine {

void spendTouch();
bool isTouchSpent();

} // namespace engine
