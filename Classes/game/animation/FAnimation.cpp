#include "game/animation/FAnimation.h"

#include "engine/base/Format.h"
#include "engine/script/Binder.h"
#include "game/animation/AnimationDataManager.h"
#include "game/config/ConfBattleBlendFunc.h"
#include "game/core/node/DisplayUtil.h"

#include <algorithm>

namespace varn {

namespace {

void addFrame(FAnimation::Frames& frames, const std::string& name)
{
    if (engine::SpriteFrame* frame = DisplayUtil::GetSpriteFrameByName(name)) frames.emplace_back(frame);
}

constexpr const char* kBlankFrame = "default_blank.png";

} // namespace

bool AnimationItemInterface::isInProcess() { return getFAnimation()->isInProcess(); }
void AnimationItemInterface::setAAVisible(bool visible) { getFAnimation()->setVisible(visible); }
void AnimationItemInterface::setAAPosition(const engine::Vec2& position) { getFAnimation()->setPosition(position); }
void AnimationItemInterface::setAAAnchorPoint(const engine::Vec2& anchor) { getFAnimation()->setAnchor(anchor); }
void AnimationItemInterface::setAAScale(float scale) { getFAnimation()->setScale(scale); }

FAnimation* FAnimation::create(int processType, const std::string& blendName)
{
    auto* animation = new FAnimation(processType);
    animation->autorelease();
    animation->setBlendFuncWithName(blendName);
    return animation;
}

FAnimation::Frames FAnimation::framesOf(const FrameAnimationData& record)
{
    Frames frames;
    for (int i = 0; i < record.preblank; ++i) addFrame(frames, kBlankFrame);
    for (int i = 0; i < record.frames; ++i) addFrame(frames, engine::format(record.imageFile, record.reverse ? record.frames - 1 - i : i));
    return frames;
}

void FAnimation::play(const std::string& faId, int loops, bool keepFrame)
{
    if (!m_record || m_record->id != faId) load(faId);
    if (m_frames->empty()) return complete();
    setBlendFuncWithName(m_record->id);
    setAnchor({m_record->anchorX, m_record->anchorY});
    setAAScale(m_playScale);
    reset(loops, keepFrame);
}

void FAnimation::load(const std::string& faId)
{
    m_record = AnimationDataManager::getFAData(faId);
    if (!m_record) m_record = AnimationDataManager::getFAData(kBlank);
    m_uncached.clear();
    m_frames = &m_uncached;
    if (!m_record) return;

    m_delay = m_record->delay;
    Frames& frames = m_autoCache ? m_cache[m_record] : m_uncached;
    if (frames.empty()) frames = framesOf(*m_record);
    if (frames.empty()) addFrame(frames, kBlankFrame);
    m_frames = &frames;
}

void FAnimation::reset(int loops, bool keepFrame)
{
    m_loopTarget = loops;
    m_loops = 0;
    if (!keepFrame || !m_inProcess || m_frameIndex > getFrameCount()) {
        m_waited = m_delay; // the first step shows a picture
        m_frameIndex = m_reverse ? getFrameCount() - 1 : 0;
    }
    ProcessManager::add(this);
    m_inProcess = true;
}

bool FAnimation::resetLoops(int loops)
{
    if (!m_inProcess) return false;
    m_loopTarget = loops;
    m_loops = 0;
    return true;
}

void FAnimation::gotoAndStop(int index)
{
    m_inProcess = false;
    if (!m_frames->empty()) showFrame(index);
}

void FAnimation::process(float dt)
{
    if (!m_inProcess) return;
    m_waited += dt;
    if (m_waited >= m_delay) {
        m_waited -= m_delay;
        if (m_reverse) previousFrame();
        else nextFrame();
    }
    if (m_inProcess && m_loops == m_loopTarget) complete();
}

// Both steps read the counters anew after the end of a loop: its callbacks may have started another play.
void FAnimation::nextFrame()
{
    if (m_frameIndex >= getFrameCount()) {
        m_frameIndex = 0;
        endLoop();
    }
    if (!m_inProcess || m_loops >= m_loopTarget) return;
    showFrame(m_frameIndex);
    ++m_frameIndex;
}

void FAnimation::previousFrame()
{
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
    m_frameIndex = std::clamp(index, 0, getFrameCount() - 1);
    setSpriteFrame((*m_frames)[static_cast<size_t>(m_frameIndex)]);
}

void FAnimation::endLoop()
{
    ++m_loops;
    const auto call = [this](const Callback& callback) {
        if (!callback || !m_record) return;
        keepForFrame();
        Callback{callback}(m_record->id, m_loops);
    };
    call(m_loopCallback);
    if (m_loops == m_loopTarget) call(m_completeCallback);
}

void FAnimation::complete()
{
    m_inProcess = false;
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
    if (const auto* row = rowOf<ConfBattleBlendFunc>(name)) setBlend({static_cast<unsigned>(row->src), static_cast<unsigned>(row->dst)});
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
    m_playScale = scale;
    if (m_record) setScale(scale * m_record->scale);
}

static const auto binding =
    engine::ScriptClass<FAnimation>("varn", "varn.FAnimation")
        .base<engine::Sprite>()
        .fn<[] { return FAnimation::create(); }>("create")
        .fn<[](FAnimation& self, const std::string& id, int loops, std::optional<bool> keepFrame) {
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
