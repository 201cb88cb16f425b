// Runs the tweens of nodes, a step a frame. A tween starts in the frame after it was made.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/node/Tweener.h"

#include <vector>

namespace varn {

class TweenManager : public Singleton<TweenManager>, public IProcess {
public:
    TweenManager() { ProcessManager::add(this); }
    // Made on first use, also while the launcher runs and there are no processes yet; the game takes it over later.
    static TweenManager* Instance();
    bool init() { return true; }

    // The curve is one of engine::Ease. The caller may set callbacks and a name.
    NodeTweener* tweenFromTo(engine::Node* node, TweenProperty property, float from, float to, float duration, int easing);
    NodeTweener* tweenPosFromTo(engine::Node* node, const engine::Vec2& from, const engine::Vec2& to, float duration, int easing);
    NodeTweener* tweenPos3FromTo(engine::Node* node, const engine::Vec3& from, const engine::Vec3& to, float duration, int easing);
    // Stops all tweens of the node, those made in this frame too.
    void killTween(engine::Node* node, bool jumpToEnd);

    // Makes the new tweens active.
    void flushCahche();
    void process(float dt) override;

private:
    using Tweens = std::vector<engine::RefPtr<Tweener>>;
    NodeTweener* begin(engine::Node* node);

    Tweens m_active;
    Tweens m_pending;
};

} // namespace varn
