// Where something that is dragged may stand.
#pragma once

#include "engine/base/Geometry.h"

#include <algorithm>
#include <cmath>

namespace varn {

// Into the range; where that is narrower than nothing, at its upper bound.
inline engine::Vec2 clampInto(const engine::Rect& range, const engine::Vec2& point)
{
    return {std::min(std::max(point.x, range.x), range.maxX()), std::min(std::max(point.y, range.y), range.maxY())};
}

// On whole points, so that pictures stay sharp.
inline engine::Vec2 placeInto(const engine::Rect& range, const engine::Vec2& point)
{
    return clampInto(range, {std::trunc(point.x), std::trunc(point.y)});
}

} // namespace varn
