// Ships. An attacker's sail in from the open sea; all of them draw a wake and ride the swell when they lie still.
#pragma once

#include "game/battleview/actor/FightActor.h"
#include "game/battleview/actor/Seafaring.h"

namespace varn::msg {
class DFightUnit;
} // namespace varn::msg

namespace varn {

class RegularShipActor : public FightActor {
public:
    ENGINE_CREATE(RegularShipActor)
    using FightActor::init;
    bool init(const msg::DFightUnit& unit) override;
    void process(float dt) override;
    void doNavyInBattle() override;
    void setDirectionEnabled(bool enabled) override;
    // It has sailed in.
    bool isStartFight() const { return !m_sailsIn; }

protected:
    ActorAnimation* createAnimation() override;
    void onBodyTurned() override { m_wake.turn(m_direction[Body]); }
    // The unit's two pictures, in its skin.
    void findImages(std::string& battleImage, std::string& otherImage) const;

    Wake m_wake;

private:
    void processInBattle(float dt);

    bool m_sailsIn = false;
    float m_entryTime = 0;
    engine::Vec2 m_battlePos;
    Swell m_swell;
};

class RegularAircraftCarriersActor : public RegularShipActor {
public:
    ENGINE_CREATE(RegularAircraftCarriersActor)
    // The plane of that place leaves the deck, and is back.
    void aircraftPlaneTakeOff(int32_t slot);
    void aircraftPlaneLanding(int32_t slot);

private:
    ActorAnimation* createAnimation() override;
};

// Comes up to shoot, and dives for everything else.
class RegularSubmarineActor : public RegularShipActor {
public:
    ENGINE_CREATE(RegularSubmarineActor)
    using RegularShipActor::doWait;
    using RegularShipActor::init;
    bool init(const msg::DFightUnit& unit) override;
    void doWait() override;
    void doMove(const std::vector<engine::Vec2>& path) override;
    void doAttack(SAttackInfo& info) override;
    void doRetreat() override;

private:
    void initData() override;
    void doUnderEff();
    void doOnEff();

    std::string m_surfacedImage, m_submergedImage;
    TwoForms m_depth{TwoForms::Water}; // its land is the surface
};

class RegularAmphibiousActor : public RegularShipActor {
public:
    ENGINE_CREATE(RegularAmphibiousActor)
    using RegularShipActor::init;
    bool init(const msg::DFightUnit& unit) override;
    void process(float dt) override;

private:
    ActorAnimation* createAnimation() override;

    std::string m_seaImage, m_groundImage;
    TwoForms m_forms{TwoForms::Water};
};

} // namespace varn
