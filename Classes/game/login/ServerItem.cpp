#include "game/login/ServerItem.h"

#include "game/core/audio/AudioManager.h"
#include "game/core/base/StringUtil.h"
#include "game/core/event/ResponderManager.h"
#include "game/login/LoginEvents.h"

namespace varn {

namespace {

constexpr float kTapDistance = 8;
constexpr int kHighestState = 4;

} // namespace

bool ServerItem::init()
{
    if (!loadLayout("csd/login/login_serverlist_item.csb")) return false;
    root().click("btn_1", &ServerItem::onBtn1);
    // The list scrolls under them.
    for (const char* part : {"btn_1", "size"}) DisplayUtil::setSwallowTouches(m_pCSBNode, part, false);
    return true;
}

void ServerItem::setData(const ServerData& server)
{
    m_data = server;
    root().plain("txt_name", server.name);
    for (int state = 0; state <= kHighestState; ++state) root().visible(StringUtil::Format("txt_statue_%d", state), false);
    root().visible("txt_statue_" + server.state, true);
}

void ServerItem::pick(engine::Widget* button, const std::string& serverId)
{
    AudioManager::playConfirmBtn();
    if (DisplayUtil::ClickCheck(button, kTapDistance)) ResponderManager::dispatch(Event::ServerPicked, StringUtil::ParseInt(serverId));
}

} // namespace varn
