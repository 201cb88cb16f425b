/*
 * Runs the chat window: its tabs show the lines of the world, the league and private talks, gifts
 * for other players, and calls for help. Events lead to updateView, which fills the current tab
 * from the models, notes its news as seen and then redraws the marks on the tabs. showPage only
 * switches which parts of the layout are visible, so a change of the player's league needs both.
 * Sending and talkTo share m_targetName as the receiver of private lines, and a tapped line opens
 * the one menu that init creates.
 */
#include "game/league/chat/ChatModule.h"

#include "game/config/ConfUnionMessage.h"
#include "game/config/ModuleId.h"
#include "game/league/chat/ChatMenuModule.h"
#include "game/league/guild/GuildMemberItem.h"
#include "game/core/base/StringUtil.h"
#include "game/league/guild/GuildUtil.h"
#include "game/model/GuildModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/net/requests/PresentCSHelper.h"
#include "game/panels/PanelEvents.h"
#include "game/panels/PickedLine.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <league.fwd.h>
#include <league.pb.h>

#include <algorithm>

namespace varn {

namespace {

// It never is the shown one: its button only gives a notice.
constexpr int kNoticeTab = 6;

// The gift tab has no channel and gets None.
int32_t channelOf(int tab)
{
    switch (tab) {
    case ChatModule::WorldTab: return ChatData::World;
    case ChatModule::LeagueTab: return ChatData::League;
    case ChatModule::PrivateTab: return ChatData::Private;
    case ChatModule::HelpTab: return ChatData::LeagueHelp;
    default: return ChatData::None;
    }
}

// World and league lines share one scroll view, which is also the answer for tabs without lines.
const char* scrollOf(int tab) { return tab == ChatModule::PrivateTab ? "node_chat_private.scroll" : "scroll"; }

// Of a league's notices only the newest is shown, below everything else.
std::vector<ChatData> linesOf(int32_t channel)
{
    std::vector<ChatData> lines;
    const ChatData* notice = nullptr;
    for (const ChatData& line : ChatModel::Instance()->getMsgs()) {
        if (line.channel != channel) continue;
        const ConfUnionMessage* row = leagueLineOf(line);
        // The model's list runs from the oldest to the newest, so each later notice replaces the
        // one before, and the last one remains.
        if (row && row->infoType == LeagueLine::Notice) notice = &line;
        else lines.push_back(line);
    }
    if (notice) lines.push_back(*notice);
    return lines;
}

// The view keeps its distance from the top by itself; what has gone from the top is taken off that. Without news the rows
// stay as they are, since a finger may be on one.
void keepPosition(ChatItem::Grid& list, engine::ScrollView& view, std::vector<ChatData> lines)
{
    const std::vector<ChatData>& before = list.m_vDatas;
    // Numbers alone decide whether there is news; a line with the same number counts as unchanged.
    if (std::ranges::equal(before, lines, {}, &ChatData::number, &ChatData::number)) return;
    // Position 0 is the lower end, with a tolerance for rounding. A reader who is there follows
    // the new lines, one who has scrolled up keeps his place.
    const bool atNewest = std::abs(view.innerPosition().y) < 1;
    // The position is 0 at the bottom and negative further up. With an inner height of 1000, a
    // view of 400 and a position of -200, the reader is 400 from the top.
    const float fromTop = view.innerPosition().y + view.innerSize().height - view.contentSize().height;
    // Where the first of the new lines stood before tells how many have gone: index 2 and rows of
    // 50 give 100. If none of the old lines is left, all of them count as gone.
    const auto firstKept = lines.empty() ? before.begin() : std::ranges::find(before, lines.front().number, &ChatData::number);
    const float gone = static_cast<float>(firstKept - before.begin()) * list.m_fCellHeight;
    // The distances are taken before this call, because it replaces the rows that firstKept points
    // into and can change the inner height. If that is still 1000 in the example, the position
    // becomes 400 - 100 + 400 - 1000 = -300, and the same rows stay in sight.
    list.setDatas(std::move(lines));
    if (atNewest) view.jumpToBottom();
    else view.setInnerPosition({0, fromTop - gone + view.contentSize().height - view.innerSize().height});
}

} // namespace

MODULE(ChatModule, ModuleId::Chat)
PANEL(ChatModule, "csd/mainface/chat_view.csb")
{
    // The last tab that can be shown; showTab refuses higher numbers.
    m_nLastTab = HelpTab;
    bg.text("node_content.node_title.lab_title", "currency_24");
    content.text("node_chat_private.intput_tips", "input_player_name");
    content.plain("node_chat_private.txt_name", {});
    bindCloseButtons();
    content.click("node_guild_empty.btn_1", &ChatModule::onOpenGuild);
    content.click("node_guild_send_resource.btn_1", [] { ModuleManager::Instance()->showModule(ModuleId::GuildSendGiftPlayer); });
    content.click("node_guild_help.btn_1", &ChatModule::onHelpAll, MsgId::CSHelpSpeedUpAll);
    // True just after a message has gone out, while the box is empty and m_taps still holds. This
    // tells a hasty second tap from an attempt to send nothing.
    content.click("btn_send", &ChatModule::onSendMsg, [this] { return m_taps.holds() && m_messageBox && m_messageBox->text().empty(); });
    makeLists();
    makeInputs();

    redrawOn(&ChatModule::updateView, Event::ChatReceived, Event::PresentsReceived, Event::PresentsChanged, Event::LeagueHelpChanged);
    listen(Event::LineTapped, &ChatModule::openMenu);
    // A change in the league can change who may receive gifts. The list is only asked for while
    // its tab is open, since onTab4 asks anyway when the tab is pressed.
    const auto askReceivers = [this] {
        if (m_nTabIndex == GiftTab) PresentCSHelper::CSGetPresentHumanList();
    };
    listen(Event::OwnLeagueChanged, askReceivers);
    listen(Event::LeagueMembersChanged, askReceivers);
    listen(Event::PlayerDataChanged, [this](int32_t mask) {
        // Only the league part can change what showPage chooses, namely between the league's lines
        // and the page for players without one.
        if (!(mask & PlayerPart::League)) return;
        showPage(m_nTabIndex);
        updateView();
    });
}

bool ChatModule::init()
{
    // If either input could not be made, the whole window fails.
    if (!TabsPanelModule::init() || !m_messageBox || !m_nameBox) return false;
    m_menu = ChatMenuModule::create();
    if (!m_menu) return false;
    m_menu->setVisible(false);
    addChild(m_menu);
    return true;
}

void ChatModule::makeLists()
{
    constexpr engine::Size kGiftCell{670, 77};
    const auto view = [this](const char* path) { return content().find<engine::ScrollView>(path); };
    m_lines = makeRecycleGrid<ChatItem::Grid>(view(scrollOf(WorldTab)), guildRowSize("csd/mainface/chat_item.csb"));
    m_privateLines = makeRecycleGrid<ChatItem::Grid>(view(scrollOf(PrivateTab)), guildRowSize("csd/mainface/chat_item_private.csb"));
    m_gifts = makeRecycleGrid<GiveGiftItem::Grid>(view("node_guild_send_resource.scroll_gift"), kGiftCell);
    m_helpCalls = makeRecycleGrid<CDItem::Grid>(view("node_guild_help.scroll_gift"), guildRowSize("csd/mainface/chat_item_guild_cd.csb"));
}

void ChatModule::makeInputs()
{
    constexpr int kLongestMessage = 32, kLongestName = 12;
    constexpr float kNameIndent = 30;
    engine::Node* place = content().node("txt_input");
    m_messageBox = placeInput(place, {.maxLength = kLongestMessage, .placeholder = GuildUtil::textOf(content(), "txt_input_hint")});
    m_nameBox = placeInput(content().node("node_chat_private.img_inputbg"), {.maxLength = kLongestName});
    if (!m_messageBox || !m_nameBox) return;
    // The text of the layout marks the place and supplies the hint; it is hidden once the real
    // input stands there.
    place->setVisible(false);
    m_nameBox->setContentSize(m_messageBox->contentSize());
    m_nameBox->setPositionX(m_nameBox->position().x + kNameIndent);
    // Only the name needs a delegate: editBoxEnded stores it when editing ends, while the message
    // is read when it is sent.
    m_nameBox->setDelegate(this);
}

void ChatModule::initTabs()
{
    TabsPanelModule::initTabs();
    for (int tab = WorldTab; tab <= kNoticeTab; ++tab) {
        tabButton(tab).text("txt", engine::format("chat_channel_tab%d", tab));
        tabButton(tab).visible("icon_notice", false);
    }
    setRedPointTxtVisible(false);
    root().click(engine::format(m_sTabPath, kNoticeTab), [] { notify("chat_tab_6_tip"); });
}

void ChatModule::setRedPointTxtVisible(bool visible)
{
    // A mark holds a text and an icon, of which exactly one is visible.
    for (int tab = WorldTab; tab <= kNoticeTab; ++tab) {
        tabButton(tab).visible("icon_notice.txt", visible);
        tabButton(tab).visible("icon_notice.icon", !visible);
    }
}

void ChatModule::show()
{
    // The index is 0 until a tab has been opened. Showing an open window again therefore keeps its
    // tab and sends no further requests.
    if (m_nTabIndex != 0) return;
    TabsPanelModule::show();
    PresentCSHelper::CSClearPresent();
    if (GuildUtil::isInLeague()) LeagueCSHelper::CSGetLeagueEvent();
}

// ---- Tabs

void ChatModule::showTab(int tab)
{
    if (tab < m_nFirstTab || tab > m_nLastTab) return;
    showPage(tab); // also again: scripts may have put something in its place
    if (tab == m_nTabIndex) return;
    TabsPanelModule::showTab(tab);
    // A newly chosen tab starts at its newest line; choosing the current one returns above and
    // keeps the position.
    scrollTo();
}

void ChatModule::showPage(int tab)
{
    // Without a league, its tab shows a page whose button leads to the search for one, in place of
    // the lines.
    const bool withoutLeague = tab == LeagueTab && !GuildUtil::isInLeague();
    content().visible("scroll", (tab == WorldTab || tab == LeagueTab) && !withoutLeague);
    content().visible("node_guild_empty", withoutLeague);
    content().visible("node_chat_private", tab == PrivateTab);
    content().visible("node_guild_send_resource", tab == GiftTab);
    content().visible("node_guild_help", tab == HelpTab);
    content().visible("scroll_cd", false);
}

void ChatModule::onTab4(engine::Widget*)
{
    PresentCSHelper::CSGetPresentHumanList();
    pressTab(GiftTab);
    ChatModel::Instance()->setHasNewPresent(false);
    // Sent after the model's flag is cleared, because showMarks reads the flag from there.
    ResponderManager::dispatch(Event::PresentsChanged);
}

void ChatModule::talkTo(const std::string& name)
{
    // Both are set, since sending reads m_targetName and not the box.
    m_targetName = name;
    if (m_nameBox) m_nameBox->setText(name);
    showTab(PrivateTab);
}

// ---- What they show

void ChatModule::updateView()
{
    showHead(content(), "node_head.img_head", PlayerModel::Instance()->getHuman().imageid());
    if (m_nTabIndex == GiftTab) showGifts();
    else if (m_nTabIndex == HelpTab) showHelpCalls();
    else showLines();
    // News is noted as seen before the marks are drawn; otherwise the open tab would be marked for
    // what it is just showing.
    forgetSeenNews();
    showMarks();
}

void ChatModule::forgetSeenNews()
{
    ChatModel& chat = *ChatModel::Instance();
    chat.noteSeen();
    chat.noteSeen(channelOf(m_nTabIndex));
    if (m_nTabIndex == GiftTab) chat.setHasNewPresent(false);
}

void ChatModule::showMarks()
{
    const ChatModel& chat = *ChatModel::Instance();
    tabButton(LeagueTab).visible("icon_notice", chat.getHasNewLeague());
    tabButton(PrivateTab).visible("icon_notice", chat.getHasNewPrivate());
    tabButton(GiftTab).visible("icon_notice", chat.getHasNewPresent());
    // Looking at the calls doesn't clear this mark, unlike the others; it follows hasHelpable
    // alone.
    tabButton(HelpTab).visible("icon_notice", GuildModel::Instance()->hasHelpable());
}

void ChatModule::showLines()
{
    // Grid and scroll view must belong together, so both depend on whether the private tab is
    // open.
    ChatItem::Grid* list = m_nTabIndex == PrivateTab ? m_privateLines : m_lines;
    auto* view = content().find<engine::ScrollView>(scrollOf(m_nTabIndex));
    if (!list || !view) return;
    keepPosition(*list, *view, linesOf(channelOf(m_nTabIndex)));
    // Asked after keepPosition, so that it judges the new lines.
    PanelPart(*this, view).visible("txt_nothing", list->m_vDatas.empty());
}

void ChatModule::showGifts()
{
    std::vector<GiveGiftData> gifts = ChatModel::Instance()->getPresentInfo();
    // Emptiness is read before the list is moved into the grid, after which the vector can't be
    // relied on. The same order holds for the calls for help.
    content().visible("node_guild_send_resource.txt_nothing", gifts.empty());
    if (m_gifts) m_gifts->setDatas(std::move(gifts));
}

bool ChatModule::compairFunc(const HelpCall& first, const HelpCall& second)
{
    // Newest first. The comparison is strict, as sorting requires, so calls of the same time count
    // as equal and keep the model's order.
    return first.event->createtime() > second.event->createtime();
}

void ChatModule::showHelpCalls()
{
    std::vector<HelpCall> calls = GuildModel::Instance()->getEventCDData();
    std::ranges::stable_sort(calls, compairFunc);
    content().visible("node_guild_help.txt_nothing", calls.empty());
    if (m_helpCalls) m_helpCalls->setDatas(std::move(calls));
}

void ChatModule::scrollTo()
{
    if (auto* view = content().find<engine::ScrollView>(scrollOf(m_nTabIndex))) view->jumpToBottom();
}

// ---- What the player does

int ChatModule::getType() const
{
    // The league tab leaves the invitation out, and the world tab offers it to officers only. A
    // private line has it for everyone.
    const bool without = m_nTabIndex == LeagueTab || (m_nTabIndex == WorldTab && !GuildUtil::isOfficer());
    return without ? ChatMenuModule::WithoutInvite : ChatMenuModule::WithInvite;
}

void ChatModule::openMenu(const PickedLine* picked, const engine::Vec2& origin)
{
    constexpr engine::Vec2 kBesideName{340, 30};
    if (!picked || !picked->chat || !m_menu) return;
    // The origin comes in world coordinates, while the menu is a child of this window. The
    // position is set before show, because fit raises the menu from there when it is too low.
    m_menu->setPosition(toNode(origin) + kBesideName);
    m_menu->show(*picked->chat, getType());
}

// Trimmed, so a name of blanks counts as none.
void ChatModule::editBoxEnded(engine::EditBox* box) { m_targetName = StringUtil::trimmed(box->text()); }

void ChatModule::onOpenGuild()
{
    constexpr int kSearchTab = 2;
    if (auto* league = dynamic_cast<BaseTabsUIModule*>(ModuleManager::Instance()->showModule(ModuleId::Guild))) league->showTab(kSearchTab);
}

void ChatModule::onHelpAll()
{
    if (GuildModel::Instance()->getEventCDData().empty()) notify("league_not_help");
    else LeagueCSHelper::CSHelpSpeedUpAll();
}

void ChatModule::onSendMsg()
{
    const std::string line = m_messageBox ? StringUtil::trimmed(m_messageBox->text()) : "";
    // A missing box gives an empty line too, which is why m_messageBox needs no test further down.
    if (line.empty()) return notify("content_can_not_empty");
    const bool isPrivate = m_nTabIndex == PrivateTab;
    // The stored name outlives a change of tab, so it is only passed on from the private one.
    ChatModel::Instance()->SendMsg(channelOf(m_nTabIndex), line, 0, isPrivate ? m_targetName : "");
    // The text stays in the box, and the player can send it again once he has given a name.
    if (isPrivate && m_targetName.empty()) return; // the server asks whom it is for
    m_messageBox->setText({});
    // Begins once the box is empty, the two conditions that the send button's check looks for
    // together.
    m_taps.hold(TapGuard::Read);
}

} // namespace varn
