// What the VIP window and its panels share: paying, and the player's time and daily points.
#pragma once

#include <cstdint>
#include <functional>

namespace varn::Vip {

// The player model counts it down. 0 in its last second.
int32_t secondsLeft();
// What today's login has brought.
int32_t pointsOfToday();

// Sends when the player has so many diamonds, else offers more. See openChargePanel().
void pay(int64_t price, const std::function<void()>& send, const std::function<void()>& makeRoom = nullptr);

} // namespace varn::Vip
