// The one source of time. In the game it begins with the device's clock and runs on by itself, also while the device
// sleeps: whoever sets that clock moves nothing here. A test sets it, and every frame that it steps moves it on.
#pragma once

#include <cstdint>

namespace engine {

// Milliseconds since 1970.
int64_t now();

// From here on time stands still until it is moved.
void setManualTime(int64_t milliseconds);
// Does nothing while time runs by itself. Fractions of a millisecond add up.
void advanceTime(double seconds);

} // namespace engine
