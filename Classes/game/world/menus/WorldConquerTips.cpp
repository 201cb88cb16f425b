/*
 * Opens a small tips panel that a tap closes and that can be moved to a given node.
 */
#include "game/world/menus/WorldConquerTips.h"

#include "game/config/ModuleId.h"
#include "game/ui/touch/TouchArea.h"

namespace varn {

MODULE(WorldConquerTips, ModuleId::WorldConquerTips)
PANEL(WorldConquerTips, "csd/world/world_city_menu_conquer_tips.csb")
{
    addTouchArea(*this).onClick([this](auto...) { remove(); });
    root.click("panel_close_self", [this] { remove(); });
}

void WorldConquerTips::setContentPos(engine::Node* at)
{
    // World coordinates link the two nodes, whose parents may differ.
    if (engine::Node* node = content().node(); node && at) node->setPosition(node->parent()->toNode(at->toWorld({})));
}

} // namespace varn
