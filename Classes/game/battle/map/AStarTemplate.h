// A* over a grid, for the battle and the city. The path finder tells what a step costs and where it may go:
//
//     void getCheckLocations(std::array<Location, 8>& neighbours, const Location& of) const;
//     bool isLocationPassable(const Location& to, const Location& from, const AreaRects& rects) const;
//     float getHeuristic(const Location& a, const Location& b, const Location& beforeA) const;
//
// Battles depend on which of several equal ways is found. It follows from the order of the neighbours, from the moves
// of the heap below, and from this: a node that has left the heap may get a cheaper parent, but is never expanded again.
//
// A search allocates nothing; one that needs more nodes than the limit fails.
#pragma once

#include "game/battle/map/AreaRect.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <vector>

namespace varn {

template <class PathFinder, class Location>
class AStarTemplate {
public:
    struct BANode {
        Location location;
        const BANode* parent;
        float cost;     // from the start
        float estimate; // to the goal
        float total;
        uint32_t place; // in the heap
        uint32_t slot;  // in the index
    };

    AStarTemplate(const PathFinder* finder, unsigned nodeLimit)
        : m_finder(finder), m_pool(nodeLimit), m_heap(nodeLimit), m_index(std::bit_ceil(nodeLimit * 4 + 1))
    {}

    // Puts the way, both ends included, at the front of `path`. `iterations` counts the passable neighbours looked at.
    bool execute(const Location& start, const Location& goal, const AreaRects& rects, std::vector<Location>& path, int& iterations)
    {
        m_used = m_open = 0;
        iterations = 0;
        BANode* first = getNode(start);
        if (!first) return false;
        first->estimate = first->total = m_finder->getHeuristic(start, goal, Location::NILLocation);
        moveUp(first, m_open++);

        while (m_open > 0) {
            const BANode* node = takeBest();
            if (node->location == goal) {
                writePath(node, path);
                return true;
            }
            if (!expand(*node, goal, rects, iterations)) return false;
        }
        return false;
    }

    bool execute(const Location& start, const Location& goal, std::vector<Location>& path, int& iterations)
    {
        return execute(start, goal, {}, path, iterations);
    }

    // The node of that cell in this search, a fresh one when it has none; null when the pool is used up.
    BANode* getNode(const Location& location)
    {
        // The index is never emptied: a slot counts only while a node of this search points back at it.
        const auto mask = static_cast<uint32_t>(m_index.size() - 1);
        uint32_t slot = (static_cast<uint32_t>(location.x) * kColumnStride + static_cast<uint32_t>(location.y)) & mask;
        for (; m_index[slot] < m_used && m_pool[m_index[slot]].slot == slot; slot = (slot + 1) & mask)
            if (BANode& known = m_pool[m_index[slot]]; known.location == location) return &known;

        if (m_used == m_pool.size()) return nullptr;
        m_index[slot] = m_used;
        return &(m_pool[m_used++] = {location, nullptr, 0, 0, 0, kFresh, slot});
    }

private:
    static constexpr uint32_t kFresh = UINT32_MAX;
    static constexpr uint32_t kExpanded = UINT32_MAX - 1;
    // Above the rows of our maps, so that their cells hardly ever share a slot.
    static constexpr uint32_t kColumnStride = 97;

    bool expand(const BANode& node, const Location& goal, const AreaRects& rects, int& iterations)
    {
        const Location before = node.parent ? node.parent->location : Location::NILLocation;
        std::array<Location, 8> neighbours;
        m_finder->getCheckLocations(neighbours, node.location);
        for (const Location& location : neighbours) {
            if (!m_finder->isLocationPassable(location, node.location, rects)) continue;
            ++iterations;
            BANode* next = getNode(location);
            if (!next) return false;

            const bool fresh = next->place == kFresh;
            if (fresh) next->estimate = m_finder->getHeuristic(location, goal, Location::NILLocation);
            else if (next->cost <= node.cost) continue; // no step is free
            const float cost = node.cost + m_finder->getHeuristic(node.location, location, before);
            const float total = cost + next->estimate;
            if (!fresh && total >= next->total) continue;

            next->parent = &node;
            next->cost = cost;
            next->total = total;
            if (next->place != kExpanded) moveUp(next, fresh ? m_open++ : next->place);
        }
        return true;
    }

    void put(BANode* node, uint32_t place)
    {
        m_heap[place] = node;
        node->place = place;
    }

    void moveUp(BANode* node, uint32_t hole)
    {
        for (; hole > 0 && m_heap[(hole - 1) / 2]->total > node->total; hole = (hole - 1) / 2) put(m_heap[(hole - 1) / 2], hole);
        put(node, hole);
    }

    // The hole sinks to a leaf, to the right between equal children; the last node rises from there.
    BANode* takeBest()
    {
        BANode* best = m_heap[0];
        BANode* last = m_heap[--m_open];
        if (m_open > 0) {
            uint32_t hole = 0;
            for (uint32_t child = 1; child < m_open; child = 2 * hole + 1) {
                if (child + 1 < m_open && m_heap[child + 1]->total <= m_heap[child]->total) ++child;
                put(m_heap[child], hole);
                hole = child;
            }
            moveUp(last, hole);
        }
        best->place = kExpanded;
        return best;
    }

    static void writePath(const BANode* goal, std::vector<Location>& path)
    {
        const auto held = static_cast<std::ptrdiff_t>(path.size());
        for (const BANode* node = goal; node; node = node->parent) path.push_back(node->location);
        std::reverse(path.begin() + held, path.end());
        std::rotate(path.begin(), path.begin() + held, path.end());
    }

    const PathFinder* m_finder;
    std::vector<BANode> m_pool;
    std::vector<BANode*> m_heap;
    std::vector<uint32_t> m_index; // cell -> number in the pool
    uint32_t m_used = 0;
    uint32_t m_open = 0;
};

// What the path finders of battle and city have in common.
namespace GridSteps {

template <class Location>
constexpr std::array<Location, 8> around(const Location& cell)
{
    const int x = cell.x, y = cell.y;
    return {{{x - 1, y + 1}, {x, y + 1}, {x + 1, y + 1}, {x - 1, y}, {x + 1, y}, {x - 1, y - 1}, {x, y - 1}, {x + 1, y - 1}}};
}

// Over open ground: 1 for a straight step, 1.414 for a diagonal one.
template <class Location>
constexpr float distance(const Location& a, const Location& b)
{
    const int dx = std::abs(a.x - b.x), dy = std::abs(a.y - b.y);
    return static_cast<float>(std::abs(dx - dy)) + 1.414f * static_cast<float>(std::min(dx, dy));
}

// What the turn at `a` adds: 0.2 for a right angle, 0.1 for half of one. A diagonal step out of nowhere saves 0.1.
template <class Location>
constexpr float turn(const Location& a, const Location& b, const Location& beforeA)
{
    if (beforeA == Location::NILLocation) return std::abs(a.x - b.x) == 1 && std::abs(a.y - b.y) == 1 ? -0.1f : 0;
    const int ex = std::abs(b.x - beforeA.x), ey = std::abs(b.y - beforeA.y);
    if (ex == 1 && ey == 1) return 0.2f;
    return (ex == 1 && ey == 2) || (ex == 2 && ey == 1) ? 0.1f : 0;
}

// Leaves the start, the turning points and the end of a path.
template <class Location>
void keepTurns(std::vector<Location>& path)
{
    size_t kept = std::min<size_t>(path.size(), 1);
    Location from = path.empty() ? Location() : path.front();
    Location lastStep{0, 0};
    for (size_t i = 1; i < path.size(); ++i) {
        const Location step{path[i].x - from.x, path[i].y - from.y};
        from = path[i];
        path[step == lastStep ? kept - 1 : kept++] = from;
        lastStep = step;
    }
    path.resize(kept);
}

} // namespace GridSteps

} // namespace varn
