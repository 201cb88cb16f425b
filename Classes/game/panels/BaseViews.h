// Asking for somebody's base. The screen is covered until it is there, or for a few seconds when the server refuses.
#pragma once

#include <cstdint>
#include <functional>

namespace varn {

void awaitBase(std::function<void()> request);
// As a visitor.
void visitBase(int64_t playerId);

} // namespace varn
