// Using and selling what lies in the bag. Both ask first when the stores cannot take all that it brings.
#pragma once

#include <cstdint>
#include <functional>

namespace varn {

constexpr int32_t kRenameCard = 30001;

// `sent` follows the request, which may be after a question, or never.
void useFromBag(int64_t stack, int32_t sn, int32_t count, std::function<void()> sent = nullptr);
// One piece.
void sellFromBag(int64_t stack, int32_t sn);

} // namespace varn
