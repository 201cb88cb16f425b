// What a resource brings in an hour, by its sources.
#pragma once

#include <cstdint>

namespace varn {

struct Income {
    // As the player's buildings, statues, VIP level, research and oil fields stand now.
    static Income of(int32_t currency);

    int64_t total() const { return city + statues + land + ownVip + commonVip + technology; }

    int64_t city = 0;
    int64_t statues = 0;
    int32_t landCount = 0;
    int64_t land = 0;
    int64_t ownVip = 0, commonVip = 0; // the privilege of this resource, and that of all
    int64_t technology = 0;
};

} // namespace varn
