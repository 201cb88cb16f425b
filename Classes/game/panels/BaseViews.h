// Asking for somebody's base. The screen is covered until it is there, but only for a few seconds: then a ring says that it is
// still on its way (OnItsWay.h).
#pragma once

#include <cstdint>
#include <functional>

namespace varn {

void awaitBase(const std::function<void()>& request);
// As a visitor.
void visitBase(int64_t playerId);

} // namespace varn
