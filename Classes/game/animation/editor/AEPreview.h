// How the editor shows parts of actors, from the files of its store. What cannot be read leaves what was shown before.
#pragma once

#include "engine/base/Events.h"
#include "engine/node/Sprite.h"
#include "game/animation/AnimationData.h"

namespace varn {

class FrameAnimation;

class AEPreview : public engine::Node {
protected:
    // Plays m_sequence; it starts anew only when that has changed.
    void play();

    FrameAnimationData m_sequence;
    engine::WeakPtr<FrameAnimation> m_animation;
};

// One item of a composite, with its points.
class ACAActor : public AEPreview {
public:
    ENGINE_CREATE(ACAActor)
    void setData(const ActorCompositeAnimationItemData& item);
    void setDirection(float angle);

private:
    void resetFAData(const std::string& id);

    ActorCompositeAnimationItemData m_item;
    ActorSingleAnimationData m_single;
    std::vector<engine::RefPtr<engine::Sprite>> m_points;
};

// One part of an actor, with a marker on its origin by which it is picked.
class AAActor : public AEPreview {
public:
    ENGINE_CREATE(AAActor)
    bool init() override;
    void setData(const ActorAnimationItemData& part);
    void setAction(int action);
    void setDirection(float angle);
    void setSelected(bool selected);
    bool isPickedBy(engine::Touch* touch) const;
    bool hasBindPoint() const { return m_hasBindPoint; }
    // False when it has no bind point.
    bool addActor2ParentPoint(engine::Node* node, int z);
    bool carries(const engine::Node* node) const { return node->parent() == m_bindNode; }

private:
    void resetFAData();

    ActorAnimationItemData m_part;
    int m_action = 0;
    float m_angle = 0;
    engine::RefPtr<engine::Sprite> m_origin;
    // Stays, at the origin, while the shown picture has no bind point: what hangs on it must not vanish with a turn.
    engine::RefPtr<engine::Node> m_bindNode;
    bool m_hasBindPoint = false;
};

} // namespace varn
