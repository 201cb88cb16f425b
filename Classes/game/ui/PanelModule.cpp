#include "game/ui/PanelModule.h"

#include "engine/base/Format.h"

namespace varn {

template <class Base>
bool PanelOn<Base>::init()
{
    if (!GameLayer::init() || !this->loadLayout(layoutPath())) return false;
    if (hasStandardFrame()) {
        this->doNormalPanelInit();
    } else {
        this->m_pContentNode = root().node("node_content");
        this->setAdapt();
    }
    build(root(), bg(), content());
    return true;
}

template <class Base>
void PanelOn<Base>::show()
{
    ResponderManager::add(this);
    if (engine::Node* node = content().node()) node->setVisible(true);
    this->playNormaPanelFadeInAni();
}

template <class Base>
void PanelOn<Base>::remove()
{
    this->unscheduleUpdate();
    if (engine::Node* node = content().node()) node->setVisible(false);
    this->playNormaPanelFadeOutAni(true);
}

template <class Base>
void PanelOn<Base>::listResponder()
{
    this->m_ids.clear();
    for (const auto& [id, handler] : m_listeners) this->m_ids.push_back(id);
}

template <class Base>
void PanelOn<Base>::handleResponder(int id, const EventArgs& args)
{
    const auto it = m_listeners.find(id);
    if (it == m_listeners.end() || this->hasLeft()) return;
    const auto handler = it->second;
    const engine::RefPtr<engine::Object> held = this;
    handler(args);
}

template class PanelOn<BaseUIModule>;
template class PanelOn<BaseTabsUIModule>;

bool TabsPanelModule::init()
{
    if (!PanelOn::init()) return false;
    initTabs();
    for (int tab = m_nFirstTab; tab <= m_nLastTab; ++tab) {
        if (tab == m_nTabIndex) continue;
        setTabSelected(tab, false);
        if (engine::Node* page = getTabView(tab)) page->setVisible(false);
    }
    return true;
}

void TabsPanelModule::show()
{
    PanelOn::show();
    if (m_nTabIndex == 0) showTab(m_nFirstTab);
    else updateView();
}

engine::Node* TabsPanelModule::getTabView(int tab) { return content().node(engine::format("page_%d", tab)); }

} // namespace varn
