// What moves through a city in a way of its own.
#pragma once

#include "engine/base/Easing.h"
#include "game/city/unit/ActorUnit.h"

namespace varn {

// Takes off, turns, flies straight, turns again and lands; on patrol it stays in the air.
class PlaneActorUnit : public ActorUnit {
public:
    ENGINE_CREATE(PlaneActorUnit)

    void moveTo(const Vec2& target, float finalFacing) override;
    void moveToDirect(const Vec2& target, float finalFacing) override;
    void moveByPathPoints(const Route& points, float finalFacing) override;
    void resetCSNode(const std::string& id) override;

protected:
    bool setUp(int32_t sn, const Vec2& position) override;
    ActorAnimation* makeActor(const std::string& id) const override;
    void setUnderWay(bool underWay) override;
    float homeFacing() const override { return kRestFacing; }
    bool passesHome() const override { return true; }

private:
    using Step = void (PlaneActorUnit::*)();
    void climb(float height, engine::Ease curve, Step next);
    void swing(float angle, Step next);
    void tween(float from, float to, float seconds, engine::Ease curve, std::function<void(float)> apply, Step next);
    void groundShadow();
    void takeOff();
    void turnToFly();
    void fly();
    void turnToLand();
    void landDown();
    void onLandComplete();
};

// Before each leg it turns its hull, then its turret.
class TankUnit : public ActorUnit {
public:
    ENGINE_CREATE(TankUnit)

protected:
    void headFor(float angle) override;
    bool steer(float dt) override;

private:
    std::optional<float> m_heading; // while it turns
    float m_turret = 0;
};

// Bobs on the water while it lies still.
class ShipActorUnit : public ActorUnit {
public:
    ENGINE_CREATE(ShipActorUnit)

protected:
    bool setUp(int32_t sn, const Vec2& position) override;

private:
    void processWait(float dt);

    float m_bobPhase = 0; // seconds
};

// A ship with its planes on deck.
class AircraftCarriersActorUnit : public ShipActorUnit {
public:
    ENGINE_CREATE(AircraftCarriersActorUnit)

protected:
    std::optional<UnitConfig> initConfData(int32_t sn) const override;
    ActorAnimation* makeActor(const std::string& id) const override;
};

// Has nothing to unload.
class CarUnit : public ActorUnit {
public:
    ENGINE_CREATE(CarUnit)
    void unload() override {}
};

} // namespace varn
