#include "game/league/guild/GuildPlayerSearchTab.h"

#include "game/league/guild/GuildUtil.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/CutText.h"
#include "game/ui/PanelKit.h"

#include <league.fwd.h>
#include <league.pb.h>
#include <shared.pb.h>

#include <algorithm>

namespace varn {

namespace {

constexpr const char* kRow = "csd/guild/guild_item_player.csb";

GuildMemberData rowFor(const msg::DHuman& player)
{
    msg::DLeagueMember member;
    member.set_id(player.id());
    member.set_name(player.name());
    member.set_level(player.level());
    member.set_medal(player.medals());
    member.set_imageid(player.imageid());
    member.set_localetype(player.localetype());
    member.set_role(player.unionrole());
    member.set_exploit(player.unionid());
    GuildMemberData record(member);
    record.leagueName = player.unionname();
    return record;
}

} // namespace

bool GuildSearchPlayerItem::init()
{
    if (!loadLayout(kRow, {"size"})) return false;
    root().tap("btn_info", &GuildSearchPlayerItem::onGet);
    return true;
}

void GuildSearchPlayerItem::setData(const GuildMemberData& record)
{
    m_data = record;
    const msg::DLeagueMember& player = *record.getData();
    GuildUtil::showPlayer(root(), player.localetype(), player.imageid(), player.name(), player.level());
    showCut(root(), "txt_desc", record.leagueName);
    root().plain("icon_honor.txt_num", std::to_string(player.medal()));
}

void GuildSearchPlayerItem::onGet() { raiseMemberTapped(root(), m_data); }

PANEL(GuildPlayerSearchTab, "csd/guild/guild_player_search.csb")
{
    m_list = makeRecycleGrid<GuildPlayerList>(listPlace(), guildRowSize(kRow));
    GuildUtil::typeInto(content, "txt_input", GuildConstant::SearchLength, {.fontSize = 20, .startsEmpty = true});
    content.title("btn_search", "guild_node_friend");
    content.click("btn_search", &GuildPlayerSearchTab::onSearchClick, MsgId::CSSearchPlayer);
    listen(Event::SCSearchPlayer, &GuildPlayerSearchTab::onFound);
}

void GuildPlayerSearchTab::onSearchClick()
{
    if (m_list) m_list->scrollToFirst();
    const std::string name = GuildUtil::textOf(content(), "txt_input");
    if (name.empty()) notify("guild_search_empty_input_playername");
    else LeagueCSHelper::CSSearchPlayer(name);
}

void GuildPlayerSearchTab::onFound(const msg::SCSearchPlayer* message)
{
    m_found.clear();
    for (const msg::DHuman& player : message->player()) m_found.push_back(rowFor(player));
    content().visible("txt_hint", false);
    content().visible("txt_nothing", m_found.empty());
    show();
}

bool GuildPlayerSearchTab::compairFunc(const GuildMemberData& one, const GuildMemberData& other)
{
    return one.getData()->level() > other.getData()->level();
}

void GuildPlayerSearchTab::updateView()
{
    std::ranges::stable_sort(m_found, compairFunc);
    if (m_list) m_list->setDatas(m_found);
}

} // namespace varn
