/*
 * Reads a map's area rectangles from its row, and pulls a position back along a line until it lies
 * in an allowed rectangle.
 */
#include "game/battle/map/AreaRect.h"

#include "game/battle/map/GridBits.h"
#include "game/config/ConfNpcMap.h"

#include <algorithm>
#include <cmath>

namespace varn {

namespace {

struct AreaList {
    uint8_t bit;
    std::vector<int32_t> ConfNpcMap::* numbers;
};
constexpr AreaList kAreaLists[] = {
    {AreaBit::Air, &ConfNpcMap::airArea}, {AreaBit::Ground, &ConfNpcMap::groundArea}, {AreaBit::Ship, &ConfNpcMap::shipArea},
    {AreaBit::Sea, &ConfNpcMap::seaArea}, {AreaBit::Beach, &ConfNpcMap::beachArea},
};

} // namespace

std::optional<AreaRect> AreaRect::ofMap(const ConfNpcMap& map, uint8_t areaBit)
{
    for (const AreaList& list : kAreaLists) {
        const std::vector<int32_t>& numbers = map.*list.numbers;
        // The bit must be equal, not merely overlap.
        if (list.bit == areaBit && numbers.size() >= 4) return AreaRect(numbers[0], numbers[1], numbers[2], numbers[3]);
    }
    return std::nullopt;
}

bool AreaRect::CorrectingGridPosByAreaRect(int x0, int y0, int x1, int y1, const AreaRects& rects, int& x, int& y)
{
    const int dx = x1 - x0;
    const int dy = y1 - y0;
    const int steps = std::max(std::abs(dx), std::abs(dy));
    const auto back = [steps](int whole, int step) {
        // Guards the division when both ends are one cell. From (0, 0) to (4, 2) there are 4
        // steps, and step 1 lands on (3, 1), since lround takes 0.5 to 1.
        return steps == 0 ? 0 : static_cast<int>(std::lround(static_cast<double>(step) * whole / steps));
    };
    for (int step = 0; step <= steps; ++step) {
        x = x1 - back(dx, step);
        y = y1 - back(dy, step);
        if (CheckInAreaRect(x, y, rects)) return true;
    }
    // x and y now hold (x0, y0), the last cell tried.
    return false;
}

} // namespace varn
