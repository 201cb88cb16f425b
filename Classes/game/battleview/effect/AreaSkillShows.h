// Skills that stay on a spot for a time: the rallying flare, the pulse that stuns, the missile with its fire, and those
// that are nothing but the layouts of their row.
#pragma once

#include "game/battleview/effect/BattleSkillShow.h"

namespace varn {

class FAnimation;

// Frames that come, stay in a loop and go. A pass is never cut short.
class StagedFrames {
public:
    // Without an intro the loop begins at once.
    StagedFrames(engine::Node* parent, const char* intro, const char* loop, const char* outro);
    // True when it has gone.
    bool step(bool ended);
    FAnimation* node() const;

private:
    enum class Stage { Intro, Loop, LastPass, Outro, Over };

    engine::WeakPtr<FAnimation> m_frames;
    const char* m_loop;
    const char* m_outro;
    Stage m_stage;
};

// Lasts until the skill's time is up or it is told to end, and then until its frames have gone.
class LastingSkillShow : public BattleSkillShow {
public:
    void end() override { m_ended = true; }

protected:
    void step(float dt) override;

    std::vector<StagedFrames> m_staged;
    float m_endTime = 0;
    bool m_ended = false;
};

class BattleMassSkillShow : public LastingSkillShow {
    void begin(const Operations& operations) override;
};

class BattleEMPSkillShow : public LastingSkillShow {
    void begin(const Operations& operations) override;
};

// A mark on the ground, the launch over the whole screen, the missile's fall, the blast, and the fire that it leaves.
class BattleNukeSkillShow : public LastingSkillShow {
public:
    void end() override {}

private:
    enum class Stage { Marking, Launching, Falling, Burning };

    void begin(const Operations& operations) override;
    void step(float dt) override;
    void launch();
    void letFall();
    void fall();
    void explode();

    Stage m_stage = Stage::Marking;
    engine::WeakPtr<engine::Node> m_awaited; // what the stage shows; it ends when that has gone
    float m_fallStart = 0;
    float m_radius = 0;
};

class BattleCommonSkillShow : public BattleSkillShow {
    void begin(const Operations& operations) override;
    void step(float dt) override;
};

} // namespace varn
