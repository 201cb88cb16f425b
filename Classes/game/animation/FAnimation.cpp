/*
 * Plays a sequence of frames on a sprite and reports the end of its loops. play takes over the
 * delay, blending, anchor and scale of the sequence and ends in reset, which registers the
 * animation with the ProcessManager. From then on process adds up the time, shows at most one
 * frame per call and stops when the loops are done. Callbacks run in the middle of such a step and
 * may start another play, so the counters are read again after them.
 */
#include "game/animation/FAnimation.h"

#include "engine/script/Binder.h"
#include "game/animation/AnimationData.h"
#include "game/animation/FrameSequence.h"

#include <algorithm>

namespace varn {

bool AnimationItemInterface::isInProcess() { return getFAnimation()->isInProcess(); }
void AnimationItemInterface::setAAVisible(bool visible) { getFAnimation()->setVisible(visible); }
void AnimationItemInterface::setAAPosition(const engine::Vec2& position) { getFAnimation()->setPosition(position); }
void AnimationItemInterface::setAAAnchorPoint(const engine::Vec2& anchor) { getFAnimation()->setAnchor(anchor); }
void AnimationItemInterface::setAAScale(float scale) { getFAnimation()->setScale(scale); }

FAnimation::FAnimation(int processType) : IProcess(processType) {}
FAnimation::~FAnimation() = default;

FAnimation* FAnimation::create(int processType, const std::string& blendName)
{
    auto* animation = new FAnimation(processType);
    // The caller has to add it to a parent or hold a reference, or it goes away again.
    animation->autorelease();
    animation->setBlendFuncWithName(blendName);
    return animation;
}

const FrameAnimationData* FAnimation::record() const { return m_sequence ? &m_sequence->record : nullptr; }

void FAnimation::play(const std::string& faId, int loops, bool keepFrame)
{
    const engine::RefPtr<FrameSequence> sequence = FrameSequence::of(faId);
    // Each sequence is kept once, however often it is played.
    if (m_autoCache && std::ranges::find(m_kept, sequence.get(), &engine::RefPtr<FrameSequence>::get) == m_kept.end())
        m_kept.push_back(sequence);
    play(sequence, loops, keepFrame);
}

void FAnimation::play(FrameSequence* sequence, int loops, bool keepFrame)
{
    m_sequence = sequence;
    m_frameCount = sequence ? static_cast<int>(sequence->frames.size()) : 0;
    // Ends at once without calling back, and still removes the node if autoRemove is set.
    if (!sequence) return complete();
    m_delay = sequence->record.delay;
    if (sequence->blend) setBlend(*sequence->blend);
    // Remembered before any frame is shown, for setSpriteFrame to restore.
    m_blendInUse = blend();
    setAnchor({sequence->record.anchorX, sequence->record.anchorY});
    // Applied again because the factor of the record may differ: a play scale of 2 and a record's
    // 0.5 give 1.
    setAAScale(m_playScale);
    reset(loops, keepFrame);
}

void FAnimation::reset(int loops, bool keepFrame)
{
    setLoops(loops);
    // An index equal to the count is valid: it means the last frame is showing and the next step
    // ends the loop. Of 10 frames, 10 is kept, while 11, left over from a longer sequence, starts
    // anew.
    if (!keepFrame || !m_inProcess || m_frameIndex > getFrameCount()) {
        m_waited = m_delay; // the first step shows a picture
        m_frameIndex = m_reverse ? getFrameCount() - 1 : 0;
    }
    ProcessManager::add(this);
    m_inProcess = true;
}

bool FAnimation::resetLoops(int loops)
{
    // The caller then has to play again, as ActorCompositeAnimation::play does.
    if (!m_inProcess) return false;
    setLoops(loops);
    return true;
}

void FAnimation::setLoops(int loops)
{
    m_loopTarget = loops;
    m_loops = 0;
    // The mark belongs to someone else, who is told through it that the animation no longer runs
    // without end.
    if (loops != kEndless) clearEndlessMark();
}

void FAnimation::stop()
{
    m_inProcess = false;
    clearEndlessMark();
}

void FAnimation::clearEndlessMark()
{
    if (m_endlessMark) *m_endlessMark = false;
}

void FAnimation::gotoAndStop(int index)
{
    stop();
    if (m_sequence) showFrame(index);
}

void FAnimation::process(float dt)
{
    if (!m_inProcess) return;
    m_waited += dt;
    if (m_waited >= m_delay) {
        // The rest is carried over: with a delay of 0.04, a first wait of 0.05 leaves 0.01. After
        // a long pause the surplus is worked off one frame per call.
        m_waited -= m_delay;
        if (m_reverse) previousFrame();
        else nextFrame();
    }
    // A play started by a callback has set m_loops back to 0, so it is not ended here along with
    // the old one.
    if (m_loops == m_loopTarget) complete();
}

// Both steps read the counters anew after the end of a loop: its callbacks may have started another play.
void FAnimation::nextFrame()
{
    // Reached one step after the last frame, which is thus shown for its full delay. Three frames
    // take steps 0, 1 and 2; the fourth ends the loop.
    if (m_frameIndex >= getFrameCount()) {
        m_frameIndex = 0;
        endLoop();
    }
    // After the final loop the last picture stays instead of the first one flashing up.
    if (!m_inProcess || m_loops >= m_loopTarget) return;
    showFrame(m_frameIndex);
    ++m_frameIndex;
}

void FAnimation::previousFrame()
{
    // The mirror of nextFrame: -1 means that frame 0 has had its full delay.
    if (m_frameIndex < 0) {
        m_frameIndex = getFrameCount() - 1;
        endLoop();
    }
    if (!m_inProcess) return;
    showFrame(m_frameIndex);
    --m_frameIndex;
}

void FAnimation::showFrame(int index)
{
    // With keepFrame or a change to reverse, the index may equal the count; it becomes the last
    // frame here.
    m_frameIndex = std::clamp(index, 0, getFrameCount() - 1);
    setSpriteFrame(m_sequence->frames[static_cast<size_t>(m_frameIndex)]);
}

void FAnimation::endLoop()
{
    // Counted first, so the callbacks are told 1 after the first loop.
    ++m_loops;
    const auto call = [this](const Callback& callback) {
        if (!callback || !m_sequence) return;
        keepForFrame();
        // Called through a copy, since the callback may replace or clear itself while it runs, as
        // the destructor of ActorCompositeAnimation does.
        Callback{callback}(record()->id, m_loops);
    };
    call(m_loopCallback);
    // Compared only after the loop callback, which may have set another target.
    if (m_loops == m_loopTarget) call(m_completeCallback);
}

void FAnimation::complete()
{
    stop();
    // May release the last reference, so process and play do nothing after complete.
    if (m_autoRemove) removeFromParent();
}

void FAnimation::setParams(bool reverse, bool autoRemove, bool autoCache)
{
    m_reverse = reverse;
    m_autoRemove = autoRemove;
    m_autoCache = autoCache;
}

void FAnimation::setBlendFuncWithName(const std::string& name)
{
    // An unknown name leaves the blending as it is.
    if (const auto named = FrameSequence::blendNamed(name)) setBlend(*named);
    m_blendInUse = blend();
}

// A frame of another sheet brings that sheet's blending along.
void FAnimation::setSpriteFrame(engine::SpriteFrame* frame)
{
    Sprite::setSpriteFrame(frame);
    if (blend() != m_blendInUse) setBlend(m_blendInUse);
}

void FAnimation::setAAScale(float scale)
{
    // Kept even without a sequence, for the next play to apply.
    m_playScale = scale;
    if (m_sequence) setScale(scale * record()->scale);
}

// The initializer of this constant registers the class for scripts; nothing has to call it.
static const auto binding =
    engine::ScriptClass<FAnimation>("varn", "varn.FAnimation")
        .base<engine::Sprite>()
        .fn<[] { return FAnimation::create(); }>("create")
        .fn<[](FAnimation& self, const std::string& id, int loops, std::optional<bool> keepFrame) {
            // Scripts may leave keepFrame out, which starts the sequence from its beginning.
            self.play(id, loops, keepFrame.value_or(false));
        }>("play")
        .fn<&FAnimation::setParams>("setParams")
        .fn<&FAnimation::setReverse>("setReverse")
        .fn<&FAnimation::setAutoRemove>("setAutoRemove")
        .fn<&FAnimation::setAutoCache>("setAutoCache")
        .fn<&FAnimation::setLoopCallback>("setLoopCallback")
        .fn<&FAnimation::setCompleteCallback>("setCompleteCallback")
        .fn<&FAnimation::resetLoops>("resetLoops")
        .fn<&FAnimation::gotoAndStop>("gotoAndStop")
        .fn<&FAnimation::isInProcess>("isInProcess")
        .fn<&FAnimation::getFrameCount>("getFrameCount")
        .fn<&FAnimation::getLoopTime>("getLoopTime")
        .fn<&FAnimation::process>("process")
        .fn<&FAnimation::getFAnimation>("getFAnimation")
        .fn<&FAnimation::setAAVisible>("setAAVisible")
        .fn<engine::overload<const engine::Vec2&>(&FAnimation::setAAPosition),
            engine::overload<float, float, float>(&FAnimation::setAAPosition)>("setAAPosition")
        .fn<&FAnimation::setAAAnchorPoint>("setAAAnchorPoint")
        .fn<&FAnimation::setAAScale>("setAAScale")
        .fn<&FAnimation::onAAComplete>("onAAComplete");

} // namespace varn
