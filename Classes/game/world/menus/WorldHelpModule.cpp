/*
 * Shows a help panel of five pages; show() starts at the first, and updateView() makes visible
 * what m_page asks for.
 */
#include "game/world/menus/WorldHelpModule.h"

#include "game/config/ModuleId.h"
#include "game/ui/touch/TouchArea.h"

namespace varn {

MODULE(WorldHelpModule, ModuleId::WorldHelp)
PANEL(WorldHelpModule, "csd/tutorial/nguide_panel_world.csb")
{
    addTouchArea(*this).onClick([this](auto...) { close(); });
    bindCloseButtons();
    content.click("btn_next", &WorldHelpModule::onNext);
    ViewSizeManager::DoLayout(root.node());
}

void WorldHelpModule::show()
{
    PanelModule::show();
    m_page = 1;
    updateView();
}

void WorldHelpModule::onNext()
{
    ++m_page;
    updateView();
}

void WorldHelpModule::updateView()
{
    constexpr int kPages = 5;
    // A step past 5 starts again at 1.
    if (m_page < 1 || m_page > kPages) m_page = 1;
    for (int page = 1; page <= kPages; ++page) content().visible(engine::format("node_%d", page), page == m_page);
    // The last page has no button for going on.
    content().visible("btn_next", m_page != kPages);
}

} // namespace varn
