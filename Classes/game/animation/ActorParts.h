// The parts of an actor that are more than a frame animation: one that knows the points on its sequence, and one that
// chooses its sequence by action and direction.
#pragma once

#include "game/animation/AnimationData.h"
#include "game/animation/FAnimation.h"

namespace varn {

class ActorSingleAnimation final : public AnimationItemInterface {
public:
    // Its frame animation becomes a child of the parent.
    ActorSingleAnimation(engine::Node& parent, int processType, const std::string& blendName = "");
    ~ActorSingleAnimation() override;

    // Without such a record nothing is played.
    void play(const std::string& asaId, int loops, bool keepFrame);
    const ActorSingleAnimationData* record() const { return m_record; }
    FAnimation* getFAnimation() override { return m_animation; }

private:
    engine::RefPtr<FAnimation> m_animation;
    const ActorSingleAnimationData* m_record = nullptr;
};

class ActorCompositeAnimation final : public AnimationItemInterface {
public:
    // realAction: the one whose drawing was shown for it.
    using Callback = std::function<void(int action, int realAction)>;

    // Its frame animation, bind node and child points become children of the parent.
    ActorCompositeAnimation(engine::Node& parent, int processType, const std::string& name);
    ~ActorCompositeAnimation() override;

    void setData(const ActorCompositeAnimationData* record);
    int32_t flags() const { return m_record ? m_record->flags : 0; }
    void setCompleteCallback(Callback callback) { m_completeCallback = std::move(callback); }

    // An action without a drawing is shown by another: an attack by the first attack, all others by idling.
    int getRealAction(int action) const;
    // The same drawing runs on; another direction of it goes on at the same frame. outAngle: the direction that is drawn.
    // keep: the same drawing is left alone even when it has finished.
    void play(int action, float angle, float& outAngle, bool keep);
    void play(int action, float angle, bool keep);

    // While it shows an action without end, a request for that action does nothing but choose the direction.
    bool isLooping(int action)
    {
        return action == m_action && action == m_choice.action && m_shown && m_choice.loops == FAnimation::kEndless && !m_mustRestart &&
               getFAnimation()->isEndless();
    }
    // Of a part that loops.
    int32_t directionMode() const { return m_choice.item->direction; }
    int32_t direction() const { return m_direction; }

    // Of any action, in the direction that is shown; may be null.
    const ActorSingleAnimationData* getASAData(int action) const;
    // Null while a bare sequence is played.
    const ActorSingleAnimationData* playedASAData() const { return m_playedSingle; }
    // Where the next part hangs; null while the drawing has no such point.
    engine::Node* getBindPoint() const { return m_hasBindNode ? m_bindNode.get() : nullptr; }
    const std::vector<engine::RefPtr<engine::Node>>& getChildrenPoints() const { return m_childPoints; }

    FAnimation* getFAnimation() override { return m_single.getFAnimation(); }
    bool isInProcess() override { return getFAnimation()->isInProcess(); }
    void onAAComplete(const std::string& id, int loops) override;

private:
    using Item = ActorCompositeAnimationItemData;
    struct Drawing;
    class Drawings;
    // What an action comes to in this record.
    struct Choice {
        int action = ActorAction::Keep;
        const Item* item = nullptr;
        int loops = 0;
    };

    const Item* itemOf(int action) const;
    Choice choose(int action) const;
    void restart(Drawing& drawing);
    void placeAttachments(const ActorSingleAnimationData* points);
    engine::Node* addAttachment(int z);

    const ActorCompositeAnimationData* m_record = nullptr;
    Choice m_choice;
    engine::RefPtr<Drawings> m_drawings;
    const Drawing* m_shown = nullptr;
    const ActorSingleAnimationData* m_playedSingle = nullptr;
    int m_action = ActorAction::Keep;
    int m_realAction = ActorAction::Keep;
    int m_direction = -1;
    bool m_mustRestart = true;
    bool m_hasBindNode = false;
    ActorSingleAnimation m_single;
    engine::Node& m_parent;
    engine::RefPtr<engine::Node> m_bindNode;
    std::vector<engine::RefPtr<engine::Node>> m_childPoints;
    Callback m_completeCallback;
};

} // namespace varn
