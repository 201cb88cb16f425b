// What is seen of one shot. The damage is decided elsewhere: a bullet only says when and where the hit shows.
// The actor manager makes, ticks and retires them.
#pragma once

#include "engine/node/Node.h"
#include "game/battleview/effect/BulletTrack.h"

#include <string>

namespace varn {

class ActorAnimation;
class ConfWeapon;

struct SBulletShowData {
    int32_t weapon = 0;
    int32_t dmg = 0;
    int32_t attackMode = 0; // of the weapon's row
    bool isSplash = false;
    bool isBulletHit = false; // its target is another bullet
    std::string id, atkId, targetId;
    std::string hitAudio;
    float time = 0;  // of the flight, in seconds
    float delay = 0; // before it; meanwhile nothing is seen
    float atkTopHeight = 0, targetHeight = 0, targetTopHeight = 0;
    engine::Vec2 startPos, targetPos; // on the map: the muzzle, and where the target stands
    engine::Vec2 atkGridPos, targetGridPos;
};

class Bullet : public engine::Node {
public:
    using Node::init;
    bool init(const SBulletShowData& data);
    virtual void setData(const SBulletShowData& data);
    virtual void process(float dt);

    const SBulletShowData& getData() const { return m_data; }
    const ConfWeapon& getWeapon() const { return *m_weapon; }
    bool isDone() const { return m_done; }
    // Shot down: it goes without a hit.
    bool isCancelled() const { return m_cancelled; }
    void cancel() { m_cancelled = true; }
    float getCurHeight() const { return m_curHeight; }
    // 0 lets the depth follow the flight.
    void setFixedZOrder(int z);

    virtual engine::Vec2 getHurtPosition() const = 0;
    virtual const std::string& getHitEffect() const = 0;
    // Where it will be so many seconds from now.
    virtual engine::Vec2 getNextTimePosition(float seconds) const = 0;

protected:
    virtual void initBullet() = 0;
    void setDepth(int z) { setLocalZ(m_fixedZOrder != 0 ? m_fixedZOrder : z); }
    // A shooter that has built up attack multipliers fires other pictures.
    const std::string& getAttMulBulletId(const std::string& name) const;

    SBulletShowData m_data;
    const ConfWeapon* m_weapon = nullptr; // an empty row stands in for an unknown one
    float m_elapsed = 0, m_duration = 0;
    float m_curHeight = 0;
    int m_fixedZOrder = 0;
    bool m_started = false, m_done = false, m_cancelled = false;
};

// A shell or a rocket on one of the flight curves, perhaps with a trail of smoke. It can be used again.
class GunBullet : public Bullet {
public:
    ENGINE_CREATE(GunBullet)
    void setData(const SBulletShowData& data) override;
    void process(float dt) override;
    engine::Vec2 getHurtPosition() const override { return position(); }
    const std::string& getHitEffect() const override;
    engine::Vec2 getNextTimePosition(float seconds) const override;

private:
    void initBullet() override;
    void processSmoke(float dt);
    void home();
    void face(const engine::Vec2& direction);

    ActorAnimation* m_animation = nullptr; // a child
    BulletTrackCalculator m_track;
    float m_smokeTimer = 0;
};

// A beam that stands between muzzle and target for one pass of its frames, and draws its own hit.
class LaserBullet : public Bullet {
public:
    ENGINE_CREATE(LaserBullet)
    engine::Vec2 getHurtPosition() const override { return m_data.targetPos; }
    const std::string& getHitEffect() const override;
    engine::Vec2 getNextTimePosition(float) const override { return m_data.targetPos; }

private:
    void initBullet() override;
    float beamLength(const engine::Vec2& toTarget) const;
    void addBeam(const engine::Vec2& toTarget);
};

} // namespace varn
