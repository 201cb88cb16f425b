#include "game/league/guild/GuildSelectIconModule.h"

#include "game/config/ConfUnionFlag.h"
#include "game/config/ModuleId.h"
#include "game/league/LeagueEvents.h"
#include "game/model/GuildModel.h"
#include "game/ui/PanelKit.h"

namespace varn {

bool GuildIconItem::init()
{
    m_fWidth = 128;
    m_fHeight = 84;
    if (!loadLayout("csd/guild/guild_flag_item.csb", {"node_content.size"})) return false;
    root().tap("node_content.btn_1", &GuildIconItem::onBtn1);
    DisplayUtil::setSwallowTouches(m_pCSBNode, "node_content.img_photo", false);
    mark(false);
    m_events.listen(Event::FlagPicked, [this](const std::string& icon) { mark(icon == m_data); });
    return true;
}

void GuildIconItem::setData(const std::string& icon)
{
    m_data = icon;
    root().image("node_content.img_photo", icon);
    if (icon != GuildModel::Instance()->getSelectedFlagIcon()) return;
    mark(true);
    ResponderManager::dispatch(Event::FlagPicked, m_data);
}

void GuildIconItem::mark(bool chosen)
{
    for (const char* path : {"node_content.txtbg", "node_content.txt", "node_content.img_selected"}) root().visible(path, chosen);
}

void GuildIconItem::onBtn1() { ResponderManager::dispatch(Event::FlagPicked, m_data); }

MODULE(GuildSelectIconModule, ModuleId::GuildSelectIcon)

PANEL(GuildSelectIconModule, "csd/guild/guild_flag_view.csb")
{
    constexpr int kColumns = 4, kPlaces = 10;
    m_grid = makeFlowGrid<GuildIconGrid>(content.find<engine::ScrollView>("scroll"), kColumns);
    bg.text("node_content.txt_title", "guild_flag_title");
    bindCloseButtons();
    content.click("btn_1", &GuildSelectIconModule::onBtn);
    for (int place = 1; place <= kPlaces; ++place) {
        // Without turning grey.
        DisplayUtil::SetButtonEnabled(content.node(), engine::format("scroll.btn_%d", place), false, true);
        if (place > 1) content.visible(engine::format("scroll.lock_%d", place), true);
    }
    listen(Event::FlagPicked, [this](const std::string& icon) { m_chosen = icon; });
    onShown(&GuildSelectIconModule::updateView);
}

void GuildSelectIconModule::updateView()
{
    std::vector<std::string> icons;
    for (const auto& [sn, row] : ConfUnionFlag::m_rows) icons.push_back(row.flagIcon);
    if (m_grid) m_grid->setDatas(icons);
}

void GuildSelectIconModule::onBtn()
{
    ResponderManager::dispatch(Event::FlagConfirmed, m_chosen);
    remove();
}

} // namespace varn
