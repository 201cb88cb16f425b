/*
 * Fills one layout for two cases: the player's own league, read from GuildModel at each update,
 * and another league, handed over by setLeague. Both pages make the member list when the panel is
 * built and later call showLeague with a league, its members and an order; showLeague writes the
 * card, sorts the members and gives them to the list. The own page also runs the officers'
 * buttons, the sign-in mark and leaving. The other page shows nothing until it has a league, so
 * setLeague has to come before updateView.
 */
#include "game/league/guild/GuildInfoTab.h"

#include "engine/text/Label.h"
#include "game/config/ConfTotalSignReward.h"
#include "game/config/ModuleId.h"
#include "game/league/guild/GuildModule.h"
#include "game/league/guild/GuildUtil.h"
#include "game/panels/player/MailWriteModule.h"
#include "game/model/GuildModel.h"
#include "game/model/GuildWarModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/CutText.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <league.fwd.h>
#include <league.pb.h>
#include <shared.pb.h>

#include <algorithm>

namespace varn {

namespace {

constexpr const char* kLayout = "csd/guild/guild_info.csb";

// Runs once the player confirms the question of onQuit. The request, the fade and doQuit follow
// one another at once; none of them waits for the server's answer. The window is looked up here,
// not when the dialog opened, because it may be gone by now.
void leaveLeague()
{
    LeagueCSHelper::CSLeaveOut();
    if (GuildModule* window = GuildModule::shown()) window->playNormaPanelFadeOutAni(true);
    GuildModel::Instance()->doQuit();
}

// The position counts from the dialog's own origin, since onQuit adds the label to the dialog as a
// child.
engine::Label* makeLeavingWarning()
{
    auto* warning = engine::Label::create(LangManager::Instance()->getStr("guild_quit_tip_txt"), "font/quorvane2.ttf", 24.0f);
    warning->setDimensions({540, 170});
    warning->setAlignment(engine::TextAlign::Center, engine::VerticalAlign::Center);
    warning->setTextColor({255, 0, 0, 255});
    warning->setPosition(567, 300);
    return warning;
}

} // namespace

void GuildCardTab::makeList() { m_list = makeRecycleGrid<GuildMemberList>(listPlace(), guildRowSize(GuildInfoMemberListItem::kLayout)); }

// Takes the members by value: the sort works on this call's own vector, which then moves into the
// list, and the caller's order stays as it was.
void GuildCardTab::showLeague(const msg::DLeague& league, std::vector<GuildMemberData> members, Order order)
{
    const PanelPart card = content();
    showLeagueFlag(card, "img_flag", league.flag());
    showCut(card, "txt_name", league.name());
    showCut(card, "txt_notice", league.description());
    card.plain("txt_info_1", std::to_string(league.powervalue()));
    card.fitted("txt_info_2", std::to_string(league.exploit()));
    card.plain("txt_info_3", engine::format("%d/%d", league.memberamount(), league.membertotalamount()));
    card.plain("txt_info_4", std::to_string(league.needmedal()));
    card.plain("txt_info_5", std::to_string(league.needlevel()));
    card.text("txt_tips", engine::format("guild_join_type%d", league.jointype()));
    // Stable, so members that the order holds equal, such as two with the same medals, keep the
    // sequence they came in and do not change places between updates.
    std::ranges::stable_sort(members, order);
    if (m_list) m_list->setDatas(std::move(members));
}

// ---- The own league

PANEL(GuildInfoTab, kLayout)
{
    makeList();
    content.click("btn_1", &GuildInfoTab::onDscrBtn);
    content.click("btn_2", &GuildInfoTab::onEditBtn);
    content.click("btn_3", &GuildInfoTab::onChat);
    content.click("btn_4", &GuildInfoTab::onRecruit);
    content.click("btn_exit", &GuildInfoTab::onQuit, MsgId::CSLeaveOut);
    content.click("btn_mail", MailWriteModule::writeToLeague);
    listen(Event::OwnLeagueChanged, [this] { show(); });
    listen(Event::LeagueSignInChanged, &GuildInfoTab::updateSignMark);
}

// The operands are crossed for the two fields that go downwards. With equal roles and 300 against
// 120 for the week, the tuples are (role, 120, ...) and (role, 300, ...), so the one with 300
// comes first. A smaller role value comes first, and the higher id decides a tie.
bool GuildInfoTab::compairFunc(const GuildMemberData& one, const GuildMemberData& other)
{
    const msg::DLeagueMember &a = *one.getData(), &b = *other.getData();
    return std::tuple(a.role(), b.weekcontribution(), b.id()) < std::tuple(b.role(), a.weekcontribution(), a.id());
}

// Does nothing while the model has no own league. Otherwise the records are built anew from the
// model, so that the list follows each change there.
void GuildInfoTab::updateView()
{
    GuildModel& league = *GuildModel::Instance();
    if (!league.getMyGuildInfo()) return;
    std::vector<GuildMemberData> members;
    for (const auto& [id, member] : league.getGuildMembers()) members.emplace_back(*member);
    showLeague(*league.getMyGuildInfo(), std::move(members), compairFunc);
    // Notice, edit and recruit are for officers; sign-in and leaving are not switched here.
    for (const char* button : {"btn_1", "btn_2", "btn_4"}) content().visible(button, GuildUtil::isOfficer());
    if (league.getSignData()) content().visible("btn_mail", GuildUtil::isOfficer());
    updateSignMark();
}

// Also called alone when only the sign-in changed, which spares sorting and filling the list
// again. Without sign-in data the mark stays as it is.
void GuildInfoTab::updateSignMark()
{
    GuildModel& league = *GuildModel::Instance();
    const msg::DLeagueSign* sign = league.getSignData();
    if (!sign) return;
    // A box waits when enough members have signed in and its key is not among the model's sign
    // rewards: with needPeople 10 and 12 signed in it counts, with 9 it does not.
    const auto waits = [&](const auto& box) {
        return box.second.needPeople <= sign->leaguesignamount() && std::ranges::count(league.getSignRewards(), box.first) == 0;
    };
    content().visible("btn_3.icon_notice", !sign->hassign() || std::ranges::any_of(ConfTotalSignReward::m_rows, waits));
}

void GuildInfoTab::onDscrBtn() { ModuleManager::Instance()->showModule(ModuleId::GuildSendNotice); }

void GuildInfoTab::onEditBtn() { GuildModule::turnTo(GuildModule::Edit); }

void GuildInfoTab::onChat()
{
    // Hidden by the tap itself; the next updateSignMark brings it back if something still waits.
    content().visible("btn_3.icon_notice", false);
    ModuleManager::Instance()->showModule(ModuleId::GuildSign);
}

void GuildInfoTab::onRecruit() { GuildModule::turnTo(GuildModule::Players); }

// A battle state of 0 or more forbids leaving, and the player gets a notice instead of the
// question. The warning is only made if there is a dialog to hold it.
void GuildInfoTab::onQuit()
{
    if (GuildWarModel::Instance()->getBattleState() >= 0) return notify("not_quit_guild");
    const LangManager& texts = *LangManager::Instance();
    if (BaseUIModule* dialog = askYesNo(texts.getStr("tip_title"), texts.getStr("guild_quit_tip"), leaveLeague, "confirm"))
        dialog->addChild(makeLeavingWarning());
}

// ---- Another league

PANEL(GuildInfoTabOther, kLayout)
{
    makeList();
    for (const char* button : {"btn_join", "btn_1", "btn_2", "btn_3", "btn_4", "btn_exit", "btn_mail"}) content.visible(button, false);
    // The id is read at the tap, not here: no league is set yet when the panel is built, and the
    // same page later serves other leagues.
    content.click("btn_join", LeagueCSHelper::CSApply, MsgId::CSApply, [this] { return m_league.id(); });
}

// Only stores the league and its members and puts the list back to its top; updateView draws them.
void GuildInfoTabOther::setLeague(const msg::SCGetLeagueInfo& message)
{
    if (m_list) m_list->scrollToFirst();
    m_league.setData(&message.leagueinfo());
    m_members = std::vector<GuildMemberData>(message.leaguemembersinfo().begin(), message.leaguemembersinfo().end());
}

bool GuildInfoTabOther::compairFunc(const GuildMemberData& one, const GuildMemberData& other)
{
    return one.getData()->medal() > other.getData()->medal();
}

void GuildInfoTabOther::updateView()
{
    const msg::DLeague* league = m_league.getData();
    if (!league) return;
    showLeague(*league, m_members, compairFunc);
    // No joining the league the player is already in.
    content().visible("btn_join", PlayerModel::Instance()->getHuman().unionid() != league->id());
}

} // namespace varn
