// Whether the player can pay for what the panels sell.
#pragma once

#include <cstdint>

namespace varn {

// Bought or earned.
bool isDiamond(int32_t currency);
// Both kinds of diamonds pay, and load as what is in use. League coins are left to the server.
bool isTooDear(int32_t currency, int64_t price);

} // namespace varn
