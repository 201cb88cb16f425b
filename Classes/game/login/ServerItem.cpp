/*
 * Shows one server as a row of a grid and turns a tap on it into an event. setData keeps a copy of
 * the server, writes its name and picks the badge; onBtn1 later passes the copy's id to pick,
 * which dispatches it as a number.
 */
#include "game/login/ServerItem.h"

#include "game/core/base/StringUtil.h"
#include "game/core/event/ResponderManager.h"
#include "game/login/LoginEvents.h"

namespace varn {

bool ServerItem::init()
{
    if (!loadLayout("csd/login/login_serverlist_item.csb")) return false;
    root().click("btn_1", &ServerItem::onBtn1);
    for (const char* part : {"btn_1", "size"}) DisplayUtil::setSwallowTouches(m_pCSBNode, part, false);
    return true;
}

void ServerItem::setData(const ServerData& server)
{
    m_data = server;
    root().plain("txt_name", server.name);
    showState(root(), server.state);
}

// A layout need not have a badge for every state that a server may be in.
void ServerItem::showState(const PanelPart& badges, const std::string& state)
{
    constexpr std::string_view kBadge = "txt_statue_";
    if (!badges.node()) return;
    // With the state "2" the child "txt_statue_2" is shown and other children with the prefix are
    // hidden; children without the prefix are left alone.
    for (engine::Node* child : badges.node()->children())
        if (child->name().starts_with(kBadge)) child->setVisible(child->name().substr(kBadge.size()) == state);
}

void ServerItem::pick(engine::Widget* button, const std::string& serverId)
{
    if (DisplayUtil::ClickCheck(button)) ResponderManager::dispatch(Event::ServerPicked, StringUtil::ParseInt(serverId));
}

} // namespace varn
