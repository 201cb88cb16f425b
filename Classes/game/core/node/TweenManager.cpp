/*
 * Starts tweens on nodes, steps them and stops them. A new tween waits in a pending list; process
 * and killTween first move the waiting ones to the active list, and process then drops those that
 * are complete and advances the rest. Thus a tween that is started from a callback during a step
 * gets its first step in the next one.
 */
#include "game/core/node/TweenManager.h"

#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"

namespace varn {

namespace {

// Holds a manager that was asked for before the registered function below has made one.
std::unique_ptr<TweenManager> early;

} // namespace

static const bool registered = registerManager("TweenManager", []() -> engine::ScriptObject* {
    // Takes over the early manager instead of making a second, so tweens that were begun on it are
    // kept. Its ownership passes to the caller.
    TweenManager* manager = early ? early.release() : new TweenManager();
    ProcessManager::add(manager);
    return manager;
});

TweenManager* TweenManager::Instance()
{
    if (!Singleton::Instance()) early = std::make_unique<TweenManager>();
    return Singleton::Instance();
}

NodeTweener* TweenManager::begin(engine::Node* node)
{
    auto* tween = new NodeTweener(node);
    // The list takes over the first reference, so the returned pointer is only borrowed; who needs
    // the tween for longer must hold a reference.
    m_pending.push_back(engine::RefPtr<Tweener>::adopt(tween));
    return tween;
}

NodeTweener* TweenManager::tweenFromTo(engine::Node* node, TweenProperty property, float from, float to, float duration, int easing)
{
    NodeTweener* tween = begin(node);
    tween->tweenFromTo(property, from, to, duration, easing);
    return tween;
}

NodeTweener* TweenManager::tweenPosFromTo(engine::Node* node, const engine::Vec2& from, const engine::Vec2& to, float duration, int easing)
{
    NodeTweener* tween = begin(node);
    tween->tweenPosFromTo(from, to, duration, easing);
    return tween;
}

NodeTweener* TweenManager::tweenPos3FromTo(engine::Node* node, const engine::Vec3& from, const engine::Vec3& to, float duration, int easing)
{
    NodeTweener* tween = begin(node);
    tween->tweenPos3FromTo(from, to, duration, easing);
    return tween;
}

void TweenManager::flushCahche()
{
    // Appended at the end, so tweens are stepped in the order in which they were started.
    m_active.insert(m_active.end(), m_pending.begin(), m_pending.end());
    m_pending.clear();
}

// Callbacks may start and stop tweens, so the walks go over a copy.
void TweenManager::killTween(engine::Node* node, bool jumpToEnd)
{
    // Without this, a tween begun since the last step would be missed and would run on.
    flushCahche();
    for (const auto& tween : Tweens(m_active)) {
        const auto* ofNode = dynamic_cast<const NodeTweener*>(tween.get());
        // The tween is only stopped here, not taken from the list: removal is left to process.
        if (ofNode && ofNode->getTarget() == node) tween->stop(jumpToEnd);
    }
}

void TweenManager::process(float dt)
{
    flushCahche();
    // Comes before the stepping, so a tween that completes in this step stays in the list until
    // the next call.
    std::erase_if(m_active, [](const auto& tween) { return tween->isComplete(); });
    for (const auto& tween : Tweens(m_active)) tween->process(dt);
}

// Scripts may ask a tween about its end long after the manager has let it go.
static const auto binding =
    engine::ScriptClass<TweenManager>("varntween", "varn.TweenManager")
        .fn<&TweenManager::Instance>("Instance")
        .fn<&TweenManager::init>("init")
        .fn<[](TweenManager& self, engine::Node* node, TweenProperty property, float from, float to, float duration, int easing) {
            return engine::Shared<NodeTweener>{self.tweenFromTo(node, property, from, to, duration, easing)};
        }>("tweenFromTo")
        .fn<[](TweenManager& self, engine::Node* node, engine::Vec2 from, engine::Vec2 to, float duration, int easing) {
            return engine::Shared<NodeTweener>{self.tweenPosFromTo(node, from, to, duration, easing)};
        }>("tweenPosFromTo")
        .fn<[](TweenManager& self, engine::Node* node, engine::Vec3 from, engine::Vec3 to, float duration, int easing) {
            return engine::Shared<NodeTweener>{self.tweenPos3FromTo(node, from, to, duration, easing)};
        }>("tweenPos3FromTo")
        .fn<&TweenManager::killTween>("killTween")
        .fn<&TweenManager::flushCahche>("flushCahche")
        .fn<&TweenManager::process>("process");

} // namespace varn
