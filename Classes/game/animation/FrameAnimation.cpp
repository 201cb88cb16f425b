/*
 * Runs the editor's preview as engine actions. The record is copied in at creation; play works on
 * that copy, takes the pictures from FrameSequence and starts one action or sets a lone picture.
 * setData stops what runs and plays the new record with the remembered loops.
 */
#include "game/animation/FrameAnimation.h"

#include "engine/base/Log.h"
#include "engine/node/Actions.h"
#include "game/animation/AnimationDataUtil.h"
#include "game/animation/FrameSequence.h"
#include "game/core/node/DisplayUtil.h"

namespace varn {

FrameAnimation* FrameAnimation::create(const FrameAnimationData& data)
{
    FrameAnimation* animation = engine::make<FrameAnimation>();
    if (animation) animation->m_data = data;
    return animation;
}

void FrameAnimation::play(unsigned loops)
{
    namespace actions = engine::actions;
    m_loops = loops;
    m_data.derive();
    if (m_data.reverse) logMissingFrames();
    const FrameSequence::Frames held = FrameSequence::framesOf(m_data);
    const std::vector<engine::SpriteFrame*> frames(held.begin(), held.end());
    // Counts the pictures found, not those the record asks for: with 8 frames of 0.1 seconds, no
    // blanks and one picture missing, it is 0.7.
    m_duration = m_data.delay * static_cast<float>(frames.size());
    setAnchor({m_data.anchorX, m_data.anchorY});
    setScale(m_data.scale);

    if (loops != 0) runAction(actions::sequence({actions::frames(frames, m_data.delay, static_cast<int>(loops)), actions::removeSelf()}));
    else if (frames.size() == 1) setSpriteFrame(frames.front());
    else if (!frames.empty()) runAction(actions::repeatForever(actions::frames(frames, m_data.delay)));
}

bool FrameAnimation::setData(const FrameAnimationData& data)
{
    if (AnimationDataUtil::isEqual(data, m_data)) return false;
    m_data = data;
    // play does not end the earlier action, so without this two would change the picture side by
    // side.
    stopAllActions();
    play(m_loops);
    return true;
}

void FrameAnimation::logMissingFrames() const
{
    for (int i = m_data.frames; i-- > 0;) {
        const std::string name = engine::format(m_data.imageFile, i);
        if (!DisplayUtil::GetSpriteFrameByName(name)) engine::log("FrameAnimation frame [%s] is not exist", name);
    }
}

} // namespace varn
