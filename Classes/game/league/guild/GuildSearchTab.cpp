#include "game/league/guild/GuildSearchTab.h"

#include "game/config/ModuleId.h"
#include "game/league/guild/GuildUtil.h"
#include "game/model/ModelEvents.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/CutText.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <league.fwd.h>
#include <league.pb.h>
#include <shared.pb.h>

namespace varn {

namespace {

constexpr const char *kPlainRow = "csd/guild/guild_item_team_recommend.csb", *kAdvertisedRow = "csd/guild/guild_item_team.csb";

} // namespace

bool GuildSearchItem::init()
{
    m_advertised = DisplayUtil::CsbnodeByName(kAdvertisedRow);
    if (!m_advertised || !loadLayout(kPlainRow, {"size"})) return false;
    addChild(m_advertised);
    m_advertised->setVisible(false);
    for (const PanelPart& row : {root(), PanelPart(*this, m_advertised)}) {
        row.tap("btn_info", LeagueCSHelper::CSGetLeagueInfo, MsgId::CSGetLeagueInfo, [this] { return m_data.id(); });
        for (const char* path : {"size", "bg"}) DisplayUtil::setSwallowTouches(row.node(), path, false);
    }
    return true;
}

void GuildSearchItem::setData(const GuildData& record)
{
    m_data = record;
    if (!record.getData() || !m_pCSBNode || !m_advertised) return;
    const msg::DLeague& league = *record.getData();
    const msg::DLeagueAdvetisement* advertisement = GuildModel::Instance()->getAdvertisement(league.id());
    m_advertised->setVisible(advertisement != nullptr);
    m_pCSBNode->setVisible(!advertisement);

    const PanelPart row(*this, advertisement ? m_advertised : m_pCSBNode);
    row.image("img_flag", countryFlag(league.localetype()));
    showLeagueFlag(row, "guild_flag", league.flag());
    showCut(row, "txt_name", league.name());
    row.format("txt_desc", "guild_member_desc", league.memberamount(), league.membertotalamount());
    row.plain("icon_honor.txt_num", std::to_string(league.powervalue()));
    if (advertisement) showCut(row, "txt_desc_0", LangManager::Instance()->getFormatStr("guild_recommend", advertisement->content()));
}

PANEL(GuildSearchTab, "csd/guild/guild_search.csb")
{
    m_list = makeRecycleGrid<GuildSearchList>(listPlace(tabName()), guildRowSize(kAdvertisedRow));
    GuildUtil::typeInto(content, "txt_input", GuildConstant::SearchLength, {.fontSize = 20, .startsEmpty = true});
    content.title("btn_search", "guild_node_guild_2_tab_2");
    content.text("txt_guild_name", "guild_name");
    content.click("btn_search", &GuildSearchTab::onSearchClick, MsgId::CSSearchLeague);
    content.click("btn_1", [] { ModuleManager::Instance()->showModule(ModuleId::GuildRecommend); });
    listen(Event::LeagueListChanged, [this] { show(); });
}

void GuildSearchTab::updateView()
{
    const GuildModel::Leagues found = GuildModel::Instance()->getGuildList();
    showLeagues(found.empty() ? GuildModel::Instance()->getGuildListPush() : found);
    content().visible("btn_1", GuildUtil::isOfficer());
}

void GuildSearchTab::showLeagues(const GuildModel::Leagues& leagues)
{
    std::vector<GuildData> records;
    for (const auto& league : leagues) records.emplace_back(*league);
    if (m_list) m_list->setDatas(std::move(records));
    content().visible("txt_nothing", leagues.empty());
}

void GuildSearchTab::onSearchClick()
{
    if (m_list) m_list->scrollToFirst();
    if (const std::string name = GuildUtil::textOf(content(), "txt_input"); !name.empty()) return LeagueCSHelper::CSSearchLeague(name);
    showLeagues(GuildModel::Instance()->getGuildListPush());
    notify("guild_search_empty_input_name");
}

} // namespace varn
