/*
 * Plays layouts together with their timelines, in three ways. CSBAnimation is a handle that can be
 * played, stopped and played again, and puts a fresh node below the parent each time.
 * CSBOnceAnimation is itself a node that plays through once and can remove itself at the end.
 * CSBAnimationUtil wraps the common cases in single calls. A layout without a timeline is not
 * played.
 */
#include "game/core/node/CSBAnimation.h"

#include "engine/layout/Layout.h"
#include "engine/script/Binder.h"
#include "game/core/node/DisplayUtil.h"

namespace varn {

// ---- CSBAnimation

void CSBAnimation::play(int startFrame, bool loop, engine::Node* parent)
{
    // A call while it is running is ignored; to start over, stop it first.
    if (isRunning() || !parent) return;
    engine::Node* node = DisplayUtil::CsbnodeByName(m_path);
    engine::Timeline* timeline = node ? engine::LayoutLoader::timeline(m_path) : nullptr;
    // Nothing has been stored or attached up to here, so a failed start leaves the object ready
    // for another try.
    if (!timeline) return;
    m_node = node;
    m_timeline = timeline;
    m_loop = loop;
    parent->addChild(node);
    node->runAction(timeline);
    timeline->setLastFrameCallback([this] { onEnd(); });
    timeline->play(startFrame, loop);
}

void CSBAnimation::onEnd()
{
    // The callback may come at the end of each round of a loop, so only a single run stops here.
    if (!m_loop) stop();
}

void CSBAnimation::stop()
{
    // reset lets go of m_node, so this reference keeps the node until it has left its parent. The
    // state is already clear by then.
    const engine::RefPtr<engine::Node> node = m_node;
    reset();
    if (node) node->removeFromParent();
}

void CSBAnimation::reset()
{
    // The callback captures this object, and the timeline may live longer than the handle does, so
    // it is taken off before the pointer is dropped.
    if (m_timeline) m_timeline->setLastFrameCallback(nullptr);
    m_timeline = nullptr;
    m_node = nullptr;
    m_loop = false;
}

// ---- CSBOnceAnimation

bool CSBOnceAnimation::play(const std::string& path, bool removeAtEnd, float speed)
{
    engine::Node* node = DisplayUtil::CsbnodeByName(path);
    engine::Timeline* timeline = node ? engine::LayoutLoader::timeline(path) : nullptr;
    if (!timeline) return false;
    setAnchor({0, 0});
    setContentSize({});
    addChild(node);
    timeline->setTimeSpeed(speed);
    node->runAction(timeline);
    // Without removeAtEnd no callback is set: the node stays on its last frame and onEnd is not
    // called from here.
    if (removeAtEnd) timeline->setLastFrameCallback([this] { onEnd(); });
    timeline->play(0, false);
    // Frames divided by the frame rate, so these are the seconds at normal speed; the speed
    // argument does not enter.
    m_duration = static_cast<float>(timeline->duration()) / engine::Timeline::kFramesPerSecond;
    return true;
}

void CSBOnceAnimation::onEnd()
{
    // The callback may remove this node or replace m_onEndCallback, so both the object and a copy
    // of the function are held until the end.
    const engine::RefPtr<engine::Object> held = this;
    const auto callback = m_onEndCallback;
    if (callback) callback();
    removeFromParent();
}

// ---- CSBAnimationUtil

void CSBAnimationUtil::keepMoving(engine::Node* node)
{
    constexpr const char* kAlways = "always";
    engine::Timeline* timeline = node ? engine::LayoutLoader::runningTimeline(node) : nullptr;
    // Layouts without an animation of this name, or without a running timeline, are left as they
    // are.
    if (timeline && timeline->hasAnimation(kAlways)) timeline->play(kAlways, true);
}

engine::Node* CSBAnimationUtil::playAnimation(const std::string& path, engine::Node* parent)
{
    engine::Node* node = parent ? DisplayUtil::CsbnodeByName(path) : nullptr;
    engine::Timeline* timeline = node ? engine::LayoutLoader::timeline(path) : nullptr;
    // A node without a timeline is returned too, but it has not been added to the parent.
    if (!timeline) return node;
    parent->addChild(node);
    node->runAction(timeline);
    timeline->play(0, true);
    return node;
}

engine::Node* CSBAnimationUtil::playAnimation(const std::string& path, engine::Node* parent, const engine::Vec2& position)
{
    engine::Node* node = playAnimation(path, parent);
    if (node) node->setPosition(position);
    return node;
}

CSBOnceAnimation* CSBAnimationUtil::playAniOnce(const std::string& path, engine::Node* parent, bool removeAtEnd, float speed)
{
    CSBOnceAnimation* animation = parent ? CSBOnceAnimation::create() : nullptr;
    // Played before it is attached, so one that cannot play never shows up below the parent and
    // the caller gets null.
    if (!animation || !animation->play(path, removeAtEnd, speed)) return nullptr;
    parent->addChild(animation);
    return animation;
}

CSBOnceAnimation* CSBAnimationUtil::playAniOnce(const std::string& path, engine::Node* parent, const engine::Vec2& position,
                                                bool removeAtEnd, float speed)
{
    CSBOnceAnimation* animation = playAniOnce(path, parent, removeAtEnd, speed);
    if (animation) animation->setPosition(position);
    return animation;
}

// Scripts can make the object through the constructor or through create; both take the path of the
// layout.
static const auto animationBinding =
    engine::ScriptClass<CSBAnimation>("varn", "varn.CSBAnimation")
        .constructor<const std::string&>()
        .raw("create", &engine::script_detail::construct<CSBAnimation, const std::string&>)
        .fn<&CSBAnimation::play>("play")
        .fn<&CSBAnimation::stop>("stop")
        .fn<&CSBAnimation::onEnd>("onEnd")
        .fn<&CSBAnimation::isRunning>("isRunning")
        .fn<&CSBAnimation::getNode>("getNode");

} // namespace varn
