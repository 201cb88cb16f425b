// Skills that the player steers after he has used them: the guided bomb and the particle cannon. The show covers the
// screen with its sights and keeps the time; the screen hears of each step, moves the map and gives the battle the aim.
#pragma once

#include "game/battleview/effect/BattleSkillShow.h"
#include "game/ui/touch/GameLayer.h"

namespace engine {
class Timeline;
}

namespace varn {

class SightsSkillShow : public BattleSkillShow {
protected:
    // Over the heads-up display; null when the layout or its timeline is missing.
    engine::Timeline* showSights(const char* layout, void (*fitToWindow)(engine::Node*));
    // False when it has ended before.
    bool finish();

    engine::WeakPtr<engine::Node> m_sights;
};

class BattleAirBombSkillShow : public SightsSkillShow {
public:
    void end() override;

private:
    void begin(const Operations& operations) override;
    void step(float dt) override;

    engine::WeakPtr<engine::Timeline> m_timeline;
    bool m_released = false;
};

// Takes every touch and tells where it is.
class ParticleSkillLayer : public GameLayer {
public:
    ENGINE_CREATE(ParticleSkillLayer)
    bool init() override;

protected:
    bool doETouchBegan(engine::Touch* touch, engine::Event* event) override;
    void doETouchMoved(engine::Touch* touch, engine::Event* event) override;
};

class BattleParticleSkillShow : public SightsSkillShow {
public:
    void end() override;

private:
    void begin(const Operations& operations) override;
    void step(float dt) override;

    int32_t m_shots = 1;
    float m_persist = 0, m_interval = 0, m_deadline = 0;
    float m_lastShot = 0;
    bool m_aiming = false;
};

// Leads the beam along the recorded aims.
class BattleParticleSkillReplayShow : public SightsSkillShow {
public:
    void end() override;

private:
    void begin(const Operations& operations) override;
    void step(float dt) override;

    Operations m_operations;
    size_t m_next = 0;
};

} // namespace varn
