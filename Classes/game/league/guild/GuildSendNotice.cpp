#include "game/league/guild/GuildSendNotice.h"

#include "game/core/audio/AudioManager.h"
#include "game/league/guild/GuildUtil.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/PanelKit.h"

namespace varn {

MODULE(GuildSendNotice, ModuleId::GuildSendNotice)

PANEL(GuildSendNotice, "csd/guild/guild_send_notice.csb")
{
    GuildUtil::typeInto(content, "txt_content", GuildConstant::NoticeLength, 20);
    content.click("btn_send", &GuildSendNotice::onSearchClick);
    content.click("btn_cancel", &GuildSendNotice::onCanleClick);
    bg.text("node_content.txt_title", "guild_notice_title");
    DisplayUtil::setWidgetTouchEnable(bg.node(), "node_content.txt_title", true);
    for (const char* path : {"node_content.btn_close", "node_content.txt_title", "panel_close_self"})
        bg.click(path, &GuildSendNotice::onCanleClick);
}

void GuildSendNotice::show()
{
    PanelModule::show();
    content().plain("txt_content", {});
}

void GuildSendNotice::onSearchClick()
{
    AudioManager::playConfirmBtn();
    const std::string notice = GuildUtil::textOf(content(), "txt_content");
    if (notice.empty()) return notify("league_notice_not_send");
    LeagueCSHelper::CSSendNotice(notice);
    remove();
}

} // namespace varn
