/*
 * Walks an actor about the city: to a place at its home building, to a given point, or from
 * building to building on patrol. Each order ends in follow(), which stores path, target and final
 * facing and registers the unit with ProcessManager. process() then goes from waypoint to waypoint
 * and turns the actor at the target, and moveComplete() sends a patrol onward or calls back
 * whoever waits. A dead actor takes no walking orders.
 */
#include "game/city/unit/ActorUnit.h"

#include "engine/base/Log.h"
#include "game/animation/ActorAnimation.h"
#include "game/animation/AnimationDataUtil.h"
#include "game/city/building/BuildingUnit.h"
#include "game/city/scene/BaseCity.h"
#include "game/config/ConfActor.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/SkinModel.h"

namespace varn {

using engine::Vec2;

namespace {

constexpr float kPatrolRest = 4; // seconds at each building
constexpr int kSignZ = 2;

} // namespace

ActorUnit::ActorUnit() = default;
ActorUnit::~ActorUnit() = default;

bool ActorUnit::init(BaseCity* city, int32_t sn, const Vec2& position, int32_t skinSn)
{
    m_city = city;
    const SkinModel& skins = *SkinModel::Instance();
    const bool own = city->getCityType() == CityType::Own;
    // A skin given by the caller wins, and 0 stands for none given. It is settled before setUp(),
    // because initConfData() takes the image from it.
    m_skinSn = skinSn != 0 ? skinSn : own ? skins.getSkinSn(sn) : skins.getViewedSkinSn(sn);
    return setUp(sn, position);
}

bool ActorUnit::setUp(int32_t sn, const Vec2& position)
{
    const auto* row = rowOf<ConfActor>(sn);
    if (!row) return false;
    // Set before the base class goes on, since initConfData() and getCategory() read the row
    // without a test.
    m_row = row;
    return MapUnit::setUp(sn, position);
}

std::optional<UnitConfig> ActorUnit::initConfData(int32_t sn) const
{
    UnitConfig conf;
    conf.sn = sn;
    conf.name = m_row->name;
    conf.width = conf.height = 1;
    conf.minAttackRange = truncated(m_row->minAttackRange);
    conf.maxAttackRange = truncated(m_row->maxAttackRange);
    conf.image = SkinModel::Instance()->getBattleImageForSn(m_skinSn);
    // A skin without a battle image falls back on the actor's own.
    if (conf.image.empty()) conf.image = m_row->battleImage;
    return conf;
}

int32_t ActorUnit::getCategory() const { return m_row->category; }

void ActorUnit::setHome(BuildingUnit* home, int index)
{
    m_home = home;
    m_teamIndex = index;
}

void ActorUnit::setAlive(bool alive)
{
    m_alive = alive;
    // Death ends the walk. Coming back to life does not take it up again; that needs a new order.
    if (!alive) setUnderWay(false);
}

void ActorUnit::setGridPos(const Vec2& position)
{
    standAt(position);
    // Target and waypoint move along, or a walk in progress would head back to the old waypoint.
    m_target = m_waypoint = position;
    m_facing = MapUtils::getActorStandOrienttation(getCategory());
    if (m_actor) m_actor->doActionAndTurn(ActorAction::IDLE1, m_facing);
}

// ---- Looks

void ActorUnit::turnTo(float angle)
{
    m_facing = angle;
    if (m_actor) m_actor->doTurn(angle);
}

void ActorUnit::fold() { play(ActorAction::CLOSE); }
void ActorUnit::unFold() { play(ActorAction::OPEN); }

void ActorUnit::actionComplete(int action)
{
    // Calls a copy, so that the callback may replace or clear m_actionCallback while it runs.
    if (const auto callback = m_actionCallback) callback(action);
}

void ActorUnit::updateSkin()
{
    const std::optional<UnitConfig> conf = initConfData(getSn());
    // Without an image the old look and configuration both stay.
    if (conf->image.empty()) return;
    m_conf = *conf;
    resetCSNode(m_conf.image);
}

void ActorUnit::resetCSNode(const std::string& id)
{
    MapUnit::resetCSNode(id);
    // An actor that is not on patrol is sent to its place again. With no home, or when it already
    // stands there at rest, it does not move.
    if (!isPatrolling()) moveToTarget(m_home, m_teamIndex);
}

void ActorUnit::loadResUI()
{
    if (m_resUI) return;
    m_resUI = DisplayUtil::CsbnodeByName("csd/building/tramcar_ui.csb");
    if (m_resUI) addChild(m_resUI, kSignZ);
    else engine::log("[ActorUnit][loadResUI][Error] load UI error");
}

// ---- Orders

CityLocation ActorUnit::cellOf(const Vec2& position) const
{
    const Vec2 cell = getGridPos(position);
    return {truncated(cell.x), truncated(cell.y)};
}

Vec2 ActorUnit::positionOf(const CityLocation& cell) const { return m_city->getMapUtils().cellToWorld(Vec2(cell.x, cell.y)); }

// The pads of troops are walked over, so who stands on one needs no way off it first.
CityLocation ActorUnit::freeCellNear(const CityLocation& cell) const
{
    MapData& map = m_city->getMapData();
    if (map.getGridValue(cell.x, cell.y) == CityCell::TroopPad) return cell;
    // The search depends on this start, kept in the shared MapData, so it is set directly before
    // the call. An actor without a home looks in the ground area.
    map.setStartPos(Vec2(cell.x, cell.y));
    const Vec2 free = map.getPathAvailablePos(m_conf.size(), m_home ? m_home->getConf()->areaValue : CityArea::Ground);
    return {truncated(free.x), truncated(free.y)};
}

void ActorUnit::follow(const CityPathFinding::Path& path, const Vec2& target, float finalFacing)
{
    if (!isAlive()) return;
    m_path.assign(path.begin(), path.end());
    // The first waypoint is where the actor stands, so the first step of process() has already
    // arrived and takes the next point from the path.
    m_waypoint = position();
    m_target = target;
    m_finalFacing = finalFacing;
    setUnderWay(true);
}

void ActorUnit::setUnderWay(bool underWay)
{
    m_underWay = underWay;
    underWay ? ProcessManager::add(this) : ProcessManager::remove(this);
}

void ActorUnit::moveTo(const Vec2& target, float finalFacing)
{
    if (!isAlive()) return;
    // The path runs over cells, but the target is an exact position. The last leg leads straight
    // from the last cell to it.
    follow(m_city->getPathFinding().findOnePath(freeCellNear(cellOf(position())), freeCellNear(cellOf(target))), target, finalFacing);
}

// With an empty path the actor goes in a straight line, whatever stands between.
void ActorUnit::moveToDirect(const Vec2& target, float finalFacing) { follow({}, target, finalFacing); }

void ActorUnit::moveByPathPoints(const Route& points, float finalFacing)
{
    if (!isAlive() || points.empty()) return;
    CityPathFinding::Path path;
    // Of three points, the first two become the path and the third the target; left in the path,
    // the last would be aimed at twice. No path is searched for, so the points must lead around
    // obstacles themselves.
    for (const engine::Node* point : points) path.push_back(cellOf(m_city->placeOf(*point)));
    const Vec2 target = positionOf(path.back());
    path.pop_back();
    follow(path, target, finalFacing);
}

void ActorUnit::moveToTarget(BuildingUnit* home, int index)
{
    setHome(home, index);
    if (!home) return;
    const Vec2 place = home->getActorPos(index, getCategory());
    // An actor at rest in its place is left alone. One still walking gets a new order even if it
    // is just passing that place, or it would go on to its old target.
    if (place != position() || m_underWay) moveTo(place, homeFacing());
}

float ActorUnit::homeFacing() const { return MapUtils::getActorStandOrienttation(getCategory()); }

void ActorUnit::setPatrolTargets(const std::vector<BuildingUnit*>& targets, int start, int index)
{
    m_patrolTargets.assign(targets.begin(), targets.end());
    m_teamIndex = index;
    // Minus one means no patrol, so patrolTo() treats the first leg as a fresh start and does not
    // begin it at the actor's home.
    m_patrolIndex = -1;
    patrolTo(start);
}

void ActorUnit::patrolTo(int index)
{
    // Buildings that are gone or off the map drop out at each leg, which shifts the rest, so the
    // index is wrapped by the new count: with three left, index 3 is the first again.
    std::erase_if(m_patrolTargets, [](const auto& target) { return !target || !target->parent(); });
    if (m_patrolTargets.empty()) return stopPatrol();
    const auto count = static_cast<int>(m_patrolTargets.size());
    // Steps over the home building at the start, and later if passesHome() says so. If home is the
    // only target, the wrap leads back to it.
    if (m_patrolTargets[index % count] == m_home && (!isPatrolling() || passesHome())) ++index;
    m_patrolIndex = index % count;
    moveTo(m_patrolTargets[m_patrolIndex]->getActorPos(m_teamIndex, getCategory()), kRestFacing);
}

void ActorUnit::stopPatrol()
{
    m_patrolIndex = -1;
    // Clears the rest at the last building, so that the way home begins at once.
    m_delay = 0;
    moveToTarget(m_home, m_teamIndex);
}

void ActorUnit::moveComplete()
{
    // Must come first: both patrolTo() and the callback may start a new walk, which this would
    // otherwise stop.
    setUnderWay(false);
    if (isPatrolling()) {
        // The next leg is ordered at once, but process() lets the rest run out before it takes a
        // step.
        m_delay = kPatrolRest;
        return patrolTo(m_patrolIndex + 1);
    }
    sortByDepth();
    if (const auto callback = m_moveCallback) callback();
}

// ---- Walking

void ActorUnit::process(float dt)
{
    if (!m_underWay || !isAlive()) return;
    if (m_delay > 0) {
        m_delay -= dt;
        return;
    }
    if (!steer(dt) || !advance(dt)) return;
    // A path may begin with the cell the actor stands in, and going to its cell position could
    // mean a step backwards. A cell that is the only one left is kept.
    if (m_path.size() > 1 && m_path.front() == cellOf(position())) m_path.pop_front();
    if (!m_path.empty()) {
        aimAt(positionOf(m_path.front()));
        m_path.pop_front();
    } else if (position() != m_target) {
        // The path is used up, so the exact target becomes the last waypoint.
        aimAt(m_target);
    } else {
        // Runs again each frame until the facing is right; then it ends in moveComplete().
        turnAtTarget(dt);
    }
}

// True at the waypoint.
bool ActorUnit::advance(float dt)
{
    const Vec2 way = m_waypoint - position();
    const float left = way.length(), step = dt * static_cast<float>(m_row->runSpeed);
    // With 10 left, a speed of 60 and dt 0.1, the step is 6 and the actor covers 6/10 of the way;
    // next time 4 is less than 6 and it is put exactly on the waypoint. That exactness matters, as
    // process() compares the position with m_target. It also avoids dividing by a distance of 0.
    setPosition(left > step ? position() + way * (step / left) : m_waypoint);
    sortByDepth();
    return left <= step;
}

void ActorUnit::aimAt(const Vec2& waypoint)
{
    m_waypoint = waypoint;
    // A way of no length has no angle, so the actor keeps its facing.
    if (waypoint != position()) headFor(AnimationDataUtil::getAngleOfVector(waypoint - position()));
}

void ActorUnit::headFor(float angle)
{
    m_facing = angle;
    if (m_actor) m_actor->doActionAndTurn(ActorAction::RUN, angle);
}

// By the plain difference of the angles, never across north.
void ActorUnit::turnAtTarget(float dt)
{
    // From 350 to 10 the difference is -340, so the actor turns down through 180. With kAnyFacing
    // nothing is left to turn and the walk ends at once.
    const float left = m_finalFacing == kAnyFacing ? 0 : m_finalFacing - m_facing;
    const float step = dt * static_cast<float>(m_row->turnSpeed);
    // Returns before moveComplete(), so the unit stays registered and turns on in the next frame.
    // A turnSpeed of 0 skips this and takes the final facing in one go.
    if (m_row->turnSpeed > 0 && std::abs(left) > step) return turnTo(m_facing + std::copysign(step, left));
    m_facing += left;
    if (m_actor) m_actor->doActionAndTurn(ActorAction::IDLE1, m_facing);
    moveComplete();
}

} // namespace varn
