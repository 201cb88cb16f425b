/*
 * Lets a straight row of walls be dragged, turned and put down as one building. Picking it up
 * takes the walls out of the city and makes them children of the row, so that their cells follow
 * from its position; putting it down reverses this and hands their new cells to a callback or to
 * the server. The row keeps two directions, the one last laid and the one shown, and turns back
 * when they differ at the drop. While no walls are held, turning and dropping do nothing.
 */
#include "game/city/wall/WallGroupUnit.h"

#include "game/city/CityEvents.h"
#include "game/city/scene/BaseCity.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/event/ResponderManager.h"
#include "game/net/requests/BuildingCSHelper.h"

#include <city.pb.h>
#include <shared.pb.h>

namespace varn {

using engine::Vec2;

namespace {

// Towards the highest cell of a line.
int onwardSide(WallLine line) { return line == WallLine::AlongX ? WallSide::PlusX : WallSide::PlusY; }

} // namespace

WallGroupUnit::~WallGroupUnit() = default;

// Refuses an empty list, a null, a wall still being bought and one that already belongs to a row.
bool WallGroupUnit::init(BaseCity* city, const Walls& walls, WallLine line, WallsMoved moved)
{
    if (walls.empty() || std::ranges::any_of(walls, [](const WallUnit* wall) { return !wall || wall->isNew() || wall->m_group; }))
        return false;
    m_walls.assign(walls.begin(), walls.end());
    // Along a line only one coordinate changes, so the sum orders the cells: (3,5), (4,5), (5,5)
    // give 8, 9, 10. The rest of the class relies on the front being the lowest end and the back
    // the highest.
    std::ranges::sort(m_walls, {}, [](const WallUnit* wall) { return wall->getGridPos().x + wall->getGridPos().y; });
    m_dir = m_curDir = line;
    m_moved = std::move(moved);
    const bool made = BuildingUnit::init(city, m_walls.front()->getSn(), m_walls.front()->getGridPos());
    // The cells are its walls' until it picks them up.
    disownCells();
    return made;
}

// The size comes from the row, not from a table: five walls along X are 5 by 1, and 1 by 5 after a
// turn.
std::optional<UnitConfig> WallGroupUnit::initConfData(int32_t sn) const
{
    UnitConfig conf;
    conf.sn = sn;
    conf.buildingClass = BuildingClass::WallGroup;
    conf.buildingType1 = BuildingType::WallGroup;
    conf.image = "wallGroup";
    conf.width = conf.height = 1;
    (m_curDir == WallLine::AlongX ? conf.width : conf.height) = static_cast<int32_t>(m_walls.size());
    return conf;
}

Walls WallGroupUnit::getWalls() const { return {m_walls.begin(), m_walls.end()}; }

std::vector<BuildingData*> WallGroupUnit::getDatas() const
{
    std::vector<BuildingData*> records;
    for (const auto& wall : m_walls) records.push_back(wall->getData());
    return records;
}

bool WallGroupUnit::isInRect(const Vec2& worldPoint) const
{
    const Vec2 point = MapUtils::normalToIsometric(toNode(worldPoint));
    // The point is measured from the middle of the row, hence the doubling: at a width of 4 cells
    // it may lie up to 2 cells to either side.
    if (std::abs(point.x) * 2 <= m_conf.width * MapConfig::m_cellWidth && std::abs(point.y) * 2 <= m_conf.height * MapConfig::m_cellHeight)
        return true;
    return std::ranges::any_of(m_walls, [&](const WallUnit* wall) { return wall->isOnPicture(worldPoint); });
}

bool WallGroupUnit::hasMoreNeibour() const
{
    if (!isLayDown() || !m_city) return false;
    // The highest end is checked onwards and the lowest end backwards; walls beside the row do not
    // count.
    const int onward = onwardSide(m_dir);
    return std::ranges::any_of(m_city->getWalls(), [&](const WallUnit* other) {
        return m_walls.back()->getNeighbourType(other) == onward || m_walls.front()->getNeighbourType(other) == WallSide::opposite(onward);
    });
}

// ---- Picking up

void WallGroupUnit::enableDrag()
{
    if (m_holdsWalls || !m_city) return;
    BuildingUnit::enableDrag();
    m_holdsWalls = true;
    for (const auto& wall : m_walls) {
        // Lifting comes before m_group is set, because from then on the wall ignores setGridPos
        // and reckons its cell from the row. m_walls keeps the wall alive between leaving the city
        // and becoming a child.
        wall->liftUp();
        m_city->removeMapUnit(wall->getUUID(), false);
        wall->m_group = this;
        wall->showSelected(true);
        addChild(wall);
    }
    arrangeWalls();
    setNewPos();
    setLocalZ(kLiftedZ);
    m_city->addMapUnit(this, true);
}

// In a line through its middle, each joined to the next.
void WallGroupUnit::arrangeWalls()
{
    const Vec2 step = MapUtils::isometricToNormal(MapUtils::tileGridToMapPos(m_curDir == WallLine::AlongX ? Vec2(1, 0) : Vec2(0, 1)));
    // Starts half the row's length before the middle: four walls stand at -1.5, -0.5, 0.5 and 1.5
    // steps, five at -2 to 2.
    Vec2 place = step * (static_cast<float>(m_walls.size() - 1) / -2);
    for (const auto& wall : m_walls) {
        wall->setPosition(place);
        wall->sortByDepth();
        place += step;
    }
    // Joined in a second pass, since neighbours are found by cell and each wall must have its new
    // place first.
    const Walls walls = getWalls();
    for (WallUnit* wall : walls) wall->refreshByWallList(walls);
}

// ---- Turning and dropping

// The middle of an even row lies between two cells: it steps aside, and back with the next turn.
void WallGroupUnit::turn()
{
    m_curDir = m_curDir == WallLine::AlongX ? WallLine::AlongY : WallLine::AlongX;
    // Width and height depend on m_curDir, so the config is made anew after the direction changes.
    m_conf = *initConfData(getSn());
    const float aside = m_walls.size() % 2 == 1 ? 0 : m_curDir == WallLine::AlongY ? 1 : -1;
    moveNodeTo(MapUtils::translateInIso(position(), {-aside, aside}));
    setBasePos(position());
    arrangeWalls();
}

void WallGroupUnit::rotate()
{
    if (!m_holdsWalls || !m_city || isDragged()) return;
    moveNodeTo(shownPlace());
    turn();
    checkPlace();
    m_city->showMapGrid(true);
    ResponderManager::dispatch(Event::UnitDragged);
    ResponderManager::dispatch(Event::UnitPlaceChecked, m_laidDown);
    ResponderManager::dispatch(Event::CitySelectionChanged);
}

void WallGroupUnit::layDown()
{
    BuildingUnit::layDown();
    ResponderManager::dispatch(Event::CitySelectionChanged);
}

// ---- Putting down

// Dropped on a taken place it returns to where it was last laid. That is reported only when it is news.
void WallGroupUnit::disableDrag()
{
    if (!m_holdsWalls || !m_city) return;
    // removeWalls takes this row out of the city, yet its members are still read afterwards for
    // the report.
    keepForFrame();
    // Noted before the row is turned back and the drag ended, as both can change the answer.
    const bool valid = isLayDown() && !isDragged();
    if (m_curDir != m_dir) turn();
    BuildingUnit::disableDrag();
    const auto isElsewhere = [](const WallUnit* wall) { return wall->getGridPos() != wall->getGridPos(wall->m_mapPosition); };
    // Must be asked while the walls still have their old m_mapPosition, before removeWalls settles
    // them.
    const bool moved = std::ranges::any_of(m_walls, isElsewhere);
    removeWalls(true);
    if (valid || moved) reportMove();
}

void WallGroupUnit::disableWalls()
{
    if (!m_holdsWalls || !m_city) return;
    keepForFrame();
    removeWalls(false);
}

// They are laid on the cells that they have in the row, or return to those that they came from. The row leaves the city.
void WallGroupUnit::removeWalls(bool laid)
{
    m_holdsWalls = false;
    clearOldPos();
    // Joins within the row are dropped first, so that no wall enters the city still linked to one
    // that is a child of the row.
    for (const auto& wall : m_walls) wall->resetNeighbours();
    for (const auto& wall : m_walls) {
        // Taken while the wall is still a child, when its position is relative: a row at (100, 40)
        // and a wall at (-30, 15) give (70, 55).
        const Vec2 place = laid ? wall->position() + position() : wall->m_mapPosition;
        wall->removeFromParent(false);
        // Cleared before settle, because a wall with a group ignores setGridPos and does not join
        // the city's walls.
        wall->m_group = nullptr;
        wall->showSelected(false);
        m_city->addMapUnit(wall, false);
        wall->settle(place, Server::Knows);
        if (laid) wall->showDustEffect();
    }
    if (laid) {
        m_city->updateDefenceArea();
        AudioManager::playBuildingLaySuccess();
    }
    m_city->removeMapUnit(kId, true);
}

void WallGroupUnit::reportMove()
{
    std::vector<msg::DBuildingMove> moves;
    for (const auto& wall : m_walls) {
        msg::DBuildingMove& move = moves.emplace_back();
        move.set_id(wall->getUUID());
        move.set_x(truncated(wall->getGridPos().x));
        move.set_y(truncated(wall->getGridPos().y));
    }
    if (m_moved) m_moved(moves);
    else BuildingCSHelper::CSMoveBuildings(moves);
}

WallGroupUnit* WallGroupUnit::selectWalls()
{
    // The row must be down first: while it is held, its walls are linked only among themselves,
    // and init refuses walls that have a group.
    disableDrag();
    WallUnit* first = m_walls.front();
    Walls walls{first};
    first->travellNeighbourAll(onwardSide(m_dir), walls);
    first->travellNeighbourAll(WallSide::opposite(onwardSide(m_dir)), walls);
    return create(m_city, walls, m_dir, m_moved);
}

} // namespace varn
