#include "game/ui/PanelModule.h"

namespace varn {

bool PanelModule::init()
{
    if (!GameLayer::init() || !loadLayout(layoutPath())) return false;
    if (hasStandardFrame()) {
        doNormalPanelInit();
    } else {
        m_pContentNode = getContentNode("node_content");
        setAdapt();
    }
    build({*this, m_pCSBNode}, {*this, m_pBgNode}, {*this, m_pContentNode});
    return true;
}

void PanelModule::show()
{
    ResponderManager::add(this);
    if (m_pContentNode) m_pContentNode->setVisible(true);
    playNormaPanelFadeInAni();
}

void PanelModule::remove()
{
    unscheduleUpdate();
    if (m_pContentNode) m_pContentNode->setVisible(false);
    playNormaPanelFadeOutAni(true);
}

void PanelModule::listResponder()
{
    m_ids.clear();
    for (const auto& [id, handler] : m_listeners) m_ids.push_back(id);
}

void PanelModule::handleResponder(int id, const EventArgs& args)
{
    const auto it = m_listeners.find(id);
    if (it == m_listeners.end()) return;
    const auto handler = it->second;
    const engine::RefPtr<engine::Object> held = this;
    handler(args);
}

} // namespace varn
