// Skills in which bombers cross the map: the carpet bombing, and the guided bomb as a replay shows it, from outside.
#pragma once

#include "game/battleview/effect/BattleSkillShow.h"

namespace varn {

class PlaneActorAnimation;

// Bombers fly over the show's point, and each lets one bomb fall near it.
class BombRunShow : public BattleSkillShow {
protected:
    struct Plan {
        engine::Vec2 from;       // where a bomber starts, from its aim; it ends as far beyond
        float seconds;           // for that way
        float releaseAt, veerAt; // seconds into it
        float fallSeconds;
        const char* explosion;
        float shake;
        float showSeconds;
    };

    explicit BombRunShow(const Plan& plan) : m_plan(plan) {}
    void addBomber(float delay);
    void step(float dt) override;
    virtual engine::Node* createBomb(const engine::Vec2& way) = 0;
    virtual void onFalling(engine::Node&, float) {}
    virtual void onExplosion() {}

private:
    struct Run {
        float delay;
        engine::Vec2 aim, velocity;
        engine::WeakPtr<PlaneActorAnimation> plane; // in the top layer
        bool dropped = false;
        engine::Node* bomb = nullptr; // a child, while it falls
        engine::Vec2 releasePoint;
        float releaseTime = 0;
    };

    void fly(Run& run, float dt);
    void fall(Run& run);

    Plan m_plan;
    std::vector<Run> m_runs;
};

class BattleBombSkillShow : public BombRunShow {
public:
    BattleBombSkillShow();

private:
    void begin(const Operations& operations) override;
    engine::Node* createBomb(const engine::Vec2& way) override;
    void onFalling(engine::Node& bomb, float seconds) override { bomb.setScale(0.5f + seconds); }
    void onExplosion() override;
};

class BattleAirBombSkillReplayShow : public BombRunShow {
public:
    BattleAirBombSkillReplayShow();

private:
    void begin(const Operations& operations) override;
    engine::Node* createBomb(const engine::Vec2& way) override;
};

} // namespace varn
