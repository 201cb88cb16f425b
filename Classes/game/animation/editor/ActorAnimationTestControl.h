// The editor's panel that plays an actor as the game does, from the banks; only the drawn hot spot is that of the editor's
// file. A touch turns the actor, and tells whether it has met him.
#pragma once

#include "engine/node/Shapes.h"
#include "game/animation/ActorAnimation.h"
#include "game/animation/editor/AEPanel.h"

namespace varn {

class ActorAnimationTestControl : public AEPanel {
public:
    bool init() override;

private:
    const std::string& recordId() const override { return m_record.id; }
    void refresh(float) override { mark("btn_edit", statusOfId() == EditStatus::Differs); }
    void onEdit();
    bool turnTo(engine::Touch* touch);

    ActorAnimationData m_record;
    engine::WeakPtr<ActorAnimation> m_actor;
    engine::RefPtr<engine::DrawNode> m_hotSpot;
    int m_action = -1;
    bool m_bulletTest = false;
};

} // namespace varn
