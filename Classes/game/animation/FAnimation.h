// A sprite that plays a sequence of pictures: the leaf of every actor, and by itself an effect or a bullet.
//
// The process registry moves it on, so that a whole group can be paused, and never by more than one picture a frame.
// The last picture is shown for its full time before a loop ends. Callbacks may play it anew or remove it.
#pragma once

#include "engine/node/Sprite.h"
#include "game/animation/ActorAction.h"
#include "game/core/event/ProcessManager.h"

#include <limits>

namespace varn {

class FAnimation;
class FrameSequence;
struct FrameAnimationData;

// How an actor treats its three kinds of part alike. Each is shown by one frame animation.
class AnimationItemInterface {
public:
    virtual ~AnimationItemInterface() = default;

    virtual FAnimation* getFAnimation() = 0;
    virtual bool isInProcess();
    void setAAVisible(bool visible);
    void setAAPosition(const engine::Vec2& position);
    void setAAPosition(float x, float y, float height) { setAAPosition({x, y + height}); }
    void setAAAnchorPoint(const engine::Vec2& anchor);
    virtual void setAAScale(float scale);
    virtual void onAAComplete(const std::string& /*id*/, int /*loops*/) {}

    std::string_view m_name; // in the actor's record
};

class FAnimation final : public engine::Sprite, public AnimationItemInterface, public IProcess {
public:
    using Callback = std::function<void(const std::string& id, int loops)>;
    static constexpr int kEndless = std::numeric_limits<int>::max();
    // The record that shows nothing; it also stands in for those that are missing.
    static constexpr const char* kBlank = "blank";

    static FAnimation* create(int processType = AnimationGroup::Map, const std::string& blendName = "");

    // keepFrame: a running play goes on at its place in the new sequence, as when an actor turns.
    void play(const std::string& faId, int loops, bool keepFrame = false);
    // Null ends the play at once, without a callback.
    void play(FrameSequence* sequence, int loops, bool keepFrame);
    // False, and nothing changes, when it is not playing.
    bool resetLoops(int loops);
    void gotoAndStop(int index);
    // While it plays without end.
    bool isEndless() const { return m_inProcess && m_loopTarget == kEndless; }
    // The mark is cleared whenever it stops, or is given an end, whoever asks for that. Until then, who has seen it play
    // without end need not look again.
    void setEndlessMark(bool* mark) { m_endlessMark = mark; }

    void setParams(bool reverse, bool autoRemove, bool autoCache);
    void setReverse(bool reverse) { m_reverse = reverse; }
    void setAutoRemove(bool autoRemove) { m_autoRemove = autoRemove; }
    // Keeps the frames of every record that it has played: for who changes between a few.
    void setAutoCache(bool autoCache) { m_autoCache = autoCache; }
    void setLoopCallback(Callback callback) { m_loopCallback = std::move(callback); }
    void setCompleteCallback(Callback callback) { m_completeCallback = std::move(callback); }
    // By a row of ConfBattleBlendFunc; without one the blending stays.
    void setBlendFuncWithName(const std::string& name);

    // Null before the first play.
    const FrameAnimationData* record() const;
    int getFrameCount() const { return m_frameCount; }
    float getLoopTime() const { return m_delay * static_cast<float>(m_frameCount); }

    void process(float dt) override;
    using Sprite::setSpriteFrame;
    void setSpriteFrame(engine::SpriteFrame* frame) override;
    FAnimation* getFAnimation() override { return this; }
    bool isInProcess() override { return m_inProcess; }
    // On top of the record's own scale.
    void setAAScale(float scale) override;

private:
    explicit FAnimation(int processType);
    ~FAnimation() override;
    void reset(int loops, bool keepFrame);
    void setLoops(int loops);
    void stop();
    void clearEndlessMark();
    void nextFrame();
    void previousFrame();
    void showFrame(int index);
    void endLoop();
    void complete();

    // What every frame reads stands first, beside the process.
    bool m_inProcess = false;
    bool m_reverse = false;
    bool m_autoRemove = false;
    bool m_autoCache = false;
    float m_delay = 0;
    float m_waited = 0;
    int m_loopTarget = 0;
    int m_loops = 0;
    int m_frameIndex = 0; // the next to show
    int m_frameCount = 0;
    float m_playScale = 1;
    engine::RefPtr<FrameSequence> m_sequence;
    engine::BlendFunction m_blendInUse;
    std::vector<engine::RefPtr<FrameSequence>> m_kept;
    Callback m_loopCallback;
    Callback m_completeCallback;
    bool* m_endlessMark = nullptr;
};

} // namespace varn
