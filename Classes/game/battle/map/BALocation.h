// A cell of the battle grid: column and row.
#pragma once

namespace varn {

struct BALocation {
    int x = 0;
    int y = 0;
    constexpr bool operator==(const BALocation&) const = default;

    static const BALocation NILLocation; // no cell
};

inline constexpr BALocation BALocation::NILLocation{-1000000, -1000000};

} // namespace varn
