// Routes for what walks and drives through a city, over a copy of its grid as it was at the last refresh.
#pragma once

#include "engine/base/Object.h"
#include "game/battle/map/AreaRect.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace varn {

template <class PathFinder, class Location>
class AStarTemplate;

struct CityLocation {
    int32_t x = 0, y = 0;
    bool operator==(const CityLocation&) const = default;
    static const CityLocation NILLocation;
};
inline constexpr CityLocation CityLocation::NILLocation{-1000000, -1000000};

struct CityPathFindingInitData {
    int32_t width = 0, height = 0;
    std::vector<uint8_t> data; // column by column
};

class CityPathFinding : public engine::ScriptObject {
public:
    using Path = std::vector<CityLocation>;

    CityPathFinding();
    ~CityPathFinding() override;
    void init(CityPathFindingInitData grid);

    // Free cells and the flat pads of troops; nothing outside the grid.
    bool isGridPassable(int x, int y) const;
    // No step cuts the corner of a building.
    bool isLocationPassable(const CityLocation& to, const CityLocation& from, const AreaRects& = {}) const;
    void getCheckLocations(std::array<CityLocation, 8>& neighbours, const CityLocation& cell) const;
    float getHeuristic(const CityLocation& a, const CityLocation& b, const CityLocation& beforeA) const;

    // From start to goal, both included; empty when there is no way.
    Path findPath(const CityLocation& start, const CityLocation& goal);
    // The goal may be built on: then the way ends in front of it.
    Path findOnePath(const CityLocation& start, const CityLocation& goal);
    // The same, with nothing but its ends and turns.
    Path findOptimizedPath(const CityLocation& start, const CityLocation& goal);

private:
    bool contains(const CityLocation& cell) const;
    Path search(const CityLocation& start, const CityLocation& goal);

    CityPathFindingInitData m_grid;
    std::unique_ptr<AStarTemplate<CityPathFinding, CityLocation>> m_aStar;
    CityLocation m_nearTarget = CityLocation::NILLocation; // it and the cells round it may be entered
};

} // namespace varn
