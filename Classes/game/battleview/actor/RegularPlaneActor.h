// Aircraft: they hover at one height, and spiral down when they are shot. A carrier's planes also start and land.
#pragma once

#include "game/battleview/actor/FightActor.h"

namespace varn::msg {
class DFightUnit;
} // namespace varn::msg

namespace varn {

class RegularPlaneActor : public FightActor {
public:
    static constexpr float kFlyingHeight = 260;

    ENGINE_CREATE(RegularPlaneActor)
    using FightActor::init;
    bool init(const msg::DFightUnit& unit) override;
    void process(float dt) override;
    void doDie() override;
    void addSkillMobilizeEffect(engine::Node*) override { overlays().addAirMobilizeEffect(kFlyingHeight); }

protected:
    ActorAnimation* createAnimation() override;
    virtual void processWait(float dt);

private:
    void processFall(float dt);

    bool m_descending = true;
    float m_fallTime = 0;
    float m_fallHeight = 0; // from which it began
};

// While it is parked it is not seen: the carrier's picture has it on deck.
class RegularAircraftPlaneActor : public RegularPlaneActor {
public:
    ENGINE_CREATE(RegularAircraftPlaneActor)
    using RegularPlaneActor::init;
    bool init(const msg::DFightUnit& unit) override;
    void process(float dt) override;
    void doDie() override;
    void doPlaneTakeOff(const engine::Vec2& point) override;
    void doPlaneLanding(float seconds) override;

private:
    enum class Phase { Parked, TakingOff, Flying, Landing };

    void processWait(float dt) override;
    void processTakeOff();
    void processLanding();
    void showOnDeck(bool shown) const;

    std::string m_parentId;
    int32_t m_index = 0; // its place on deck
    Phase m_phase = Phase::Parked;
    float m_phaseTime = 0, m_phaseDuration = 0;
};

} // namespace varn
