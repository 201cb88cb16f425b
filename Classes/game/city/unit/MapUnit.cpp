/*
 * Builds a map unit from its row, shows it through one actor, sorts it by depth and turns it
 * smoothly. A subclass sets m_city first and then calls setUp(), which fetches the row, loads the
 * actor and places the unit. updateData() runs the same path again after clearing the old
 * children. turnTo() starts a turn that update() carries on frame by frame until turnComplete()
 * stops the updates.
 */
#include "game/city/unit/MapUnit.h"

#include "game/animation/ActorKinds.h"
#include "game/city/scene/BaseCity.h"
#include "game/core/base/CalculateUtil.h"

namespace varn {

using engine::Vec2;

namespace {

constexpr int kActorZ = 1;

} // namespace

MapUnit::MapUnit() = default;
MapUnit::~MapUnit() = default;

bool MapUnit::setUp(int32_t sn, const Vec2& place)
{
    std::optional<UnitConfig> conf = m_city ? initConfData(sn) : std::nullopt;
    if (!conf || conf->image.empty()) return false;
    // Stored before setGridPos() below, since an override may need the size of the footprint to
    // find the position.
    m_conf = std::move(*conf);
    m_conf.image = ActorAnimation::idOfSide(m_conf.image, m_city->isFoes());
    loadCSNode(m_conf.image);
    m_facing = m_finalFacing = 0;
    m_turnProgress = 1;
    // Ends a turn that was still running for the former row.
    unscheduleUpdate();
    setGridPos(place);
    return true;
}

bool MapUnit::updateData(int32_t sn, const Vec2& place)
{
    // The old actor goes before the new row is looked up, so after a false result the unit is left
    // without one.
    clearData();
    return setUp(sn, place);
}

void MapUnit::clearData()
{
    removeAllChildren();
    m_actor = nullptr;
}

// ---- The actor

ActorAnimation* MapUnit::makeActor(const std::string& id) const { return BuildingActorAnimation::create(id); }

void MapUnit::loadCSNode(const std::string& id)
{
    // Does not remove an earlier actor; callers must have done so, or two would be shown.
    m_actor = makeActor(id);
    if (!m_actor) return;
    addChild(m_actor, kActorZ);
    play(ActorAction::IDLE1);
    hearEndsOf(*m_actor);
}

void MapUnit::hearEndsOf(ActorAnimation& actor)
{
    // The listener holds the unit weakly, so the actor does not keep it alive, and takes a strong
    // reference only for the call, in which the unit might be removed.
    actor.addAniCompleteListener([weak = engine::WeakPtr<MapUnit>(this)](int action, int) {
        if (const engine::RefPtr<MapUnit> unit = weak.get()) unit->actionComplete(action);
    });
}

void MapUnit::resetCSNode(const std::string& id)
{
    // Action and angle are read before the old actor is removed; without one the new actor starts
    // idle at the rest facing.
    const int action = m_actor ? m_actor->getCurAction() : ActorAction::IDLE1;
    const float angle = m_actor ? m_actor->getAngle() : kRestFacing;
    if (m_actor) m_actor->removeFromParent();
    loadCSNode(id);
    if (m_actor) m_actor->doActionAndTurn(action, angle);
}

void MapUnit::play(int action)
{
    if (m_actor) m_actor->doAction(action);
}

float MapUnit::headHeight() const { return m_actor ? m_actor->getHPHeight() : 0; }

// ---- Its place

void MapUnit::setGridPos(const Vec2& cell)
{
    if (m_city) standAt(m_city->getMapUtils().cellToWorld(cell));
}

void MapUnit::standAt(const Vec2& position)
{
    m_mapPosition = position;
    setPosition(position);
    // Sorting reads position(), so it has to follow setPosition().
    sortByDepth();
}

// Scripts may put a unit anywhere.
int MapUnit::depthAt(const Vec2& position) const
{
    constexpr float kFarthest = 1e6f;
    // Lower on the screen means a smaller y and so a higher z: y = -250 gives 250, y = 400 gives
    // -400. The clamp keeps the value within the range of an int.
    return truncated(std::clamp(-position.y, -kFarthest, kFarthest));
}

// Asks for the middle of the corner cell, where no rounding matters.
Vec2 MapUnit::getGridPos(const Vec2& position) const
{
    if (!m_city) return MapData::kNowhere;
    return m_city->getMapUtils().worldToCell(MapUtils::translateInIso(position + Vec2(MapConfig::m_tileWidth / 2, 0), m_conf.size() * -1));
}

bool MapUnit::isOnPicture(const Vec2& worldPoint) const { return m_actor && m_actor->isWorldPointInHS(worldPoint); }

bool MapUnit::isInFootprintBox(const Vec2& worldPoint) const
{
    const Vec2 point = toNode(worldPoint);
    // Doubling the distance compares it with the full side: 3 tiles of width 100 reach 150 to
    // either side of the middle, edges included.
    return std::abs(point.x) * 2 <= m_conf.width * MapConfig::m_tileWidth &&
           std::abs(point.y) * 2 <= m_conf.height * MapConfig::m_tileHeight;
}

// ---- Turning

void MapUnit::turnTo(float angle)
{
    // Starts from the angle shown now, so an order given in the middle of a turn does not make the
    // actor jump.
    if (m_actor) m_facing = m_actor->getAngle();
    m_finalFacing = angle;
    m_turnProgress = 0;
    scheduleUpdate();
}

void MapUnit::update(float dt)
{
    // Read before dt is added, so the first frame still shows the old facing. With steps of 0.4
    // the progress is 0, 0.4, 0.8 and then 1; the cut at 1 makes the exact comparison below hold.
    const float progress = std::min(m_turnProgress, 1.f);
    m_turnProgress += dt;
    if (m_actor) m_actor->doTurn(CalculateUtil::NormalizeRotation(std::lerp(m_facing, m_finalFacing, progress)));
    if (progress == 1) turnComplete();
}

void MapUnit::turnComplete()
{
    unscheduleUpdate();
    m_facing = m_finalFacing;
    m_turnProgress = 1;
}

} // namespace varn
