/*
 * Runs the league window: it picks a page for the current tab and for whether the player is in a
 * league, has the scripts make and refresh it, and keeps the tab buttons, title and member menu in
 * step. Events from the models and the server end in updateView or in a narrower refresh. Pages
 * are cached by tab in m_pages, so a change of league has to drop those whose class depends on it.
 */
#include "game/league/guild/GuildModule.h"

#include "engine/base/Log.h"
#include "game/league/LeagueEvents.h"
#include "game/league/guild/GuildInfoTab.h"
#include "game/league/guild/GuildUtil.h"
#include "game/model/GuildModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <league.pb.h>

namespace varn {

namespace {

// clang-format off
constexpr struct { const char *withoutLeague, *inLeague; } kPages[] = {
    {"GuildCreateTab",       "GuildInfoTab"},
    {"GuildSearchTab",       "GuildSearchTab"},
    {"GuildMsgTab",          "GuildMsgTab"},
    {"GuildInfoTab",         "GuildPromptlyDirectedInfoTab"},
    {"GuildPlayerSearchTab", "GuildPlayerSearchTab"},
    {"GuildInfoTabOther",    "GuildInfoTabOther"},
    {"GuildEditTab",         "GuildEditTab"},
};
// clang-format on

bool hasButton(int tab) { return tab <= GuildModule::Messages || tab == GuildModule::Players; }
// Guards the index into kPages and m_pages; the window may be open before a tab is chosen.
bool isTab(int tab) { return tab >= GuildModule::Home && tab <= GuildModule::Edit; }

// Only for a valid tab. Tabs count from 1 and rows from 0: Table, which is 4, reads the fourth row
// and gives GuildPromptlyDirectedInfoTab in a league, GuildInfoTab without one.
std::string pageName(int tab)
{
    const auto& page = kPages[tab - GuildModule::Home];
    return GuildUtil::isInLeague() ? page.inLeague : page.withoutLeague;
}

// Home gives guild_node_guild_2_tab_1 in a league and guild_node_guild_1_tab_1 without one.
std::string captionKey(int tab) { return engine::format("guild_node_guild_%d_tab_%d", GuildUtil::isInLeague() ? 2 : 1, tab); }

} // namespace

MODULE(GuildModule, ModuleId::Guild)

PANEL(GuildModule, "csd/guild/guild_view.csb")
{
    engine::log("GuildModule::init");
    m_nLastTab = Edit;
    setTitle(LangManager::Instance()->getStr("currency_15"));
    initTabs();
    m_menu = engine::make<GuildInfoTipModule>();
    if (m_menu) addChild(m_menu);

    listen(Event::OwnLeagueChanged, &GuildModule::onLeagueNews);
    listen(Event::LeagueMembersChanged, &GuildModule::onLeagueNews);
    listen(Event::LeagueMessagesChanged, &GuildModule::onLeagueNews);
    listen(Event::PlayerDataChanged, &GuildModule::onPlayerChanged);
    listen(Event::SCGetLeagueInfo, &GuildModule::onOtherLeague);
    listen(Event::MemberTapped, &GuildModule::onMemberTapped);
}

GuildModule* GuildModule::shown() { return ModuleManager::Instance()->get<GuildModule>(ModuleId::Guild); }

void GuildModule::turnTo(Tab tab)
{
    if (GuildModule* window = shown()) window->showTab(tab);
}

// The answer chooses the first tab, unless whoever opens the window does.
void GuildModule::show()
{
    PanelOn::show();
    LeagueCSHelper::CSInitLeagueInfo();
    LeagueCSHelper::CSPushLeague();
}

// The pages are put to rest first, while the window is still up.
void GuildModule::remove()
{
    restPages();
    PanelOn::remove();
}

// A page without a button goes back to the one that led to it: from the form for changes, opened
// on the own card, m_lastButton is still Home. True tells the caller that the step is done.
bool GuildModule::goBack()
{
    if (hasButton(m_nTabIndex)) return PanelOn::goBack();
    pressTab(m_lastButton);
    return true;
}

// ---- Tabs

void GuildModule::initTabs()
{
    m_sTabPath = "node_bg.node_content.tab%d";
    bg().click("node_content.tab1", &GuildModule::onTab1);
    bg().click("node_content.tab2", &GuildModule::onTab2);
    bg().click("node_content.tab3", &GuildModule::onTab3);
    bg().click("node_content.tab4", &GuildModule::onBtnSearchPlayer);
    bg().text("node_content.tab4.txt", "guild_node_friend");
    for (const int tab : {Home, Leagues, Messages}) bg().text(engine::format("node_content.tab%d.txt", tab), captionKey(tab));
}

// Makes a page at its first use by the function registered under its class name. It is added to
// the content only if the script has not given it a parent already. A page that has been destroyed
// meanwhile reads as null here and is made again.
engine::Node* GuildModule::getTabView(int tab)
{
    if (!isTab(tab)) return nullptr;
    if (m_pages[tab]) return m_pages[tab];
    engine::Node* page = push2LuaCallback(pageName(tab));
    if (page && !page->parent()) DisplayUtil::AddChild(m_pContentNode, page);
    m_pages[tab] = page;
    return page;
}

void GuildModule::restPages()
{
    for (const auto& page : m_pages)
        if (auto* module = dynamic_cast<BaseUIModule*>(page.get())) module->remove();
}

// For the own card this calls GuildInfoTab_updateView.
void GuildModule::refresh(const GuildTab& page) const { push2Lua(std::string(page.tabName()) + "_updateView"); }

// Without a valid tab it only chooses one: the own league for a member, the list of leagues for
// others.
void GuildModule::updateView()
{
    restPages();
    updateTabButtons();
    if (!isTab(m_nTabIndex)) return showTab(GuildUtil::isInLeague() ? Home : Leagues);
    if (hasButton(m_nTabIndex)) m_lastButton = m_nTabIndex;
    updateTitle();
    // After updateTabButtons, which has read the notice for this round; the other way about, the
    // marks would be gone before the player sees them.
    if (m_nTabIndex == Messages) GuildModel::Instance()->saveNotice(false);
    // Another league's page is filled when that league arrives.
    const auto* page = dynamic_cast<GuildTab*>(m_pages[m_nTabIndex].get());
    // The names are compared because a cached page may still be the one for the other state, in or
    // out of a league, until onPlayerChanged replaces it.
    if (page && m_nTabIndex != OtherLeague && page->tabName() == pageName(m_nTabIndex)) refresh(*page);
}

void GuildModule::updateTabButtons()
{
    const PanelPart tabs = bg().part("node_content");
    GuildModel& league = *GuildModel::Instance();
    for (const int tab : {Home, Leagues, Messages}) tabs.text(engine::format("tab%d.txt", tab), captionKey(tab));
    for (const char* mark : {"tab1.icon_notice", "tab2.icon_notice", "tab4.icon_notice"}) tabs.visible(mark, false);
    const bool waits = !GuildUtil::isInLeague() || league.hasNotice(); // an invitation does until it is answered
    // In a league with 3 messages and no new notice the count is 0; without a league it is 3
    // whether they are new or not.
    showCount(tabs.part("tab3.icon_notice"), waits ? std::ssize(league.getMsgInfos()) : 0);
    // The fourth button leads to the players, not to the fourth page.
    setTabSelected(Table, m_nTabIndex == Players);
    tabs.visible("node_guild_1", !GuildUtil::isInLeague());
    tabs.visible("node_guild_2", GuildUtil::isInLeague());
    if (m_nTabIndex == Messages)
        for (const char* mark : {"node_guild_1.tab1_3.icon_notice", "node_guild_2.tab1_3.icon_notice"})
            tabs.visible(mark, league.hasNotice());
    if (m_nTabIndex != Players) return;
    tabs.enabled("node_friend.tab2", false);
    for (const char* button : {"node_guild_1.tab1", "node_guild_2.tab1"}) tabs.enabled(button, true);
}

// The pages without a button keep the title of the one that led to them.
void GuildModule::updateTitle()
{
    if (m_nTabIndex <= Players)
        setTitle(LangManager::Instance()->getStr(m_nTabIndex == Players ? "guild_node_friend" : captionKey(m_nTabIndex)));
}

// ---- Events

// The form for changes is filled when it opens; after that it has what the player types.
void GuildModule::onLeagueNews()
{
    // A full update would refresh the form and write over what was typed.
    if (m_nTabIndex == Edit) updateTabButtons();
    else updateView();
}

// A late one does not take away a form that the player is filling in by now.
void GuildModule::onOtherLeague(const msg::SCGetLeagueInfo* message)
{
    if (m_nTabIndex == Edit || (m_nTabIndex == Home && !GuildUtil::isInLeague())) return;
    // Before the page is looked up, since showing the tab is what makes it. updateView leaves this
    // page out, so it is filled and refreshed by hand below.
    showTab(OtherLeague);
    auto* page = dynamic_cast<GuildInfoTabOther*>(m_pages[OtherLeague].get());
    if (!page) return;
    page->setLeague(*message);
    refresh(*page);
}

// parts is a set of flags. A change of role alone matters to the own card only, whose buttons
// depend on it. Joining or leaving touches the whole window: the data is asked for again and the
// menu closes, as its kind was chosen for the old state.
void GuildModule::onPlayerChanged(int32_t parts)
{
    if (!(parts & PlayerPart::League)) {
        if (parts & PlayerPart::LeagueRole && m_nTabIndex == Home) updateView();
        return;
    }
    LeagueCSHelper::CSInitLeagueInfo();
    if (m_menu) m_menu->remove();
    // Messages, Table, another league and the form for changes give way to Home; the players' page
    // reads the same in or out of a league and stays.
    if (m_nTabIndex >= Messages && m_nTabIndex != Players) showTab(Home);
    // These two are the rows of kPages whose columns differ. The slot is emptied before the page
    // leaves its parent, so getTabView makes the right class next time.
    for (const int tab : {Home, Table})
        if (engine::Node* page = std::exchange(m_pages[tab], nullptr)) page->removeFromParent();
    // The page on show has just been taken away, so its successor is made at once, for updateView
    // to refresh.
    if (m_nTabIndex == Home) getTabView(Home);
    updateView();
}

// Roles are compared by order, with the leader lowest and the plain member highest: a marshal on
// Home gets ForOfficer, a plain member ForMember. A role outside that range, and the tabs not
// named here, get the menu for strangers.
GuildInfoTipModule::Kind GuildModule::menuKind() const
{
    using Menu = GuildInfoTipModule;
    const GuildJob role = PlayerModel::Instance()->getHuman().unionrole();
    if (m_nTabIndex == Messages && !GuildUtil::isInLeague()) return Menu::OfInviter;
    if (m_nTabIndex == Players && GuildUtil::isInLeague()) return Menu::OfRecruit;
    if (m_nTabIndex != Home || role < GuildRole::Leader || role > GuildRole::Member) return Menu::OfStranger;
    return role == GuildRole::Leader ? Menu::ForLeader : role <= GuildRole::Marshal ? Menu::ForOfficer : Menu::ForMember;
}

void GuildModule::onMemberTapped(const GuildMemberData* member, const engine::Vec2& worldPoint)
{
    if (!m_menu || !member || !member->getData()) return;
    // Placed before it is shown, because show may still lift the menu to keep it on the screen.
    m_menu->setPosition(toNode(worldPoint));
    m_menu->show(menuKind(), *member->getData());
}

// Registers the class for the scripts while the program's statics are set up, before any window is
// made.
static const auto binding = withLuaFunctions(engine::ScriptClass<GuildModule>("varnmanual", "varn.GuildModule")).base<BaseTabsUIModule>();

} // namespace varn
