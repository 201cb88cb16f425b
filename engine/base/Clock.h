// The one source of time. In the game it follows the system's clock; a test sets it and every frame that
// it steps moves it on.
#pragma once

#include <cstdint>

namespace engine {

// Milliseconds since 1970.
int64_t now();

// From here on time stands still until it is moved.
void setManualTime(int64_t milliseconds);
// Does nothing while time follows the system's clock. Fractions of a millisecond add up.
void advanceTime(double seconds);

} // namespace engine
