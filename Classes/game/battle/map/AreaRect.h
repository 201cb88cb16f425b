// A rectangle of cells. A list of them is the part of the map where a unit may go; an empty list is the whole map.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

namespace varn {

class AreaRect;
class ConfNpcMap;
using AreaRects = std::vector<AreaRect>;

class AreaRect {
public:
    constexpr AreaRect() = default;
    constexpr AreaRect(int x, int y, int w, int h) : m_x(x), m_y(y), m_w(w), m_h(h) {}
    constexpr bool operator==(const AreaRect&) const = default;

    // The map's area of one AreaBit; nothing when its row lists less than x, y, width and height.
    static std::optional<AreaRect> ofMap(const ConfNpcMap& map, uint8_t areaBit);

    constexpr int getX() const { return m_x; }
    constexpr int getY() const { return m_y; }
    constexpr int getW() const { return m_w; }
    constexpr int getH() const { return m_h; }
    constexpr bool contains(int x, int y) const { return x >= m_x && x < m_x + m_w && y >= m_y && y < m_y + m_h; }

    static constexpr int GetSign(int value) { return (value > 0) - (value < 0); }
    static bool CheckInAreaRect(int x, int y, const AreaRects& rects)
    {
        for (const AreaRect& rect : rects)
            if (rect.contains(x, y)) return true;
        return rects.empty();
    }
    // The first cell inside the rectangles on the line from (x1, y1) back to (x0, y0).
    static bool CorrectingGridPosByAreaRect(int x0, int y0, int x1, int y1, const AreaRects& rects, int& x, int& y);

private:
    int m_x = 0, m_y = 0, m_w = 0, m_h = 0;
};

} // namespace varn
