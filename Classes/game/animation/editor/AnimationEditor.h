// The developers' tool for the records of actors; it stands in place of the first screen. Each of its buttons slides
// in a panel of its own: one for each kind of record, and one that plays an actor as the game does.
#pragma once

#include "engine/node/Layer.h"
#include "game/animation/editor/AEDataManager.h"

namespace varn {

class AnimationEditor : public engine::Layer {
public:
    ENGINE_CREATE(AnimationEditor)
    bool init() override;

private:
    void open(engine::Node* panel);

    AEDataManager m_store;
    engine::WeakPtr<engine::Node> m_layout;
};

} // namespace varn
