/*
 * Plays the arrival of the headquarters and leaves the finished building behind. startMove hides
 * the building's picture and drives a vehicle to its place, moveComplete swaps that for a second
 * actor which unfolds, and the end of its OPEN action brings the picture back and sends the
 * closing event. Dragging is refused while the vehicle drives, because its goal is fixed at the
 * start. Both actors are handed to the city, so onRemoved has to take them out again.
 */
#include "game/city/building/HeadquarterUnit.h"

#include "game/animation/ActorAnimation.h"
#include "game/city/CityEvents.h"
#include "game/city/scene/City.h"
#include "game/city/unit/ActorUnit.h"
#include "game/core/layer/ViewSizeManager.h"

namespace varn {

namespace {

constexpr int32_t kVehicleSn = 99902;
constexpr engine::Vec2 kBeyondScreen{450, -130}; // from its lower right corner
constexpr float kOverlapSeconds = 0.1f;          // in which the unfolded vehicle and the building are both seen

} // namespace

ActorUnit* HeadquarterUnit::addActor(int32_t sn, const Vec2& position)
{
    ActorUnit* actor = ActorUnit::create(m_city, sn, position);
    if (actor) m_city->addActor(actor);
    return actor;
}

void HeadquarterUnit::startMove()
{
    if (!m_city || !m_actor) return;
    const ViewSizeManager& view = *ViewSizeManager::Instance();
    // Reckoned as if the building stood in the middle of the screen: with half sizes of 960 and
    // 540 the vehicle starts 1410 to the right and 670 below.
    const Vec2 start = position() + Vec2(view.halfDesignWidth, -view.halfDesignHeight) + kBeyondScreen;
    if (!m_vehicle) m_vehicle = addActor(kVehicleSn, start);
    if (!m_hqActor) m_hqActor = addActor(m_conf.hqActorSn, position());
    // With either actor lacking there is nothing to play, so the ending runs at once and whoever
    // waits for the event still gets it.
    if (!m_vehicle || !m_hqActor) return actorActionComplete(ActorAction::OPEN);

    m_actor->setVisible(false);
    m_bMoving = true;
    m_hqActor->setGridPos(position());
    m_hqActor->setVisible(false);
    // Both callbacks hold the unit weakly: one that comes after the unit is gone does nothing.
    m_hqActor->addActionCallback([unit = engine::WeakPtr(this)](int action) {
        if (unit) unit->actorActionComplete(action);
    });
    m_vehicle->setGridPos(start);
    m_vehicle->setVisible(true);
    m_vehicle->addMoveCallback([unit = engine::WeakPtr(this)] {
        if (unit) unit->moveComplete();
    });
    m_vehicle->moveToDirect(position(), kRestFacing);
}

void HeadquarterUnit::moveComplete()
{
    m_bMoving = false;
    m_vehicle->setVisible(false);
    if (!m_hqActor) return;
    m_hqActor->setVisible(true);
    m_hqActor->unFold();
}

void HeadquarterUnit::actorActionComplete(int action)
{
    if (action == ActorAction::CLOSE && m_vehicle) m_vehicle->moveToTarget(this, -1);
    if (action != ActorAction::OPEN) return;
    if (m_actor) m_actor->setVisible(true);
    // The picture is already back at this point; hiding the unfolded actor later keeps the place
    // from standing empty between the two.
    scheduleOnce(
        [this](float) {
            if (m_hqActor) m_hqActor->setVisible(false);
        },
        kOverlapSeconds, "delayHideMHQ");
    show(
        [] {
            if (City::shown()) ResponderManager::dispatch(Event::HeadquartersStand);
        },
        0, true);
}

bool HeadquarterUnit::onDragBegan(engine::Touch* touch, engine::Event* event)
{
    return !m_bMoving && BuildingUnit::onDragBegan(touch, event);
}

void HeadquarterUnit::onDragMove(engine::Touch* touch, engine::Event* event)
{
    if (!m_bMoving) BuildingUnit::onDragMove(touch, event);
}

void HeadquarterUnit::onRemoved()
{
    BuildingUnit::onRemoved();
    for (ActorUnit* actor : {m_vehicle.get(), m_hqActor.get()})
        if (actor && m_city) m_city->removeActor(actor);
}

} // namespace varn
