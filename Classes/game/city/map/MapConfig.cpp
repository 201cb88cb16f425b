/*
 * Copies one row of the map table into plain fields and answers questions about areas from them.
 * fromTemplate() replaces the defaults given in the class, and getArea() is the base on which the
 * centre and the four bounds are worked out. Scripts can load a template and read the map's size
 * and bounds, while the other fields are there for C++ callers.
 */
#include "game/city/map/MapConfig.h"

#include "engine/script/Binder.h"
#include "game/config/ConfNpcMap.h"
#include "game/config/ServerConfig.h"

namespace varn {

namespace {

engine::Rect rectOf(const std::vector<int32_t>& numbers)
{
    // A list that is too short gives a default rectangle rather than a read past its end; numbers
    // after the fourth are ignored.
    if (numbers.size() < 4) return {};
    return engine::Rect(numbers[0], numbers[1], numbers[2], numbers[3]);
}

} // namespace

void MapConfig::fromTemplate(int32_t mapSn)
{
    const ConfNpcMap* row = ServerConfig::Instance()->getRealCityMapConf(mapSn);
    if (!row) return;
    m_bgWidth = row->bgWide;
    m_bgHeight = row->bgHigh;
    m_offsetX = row->offsetx;
    m_offsetY = row->offsety;
    // With a size of 0, indexOf() answers -1 for every cell, and a negative number never reaches
    // the sizes of arrays.
    m_cols = std::max(row->groundWide, 0);
    m_rows = std::max(row->groundHigh, 0);
    m_edgeMargin = row->attackArea;
    m_groundRect = rectOf(row->groundArea);
    m_seaRect = rectOf(row->seaArea);
    m_beachRect = rectOf(row->beachArea);
    m_armyRect = rectOf(row->armyArea);
    m_portRect = rectOf(row->portArea);
    m_airRect = rectOf(row->airArea);
    m_decoRect = rectOf(row->decoGroup);
    m_csbFile = "csd/map/" + row->name + ".csb";
    m_bGroundMap = row->isGroundMap == 1;
}

engine::Rect MapConfig::getArea(int32_t area) const
{
    // Matches one single area. A mask of several, such as Ground | Sea = 96, gets the empty
    // rectangle.
    switch (area) {
    case CityArea::Air: return m_airRect;
    case CityArea::Ground: return m_groundRect;
    case CityArea::Sea: return m_seaRect;
    case CityArea::Beach: return m_beachRect;
    case CityArea::Port: return m_portRect;
    case CityArea::Army: return m_armyRect;
    case CityArea::Decoration: return m_decoRect;
    default: return {};
    }
}

engine::Vec2 MapConfig::getAreaCenterPos(int32_t area) const
{
    const engine::Rect rect = getArea(area);
    return {rect.midX(), rect.midY()};
}

// Minimum is included, maximum is not. A ground from x = 10 with a width of 30 and a margin of 4
// gives 14 and 36, so buildings may cover columns 14 to 35. Areas without the Ground bit have no
// margin.
int MapConfig::getMapMinX(int32_t area) const { return static_cast<int>(getArea(area).minX()) + marginOf(area); }
int MapConfig::getMapMinY(int32_t area) const { return static_cast<int>(getArea(area).minY()) + marginOf(area); }
int MapConfig::getMapMaxX(int32_t area) const { return static_cast<int>(getArea(area).maxX()) - marginOf(area); }
int MapConfig::getMapMaxY(int32_t area) const { return static_cast<int>(getArea(area).maxY()) - marginOf(area); }

// Width and height are in points on the screen, the bounds in cells: 58 columns of 80 make a width
// of 4640.
static const auto binding =
    engine::ScriptClass<MapConfig>("varncity", "varn.MapConfig")
        .constructor<>()
        .fn<&MapConfig::fromTemplate>("fromTemplate")
        .fn<&MapConfig::getMapWidth>("getMapWidth")
        .fn<&MapConfig::getMapHeight>("getMapHeight")
        .fn<&MapConfig::getMapMinX>("getMapMinX")
        .fn<&MapConfig::getMapMinY>("getMapMinY")
        .fn<&MapConfig::getMapMaxX>("getMapMaxX")
        .fn<&MapConfig::getMapMaxY>("getMapMaxY");

} // namespace varn
