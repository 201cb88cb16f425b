/*
 * Shows a layout with one button for each row of kPanels; a click makes that row's panel, hangs it
 * in the layout and slides it into place.
 */
#include "game/animation/editor/AnimationEditor.h"

#include "game/animation/editor/ActorAnimationControl.h"
#include "game/animation/editor/ActorAnimationTestControl.h"
#include "game/animation/editor/ActorCompositeAniControl.h"
#include "game/animation/editor/ActorSingleAniControl.h"
#include "game/animation/editor/FrameAnimationControl.h"
#include "game/core/layer/ViewSizeManager.h"

namespace varn {

namespace {

// Gives the makers of all panel classes one function type, so that a constant table can hold their
// addresses.
template <class Panel>
engine::Node* make()
{
    return engine::make<Panel>();
}

constexpr std::pair<const char*, engine::Node* (*)()> kPanels[] = {
    // button, panel
    {"btn_fa", make<FrameAnimationControl>},  {"btn_asa", make<ActorSingleAniControl>},         {"btn_aca", make<ActorCompositeAniControl>},
    {"btn_aae", make<ActorAnimationControl>}, {"btn_aa_test", make<ActorAnimationTestControl>},
};

} // namespace

bool AnimationEditor::init()
{
    m_layout = DisplayUtil::CsbnodeByName("csd/ani/AnimationEditor.csb");
    if (!Layer::init() || !m_layout) return false;
    addChild(m_layout);
    ViewSizeManager::DoLayout(m_layout);
    for (const auto& [button, makePanel] : kPanels)
        DisplayUtil::AddClickEventListener(m_layout, button, [this, makePanel](engine::Widget*) { open(makePanel()); });
    return true;
}

void AnimationEditor::open(engine::Node* panel)
{
    // Without a panel there is nothing to attach, and the screen stays as it is.
    if (!panel) return;
    DisplayUtil::AddChildToNode(m_layout, "node_control", panel);
    // The start must be set before moveTo, which slides the panel from there to the origin of its
    // parent.
    panel->setPosition(AEPanel::kOutside);
    AEPanel::moveTo(*panel, {});
}

} // namespace varn
