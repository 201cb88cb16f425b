// An aircraft carrier and its planes. The carrier's attack is a wave: it sets planes out around itself and gives them
// its target. A plane's tree takes it from there through its runs, the way back, the landing and the loading.
#pragma once

#include "game/battle/unit/FightUnit.h"

namespace varn {

class ConfAircraftCarriers;
class FightUnitAircraftPlane;

class FightUnitAircraftCarriers : public FightUnit {
public:
    FightUnitAircraftCarriers(FightServer& battle, FightUnitData& record);
    // Null when it has no planes.
    static const ConfAircraftCarriers* wingOf(const FightUnitData& carrier);

    void addAircraftPlane(FightUnitAircraftPlane& plane) { m_planes.push_back(&plane); }
    // The death of any plane grounds the whole wing: no wave follows, and who is in the air flies on alone.
    void cleanAircraftPlane() { m_planes.clear(); }
    bool isPlaneFull() const override;
    // Its planes shoot for it.
    void chgAttackSpeed() override;

private:
    void processAttack() override;
    void doDie() override;

    const ConfAircraftCarriers* m_wing;
    std::vector<FightUnitAircraftPlane*> m_planes;
    size_t m_waveIndex = 0;
};

class FightUnitAircraftPlane : public FightUnit {
public:
    FightUnitAircraftPlane(FightServer& battle, FightUnitData& record);
    ~FightUnitAircraftPlane() override;

    void process(float dt, float time) override;
    void launch(const engine::Vec2& from, const FightUnit* target);

    PlaneState getState() const override { return m_state; }
    bool isAllowTakeOff() const override { return m_takeOffAllowed; }
    bool isBulletsAllLoad() const override { return m_bullets >= m_maxBullets; }
    bool isBulletsEmpty() const override { return m_bullets <= 0; }
    bool isTakeOffOver() const override;
    bool isAllowLanding() const override;
    bool isLandingOver() const override { return m_clocks.landing >= m_clocks.landingTime; }

    void load() override { setState(PlaneState::Loading); }
    void standby() override { setState(PlaneState::Standby); }
    void stop() override { setState(PlaneState::Stopped); }
    void takeOff() override { leaveDeck(PlaneState::TakingOff); }
    void attackStart() override { leaveDeck(PlaneState::Attacking); }
    void returnBack() override;
    void landing() override;
    void planeAttackPathFinding() override;
    void planeAttackMovePathFinding() override;
    void planeReturnPathFinding() override;

private:
    // Seconds in a state, and how long two of the states last.
    struct Clocks {
        float load = 0, takeOff = 0, landing = 0, attackMove = 0;
        float landingTime = 0, attackMoveTime = 0;
    };

    void doAttackEnd() override;
    void doDie() override;
    void setState(PlaneState state);
    void leaveDeck(PlaneState state);
    void groundWing() const;
    float secondsTo(const engine::Vec2& point) const;

    PlaneState m_state = PlaneState::Standby;
    bool m_takeOffAllowed = false;
    Clocks m_clocks;
    int32_t m_maxBullets, m_bullets; // attack runs of a sortie
};

} // namespace varn
