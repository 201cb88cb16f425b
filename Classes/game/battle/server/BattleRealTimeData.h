// How a battle stands.
#pragma once

#include <cstdint>

namespace varn {

struct BattleRealTimeData {
    int32_t percent = 0; // of the base destroyed
    int32_t stars = 0;
    bool ended = false;
    bool operator==(const BattleRealTimeData&) const = default;
};

} // namespace varn
