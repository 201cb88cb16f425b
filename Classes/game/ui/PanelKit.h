// What most panels need beside their own content.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace varn {

// ---- Paying with diamonds
// Says that there are too few of them. Who wants more gets the charge panel, after `first`.
void offerCharge(std::function<void()> first = nullptr);

// ---- Icons, by the name of their picture; empty without one
std::string itemIcon(int32_t item);

} // namespace varn
