// The server's days and hours. They are those of UTC, counted from 1970.
#pragma once

#include "server/Reply.h"

namespace server {

constexpr int64_t kSecond = 1000, kMinute = 60 * kSecond, kHour = 60 * kMinute, kDay = 24 * kHour;

inline int64_t dayOf(const World& world) { return world.now() / kDay; }

} // namespace server
