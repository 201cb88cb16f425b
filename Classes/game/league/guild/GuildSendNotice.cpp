#include "game/league/guild/GuildSendNotice.h"

#include "game/config/ModuleId.h"
#include "game/league/guild/GuildUtil.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/PanelKit.h"

#include <league.fwd.h>

namespace varn {

MODULE(GuildSendNotice, ModuleId::GuildSendNotice)

PANEL(GuildSendNotice, "csd/guild/guild_send_notice.csb")
{
    GuildUtil::typeInto(content, "txt_content", GuildConstant::NoticeLength, {.fontSize = 20});
    content.click("btn_send", &GuildSendNotice::onSearchClick, MsgId::CSSendNotice);
    content.click("btn_cancel", &GuildSendNotice::onCanleClick);
    bg.text("node_content.txt_title", "guild_notice_title");
    for (const char* path : {"node_content.btn_close", "panel_close_self"}) bg.click(path, &GuildSendNotice::onCanleClick);
    // The title closes it too, and a text takes no touch by itself.
    if (engine::Node* title = bg.node("node_content.txt_title")) {
        auto* area = engine::Widget::create();
        area->setAnchor({0, 0});
        area->setContentSize(title->contentSize());
        area->setTouchEnabled(true);
        area->setName("panel_title");
        title->addChild(area);
        bg.click("node_content.txt_title.panel_title", &GuildSendNotice::onCanleClick);
    }
}

void GuildSendNotice::show()
{
    PanelModule::show();
    content().plain("txt_content", {});
}

void GuildSendNotice::onSearchClick()
{
    const std::string notice = GuildUtil::textOf(content(), "txt_content");
    if (notice.empty()) return notify("league_notice_not_send");
    LeagueCSHelper::CSSendNotice(notice);
    remove();
}

} // namespace varn
