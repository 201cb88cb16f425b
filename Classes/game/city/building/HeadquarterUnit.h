// The headquarters. In the tutorial they arrive: a vehicle drives in, unfolds, and becomes the building.
#pragma once

#include "game/city/building/BuildingUnit.h"

namespace varn {

class ActorUnit;

class HeadquarterUnit : public BuildingUnit {
public:
    ENGINE_CREATE(HeadquarterUnit)

    // Ends with Event::HeadquartersStand.
    void startMove();
    Vec2 getActorPos(int, int32_t) const override { return position(); }
    bool onDragBegan(engine::Touch* touch, engine::Event* event) override;
    void onDragMove(engine::Touch* touch, engine::Event* event) override;
    void onRemoved() override;

private:
    ActorUnit* addActor(int32_t sn, const Vec2& position);
    void moveComplete();
    void actorActionComplete(int action);

    engine::WeakPtr<ActorUnit> m_vehicle, m_hqActor;
    bool m_bMoving = false;
};

} // namespace varn
