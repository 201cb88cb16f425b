/*
 * Sends a truck on an endless round: wait, drive out to a gold point, dig, go on to further
 * points, drive home and unload. m_state says which leg is under way. The end of a walk arrives in
 * moveComplete() and the end of an animation in actionComplete(), and these two choose the next
 * step by that state. startWork() has to find the road first, because the later steps index its
 * cells without checking.
 */
#include "game/city/unit/TramcarUnit.h"

#include "game/animation/ActorAction.h"
#include "game/city/building/BuildingUnit.h"
#include "game/city/scene/BaseCity.h"
#include "game/config/ConfMainCityAnimation.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/node/DisplayUtil.h"

namespace varn {

namespace {

constexpr int kGoldPoints = 4, kMostCollects = 3;
constexpr int kDig = ActorAction::ATTACK1;
constexpr float kUnloadFacing = 125;
constexpr const char* kWaitTimer = "wait";
// Rows of ConfMainCityAnimation: the least, and in the next one the most.
constexpr int32_t kWaitRow = 101, kStopsRow = 201;

int drawBetween(int32_t firstRow)
{
    // A missing row counts as 0. With 2 and 5 in the two rows, a draw of 4.7 is cut to 4.
    const auto valueOf = [](int32_t sn) { return rowOf<ConfMainCityAnimation>(sn) ? rowOf<ConfMainCityAnimation>(sn)->value : 0; };
    return truncated(CalculateUtil::Random(valueOf(firstRow), valueOf(firstRow + 1)));
}

} // namespace

// ---- The road

// The first truck brings it from the foreground among the units, so that trucks pass before and behind it.
engine::Node* TramcarUnit::findGoldPoint(int number)
{
    const std::string name = "gold_point_" + std::to_string(number);
    engine::Node* units = m_city->getMapLayer(MapLayer::Units);
    engine::Node* point = DisplayUtil::findOptional(m_city->getFgNode(), name);
    if (!point) return units->childByName(name);
    // The place is asked for while the point still hangs in the foreground, and the depth below is
    // then taken from the new position.
    point->setPosition(m_city->placeOf(*point));
    units->addChild(point, depthAt(point->position()));
    return point;
}

bool TramcarUnit::findRoad()
{
    bool whole = true;
    const auto cellsOf = [&](std::initializer_list<const engine::Node*> nodes) {
        std::vector<CityLocation> cells;
        for (const engine::Node* node : nodes)
            if (node) cells.push_back(cellOf(m_city->placeOf(*node)));
        // A missing node leaves its list short and makes the result false, so that startWork()
        // does not begin a round with too few cells.
        whole &= cells.size() == nodes.size();
        return cells;
    };
    const auto onGround = [this](const char* name) { return DisplayUtil::findOptional(m_city->getBgNode(), name); };
    m_roadOut = cellsOf({onGround("node_tramcar_go_1"), onGround("node_tramcar_go_2")});
    m_roadBack = cellsOf({onGround("node_tramcar_back_1"), onGround("node_tramcar_back_2")});
    m_goldCells = cellsOf({findGoldPoint(1), findGoldPoint(2), findGoldPoint(3), findGoldPoint(4)});
    return whole;
}

// The first free cell along the edge of the base that the road leads to.
CityLocation TramcarUnit::entryCell() const
{
    const MapConfig& map = m_city->getMapConfig();
    // Walks towards greater x until a cell has grid value 0: from 1, with 1 and 2 taken, it stops
    // at 3. When none is free it ends at the greatest x, taken or not.
    CityLocation cell{map.getMapMinX(CityArea::Ground) + 1, map.getMapMaxY(CityArea::Ground) - 1};
    while (cell.x < map.getMapMaxX(CityArea::Ground) && m_city->getMapData().getGridValue(cell.x, cell.y) != 0) ++cell.x;
    return cell;
}

// ---- The round

void TramcarUnit::startWork()
{
    if (isAlive() && findRoad()) selectTarget();
}

void TramcarUnit::selectTarget()
{
    m_waitTimer = drawBetween(kWaitRow);
    m_stopsLeft = drawBetween(kStopsRow);
    // One of the indices 0 to 3 into m_goldCells; the upper bound is not drawn.
    m_goldIndex = CalculateUtil::RandomInt(0, kGoldPoints);
    m_state = State::Waiting;
    schedule([this](float dt) { countWait(dt); }, kWaitTimer);
}

// The counter is a whole number, so it counts frames.
void TramcarUnit::countWait(float dt)
{
    // The fraction is cut off every time: 10 less 0.016 becomes 9, so a wait of 10 is over after
    // ten such frames.
    m_waitTimer = truncated(static_cast<float>(m_waitTimer) - dt);
    if (m_waitTimer > 0) return;
    // Stopped before the truck leaves, or the next frame would send it out again.
    unschedule(kWaitTimer);
    moveOut();
}

void TramcarUnit::moveOut()
{
    if (!isAlive()) return;
    const MapConfig& map = m_city->getMapConfig();
    const CityLocation exit{map.getMapMinX(CityArea::Ground) + 2, map.getMapMaxY(CityArea::Ground) - 1};
    CityPathFinding::Path path = m_city->getPathFinding().findOnePath(freeCellNear(cellOf(position())), exit);
    // Added by hand, so the truck passes the exit before the road even if the search finds no
    // path.
    path.push_back(exit);
    path.insert(path.end(), m_roadOut.begin(), m_roadOut.end());
    m_state = State::DrivingOut;
    follow(path, positionOf(m_goldCells[m_goldIndex]), kAnyFacing);
}

void TramcarUnit::moveToCollect()
{
    // The same state as on the way from the base, so that moveComplete() starts digging on arrival
    // here too.
    m_state = State::DrivingOut;
    moveToDirect(positionOf(m_goldCells[m_goldIndex]), kAnyFacing);
}

// An action that has ended begins again only after another one.
void TramcarUnit::collect()
{
    m_state = State::Collecting;
    play(ActorAction::IDLE1);
    play(kDig);
}

void TramcarUnit::moveBack(size_t firstOfRoad)
{
    // firstOfRoad is the index of the first cell of the road back still to be driven: 0 takes the
    // whole road, the size of the list none of it.
    if (!isAlive() || !m_home) return;
    const CityLocation home = freeCellNear(cellOf(m_home->getActorPos(0, 0)));
    const CityLocation here = cellOf(position());
    // Only a truck that has the road behind it and stands on a valid cell searches from where it
    // is; otherwise the search starts at the entry cell, and the rest of the road is put in front
    // of the path.
    const bool inBase = firstOfRoad >= m_roadBack.size() && m_city->isValidPosition(Vec2(here.x, here.y));
    CityPathFinding::Path path = m_city->getPathFinding().findOnePath(inBase ? here : entryCell(), home);
    path.insert(path.begin(), m_roadBack.begin() + static_cast<std::ptrdiff_t>(firstOfRoad), m_roadBack.end());
    m_state = State::DrivingBack;
    follow(path, positionOf(home), kUnloadFacing);
}

void TramcarUnit::updateTarget()
{
    if (m_state != State::DrivingBack || !isAlive()) return;
    // Finds the road cell the truck is heading for, so that a new route goes on from there. This
    // relies on waypoints being exactly what positionOf() gives for a cell. If none matches, the
    // index equals the size and the road counts as driven.
    const auto next = std::ranges::find(m_roadBack, m_waypoint, [this](const CityLocation& cell) { return positionOf(cell); });
    moveBack(static_cast<size_t>(next - m_roadBack.begin()));
}

void TramcarUnit::unload()
{
    // Set before unfolding, because actionComplete() starts the next round only when OPEN ends in
    // this state.
    m_state = State::Unloading;
    unFold();
}

void TramcarUnit::moveComplete()
{
    if (m_state == State::DrivingBack) {
        unload();
    } else if (m_state == State::DrivingOut) {
        // Draws 1 to 3 digs for this gold point.
        m_collectsLeft = CalculateUtil::RandomInt(1, kMostCollects + 1);
        collect();
    }
    ActorUnit::moveComplete();
}

void TramcarUnit::actionComplete(int action)
{
    if (!isAlive()) return;
    if (m_state == State::Unloading && action == ActorAction::OPEN) return selectTarget();
    if (m_state != State::Collecting || action != kDig) return;
    if (--m_collectsLeft > 0) return collect();
    // Tested before it is lowered, so the first point is not counted: with 2 stops left the truck
    // digs at three points and then turns home.
    if (m_stopsLeft-- < 1) {
        play(ActorAction::STORAGE);
        return moveBack(0);
    }
    // A step of 1 to 3 round four points never leads back to the same one: from index 3, a step of
    // 2 gives 5 % 4 = 1.
    m_goldIndex = (m_goldIndex + CalculateUtil::RandomInt(1, kGoldPoints)) % kGoldPoints;
    moveToCollect();
}

} // namespace varn
