/*
 * Keeps each wall linked to those on the four cells beside it and picks its picture from these
 * links. Links are mutual: joining or leaving changes both walls, and the other one is redrawn at
 * once. While a wall is a child of a selected row, its cell is reckoned through the row and it
 * joins the row's walls instead of the city's. The same links are followed to find where building
 * can go on and which walls form a line.
 */
#include "game/city/wall/WallUnit.h"

#include "game/animation/ActorAnimation.h"
#include "game/city/CityEvents.h"
#include "game/city/scene/City.h"
#include "game/city/wall/WallGroupUnit.h"
#include "game/model/Records.h"

namespace varn {

using engine::Vec2;

namespace {

// In the order of the WallSide values, so that an index into this table is a side.
constexpr Vec2 kSteps[WallSide::Count] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}};
constexpr float kDegreesOfShape = 45;

// A wall draws its own links to the two walls behind it, and whether the line goes on in front.
enum Shape { Corner = 1, Junction = 2, Post = 3, EndAlongX = 4, AlongX = 5, EndAlongY = 6, AlongY = 7 };

} // namespace

WallUnit* WallUnit::create(BaseCity* city, BuildingData* data)
{
    if (!city || !data) return nullptr;
    const int64_t other = city->getWallUseId(data->x, data->y);
    if (other == 0) return engine::make<WallUnit>(city, data);
    city->sendOverlap(other, data->id);
    return nullptr;
}

WallUnit* WallUnit::create(BaseCity* city, int32_t sn, const Vec2& cell) { return engine::make<WallUnit>(city, sn, cell); }

WallUnit::~WallUnit() { resetNeighbours(); }

bool WallUnit::initKind()
{
    if (m_group) refreshByWallList(m_group->getWalls());
    else updateWall();
    return true;
}

void WallUnit::updateData(BuildingData* data)
{
    // Unlinked before the record changes, so that the walls left behind lose their link to it.
    resetNeighbours();
    BuildingUnit::updateData(data);
    if (City* city = homeCity()) city->updateWallDir(this, getBuildingDir());
}

void WallUnit::onRemoved()
{
    BuildingUnit::onRemoved();
    resetNeighbours();
    if (City* city = homeCity()) city->freeLastWall(this);
}

// ---- Its place

void WallUnit::setGridPos(const Vec2& cell)
{
    if (!m_group) BuildingUnit::setGridPos(cell);
}

// In a row the wall's own position is relative to the row, so the two are added before the cell is
// taken.
Vec2 WallUnit::getGridPos() const { return getGridPos(m_group ? position() + m_group->position() : position()); }

void WallUnit::liftUp()
{
    BuildingUnit::liftUp();
    resetNeighbours();
    // resetNeighbours redraws only the former neighbours; the wall itself has to turn into a lone
    // post here.
    updateWallType();
}

void WallUnit::layDown()
{
    BuildingUnit::layDown();
    if (isLayDown() && isEnableDrag()) ResponderManager::dispatch(Event::CitySelectionChanged);
}

// ---- Neighbours

int WallUnit::getNeighbourType(const WallUnit* other) const
{
    // The other must be exactly one cell away: from (4,4), a wall on (5,4) gives (1,0), which is
    // PlusX. Diagonal cells, farther ones and the wall's own cell give None.
    const auto side = std::ranges::find(kSteps, other->getGridPos() - getGridPos());
    return side == std::end(kSteps) ? WallSide::None : static_cast<int>(side - kSteps);
}

int WallUnit::getNeibourCount() const
{
    return static_cast<int>(std::ranges::count_if(m_neighbours, [](const WallUnit* wall) { return wall != nullptr; }));
}

Vec2 WallUnit::getNeibourPosByDir(int side) const { return side >= 0 && side < WallSide::Count ? getGridPos() + kSteps[side] : Vec2(); }

// The PlusY and MinusX links choose the shape, and the other two only tell whether the line goes
// on. Links on PlusY and MinusY give AlongY, 7, shown at 315 degrees; a link on MinusY alone gives
// Post, 3, shown at 135.
int WallUnit::getWallType() const
{
    const bool alongY = m_neighbours[WallSide::PlusY], alongX = m_neighbours[WallSide::MinusX];
    const bool onAlongY = m_neighbours[WallSide::MinusY], onAlongX = m_neighbours[WallSide::PlusX];
    if (alongX && alongY) return onAlongX || onAlongY ? Junction : Corner;
    if (alongX) return onAlongX ? AlongX : EndAlongX;
    if (alongY) return onAlongY ? AlongY : EndAlongY;
    return Post;
}

void WallUnit::updateWallType()
{
    if (m_actor) m_actor->doActionAndTurn(ActorAction::IDLE1, static_cast<float>(getWallType()) * kDegreesOfShape);
}

void WallUnit::setNeighbour(int side, WallUnit* wall)
{
    if (m_neighbours[side] == wall) return;
    m_neighbours[side] = wall;
    updateWallType();
}

void WallUnit::resetNeighbours()
{
    for (int side = 0; side < WallSide::Count; ++side)
        if (WallUnit* wall = std::exchange(m_neighbours[side], nullptr)) {
            // Both ends are cleared together, or the neighbour would go on counting a wall that
            // has left.
            wall->m_neighbours[WallSide::opposite(side)] = nullptr;
            wall->updateWallType();
        }
}

// One that is lifted joins nothing.
void WallUnit::updateWall()
{
    if (m_city && !m_group) refreshByWallList(coversCells() ? m_city->getWalls() : Walls());
}

// Starts from no links, so an empty list leaves a lone post. The list may contain this wall, as
// its own cell is no side.
void WallUnit::refreshByWallList(const Walls& walls)
{
    resetNeighbours();
    for (WallUnit* wall : walls) {
        // Most are far away; their positions tell that sooner than their cells.
        if (std::abs(wall->position().x - position().x) > MapConfig::m_tileWidth || (!m_group && !wall->coversCells())) continue;
        const int side = getNeighbourType(wall);
        if (side == WallSide::None) continue;
        // Written directly rather than through setNeighbour, so that this wall is redrawn once at
        // the end and not for each link.
        m_neighbours[side] = wall;
        wall->setNeighbour(WallSide::opposite(side), this);
    }
    updateWallType();
}

// ---- Building on

int WallUnit::getBuildingDir() const
{
    // Looks for a neighbour with a free cell straight across: one on MinusX with PlusX free
    // answers PlusX. The first match in side order wins.
    for (int side = 0; side < WallSide::Count; ++side)
        if (const int onward = WallSide::opposite(side); m_neighbours[side] && isFreeOn(onward)) return onward;
    return WallSide::None;
}

bool WallUnit::isFreeOn(int side) const { return side != WallSide::None && m_city && m_city->isValidPosition(getNeibourPosByDir(side)); }

Vec2 WallUnit::getFreeNeighbourPos(int& side) const
{
    // The side passed in is tried first; otherwise it is overwritten with the first free one, or
    // None when the wall is shut in.
    if (isFreeOn(side)) return getNeibourPosByDir(side);
    for (side = 0; side < WallSide::Count; ++side)
        if (isFreeOn(side)) return getNeibourPosByDir(side);
    side = WallSide::None;
    return MapData::kNowhere;
}

// ---- Rows

// One that is still being bought belongs to no row.
WallUnit* WallUnit::builtNeighbour(int side) const
{
    return m_neighbours[side] && !m_neighbours[side]->isNew() ? m_neighbours[side].get() : nullptr;
}

void WallUnit::travellNeighbourAll(int side, Walls& walls) const
{
    for (WallUnit* wall = builtNeighbour(side); wall; wall = wall->builtNeighbour(side)) walls.push_back(wall);
}

void WallUnit::travellNeighbour(int side, Walls& walls) const
{
    // Stops before a wall with more than two neighbours, unless the list holds fewer than two.
    // Starting from {this}, a junction right beside the wall is thus taken on the first side, but
    // not on the second once the list has grown.
    for (WallUnit* wall = builtNeighbour(side); wall && (walls.size() < 2 || wall->getNeibourCount() <= 2);
         wall = wall->builtNeighbour(side))
        walls.push_back(wall);
}

Walls WallUnit::getNeighbourWalls(WallLine& line)
{
    Walls alongX{this}, alongY{this};
    for (const int side : {WallSide::PlusX, WallSide::MinusX}) travellNeighbour(side, alongX);
    for (const int side : {WallSide::PlusY, WallSide::MinusY}) travellNeighbour(side, alongY);
    const auto takesX = [&] {
        switch (getWallType()) {
        case Corner:
        // At a bend the longer line wins, and with 3 against 3 it is the one along Y. A post
        // prefers X when equal, so a lone wall becomes a row of one along X. Straight shapes
        // follow their own link.
        case Junction: return alongX.size() > alongY.size();
        case Post: return alongX.size() >= alongY.size();
        default: return m_neighbours[WallSide::MinusX] != nullptr;
        }
    };
    line = takesX() ? WallLine::AlongX : WallLine::AlongY;
    return line == WallLine::AlongX ? alongX : alongY;
}

WallGroupUnit* WallUnit::selectWalls(WallsMoved moved)
{
    WallLine line{};
    const Walls walls = getNeighbourWalls(line);
    return WallGroupUnit::create(m_city, walls, line, std::move(moved));
}

} // namespace varn
