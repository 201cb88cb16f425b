/*
 * Shows a battle between two leagues, either while it runs or as a report afterwards. The base
 * panel builds the two halves, each with a list of members and a list of targets, and draws them
 * from the Side that sideOf returns. The running battle takes its sides from the war model and
 * renews its clock by a timer; the report fills its sides from the server's message before it
 * draws. A rule on the lead and the time gone decides whether officers are offered an early end.
 */
#include "game/league/battle/GuildBattleInfo.h"

#include "game/config/ConfBattleTarget.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ModuleId.h"
#include "game/league/guild/GuildUtil.h"
#include "game/model/GuildWarModel.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/LeaguebattleCSHelper.h"
#include "game/ui/CutText.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <league_battle.fwd.h>
#include <league_battle.pb.h>

#include <algorithm>

namespace varn {

namespace {

// Indexed by SideIndex, so the order has to match that enum.
constexpr const char* kSides[] = {"node_left", "node_right"};

const GuildWarModel& war() { return *GuildWarModel::Instance(); }

// Brings members from the model and from the report into one form, so both panels can share the
// lists.
Participant participant(const msg::DLeagueBattleParticipateMember& member)
{
    return {member.name(), member.occupyamount(), member.exploits()};
}

// True claims the victory and false concedes it. The panel closes at once, without waiting for an
// answer.
void announce(bool win)
{
    LeaguebattleCSHelper::CSLeagueBattleDirectAnnounced(win);
    ModuleManager::Instance()->removeModule(ModuleId::GuildBattleInfo);
}

// The whole league loses by it.
void askToGiveUp()
{
    constexpr const char* kGiveUp = "guild_say_lose";
    askOnlyWhile([] { return war().getBattleState() >= 0; },
                 askYesNo(
                     oneLine(PlayerModel::Instance()->getHuman().unionname()), LangManager::Instance()->getStr(kGiveUp) + "?",
                     [] { announce(false); }, kGiveUp));
}

} // namespace

// True means the attackers have won, false the defenders, and empty that nobody has yet. The
// attackers need both their lead and a least number of hours gone; the defenders need only their
// lead.
std::optional<bool> earlyWinner(int64_t attackersLead, int64_t millisecondsLeft)
{
    enum Constant { BattleHours = 104, LeastHours = 110, AttackersLead = 111, DefendersLead = 112 };
    constexpr int64_t kHour = 3'600'000;
    // The hours left are rounded down, so the hours gone are rounded up. In a battle of 24 hours
    // with 22 hours 59 minutes left, 24 - 22 gives 2, though only 61 minutes have passed.
    if (attackersLead >= constantOf(AttackersLead))
        return constantOf(BattleHours) - millisecondsLeft / kHour >= constantOf(LeastHours) ? std::optional(true) : std::nullopt;
    // The test for a negative lead keeps a tie from counting for the defenders, even if their
    // constant were 0.
    return attackersLead < 0 && -attackersLead >= constantOf(DefendersLead) ? std::optional(false) : std::nullopt;
}

// ---- What both panels show

PANEL(GuildBattlePanel, "csd/guild/guild_battle_info.csb")
{
    root.click("panel_close_self", &GuildBattlePanel::close);
    content.click("btn_close", &GuildBattlePanel::close);
    // All start hidden; the derived panels show the ones that apply to them.
    for (const char* path : {"btn_end", "node_stat_time", "node_stat_win", "node_stat_lose", "node_stat_calculate"})
        content.visible(path, false);
    for (const SideIndex index : {Attacker, Defender}) {
        const PanelPart side = content.part(kSides[index]);
        auto* scroll = side.find<engine::ScrollView>("scroll");
        m_members[index] = makeRecycleGrid<DataGridSuper<GuildInfoMemberItem, Participant>>(scroll, kGuildBattleRow);
        m_targets[index] = makeRecycleGrid<DataGridSuper<GuildInfoTaskItem, TaskData>>(scroll, kGuildBattleRow);
        side.click("tab1", [this, index] { onSelectTab(index, Tab::Members); });
        side.click("tab2", [this, index] { onSelectTab(index, Tab::Targets); });
    }
}

void GuildBattlePanel::show()
{
    // A repeated call must not play the fade or run onOpened again.
    if (isShowing()) return;
    PanelModule::show();
    DisplayUtil::PlayNodeAnimationByName(m_pCSBNode, "fade_in", false);
    onOpened();
}

void GuildBattlePanel::showSides()
{
    for (const SideIndex index : {Attacker, Defender}) {
        const std::optional<Side> side = sideOf(index);
        // A side without data is passed over and keeps what it showed before.
        if (!side) continue;
        const std::string number = std::to_string(index + 1);
        showLeagueFlag(content(), "img_flag_" + number, side->flag);
        showCut(content(), "txt_guild_name_" + number, side->name);
        content().plain("txt_guild_honor_" + number, std::to_string(side->exploits));
        // Each refresh goes back to the members, even if the player had the targets open.
        onSelectTab(index, Tab::Members);
    }
}

void GuildBattlePanel::showPool(int32_t gold, int32_t crystal, int32_t resType)
{
    const PanelPart pool = content().part("node_pool");
    pool.plain("txt_1", std::to_string(gold));
    pool.plain("txt_2", std::to_string(crystal));
    // Without an icon for this resource the picture in the layout stays.
    if (const std::string icon = currencyIcon(resType); !icon.empty()) pool.image("icon_res_1", icon);
}

// Both lists of a side lie in one scroll view, which fits the one that was filled last.
void GuildBattlePanel::onSelectTab(SideIndex index, Tab tab)
{
    // This is a copy of its own, so its members can be sorted and moved out below without touching
    // the source.
    std::optional<Side> side = sideOf(index);
    if (!side || !m_members[index] || !m_targets[index]) return;
    const PanelPart half = content().part(kSides[index]);
    const bool members = tab == Tab::Members;
    // The button of the open tab is disabled and the other enabled, so only a change of tab can be
    // tapped.
    DisplayUtil::SetButtonEnabled(half.node(), "tab1", !members, true);
    DisplayUtil::SetButtonEnabled(half.node(), "tab2", members, true);
    half.visible("node_columns", members);
    m_members[index]->setVisible(members);
    m_targets[index]->setVisible(!members);
    m_members[index]->scrollToFirst();
    if (members) {
        // Highest exploits first; members with equal exploits keep the order in which they came.
        std::ranges::stable_sort(side->members, std::greater(), &Participant::exploits);
        return m_members[index]->setDatas(std::move(side->members));
    }
    std::vector<TaskData> tasks;
    // Every configured target is listed, and marked as done if its number is among the side's
    // completed tasks.
    for (const auto& [sn, target] : ConfBattleTarget::m_rows) tasks.push_back({sn, std::ranges::count(side->completeTasks, sn) > 0});
    m_targets[index]->setDatas(std::move(tasks));
}

// ---- The running battle

MODULE(GuildBattleInfo, ModuleId::GuildBattleInfo)

void GuildBattleInfo::onOpened()
{
    for (const char* side : kSides)
        for (const char* panel : {"panel_1", "panel_2"}) content().part(side).visible(panel, false);
    updateView();
    // Only the clock is renewed by the timer. The sides, the pool and the end button change when
    // updateView runs.
    schedule([this](float) { showTime(); }, "time", 1);
}

std::optional<GuildBattlePanel::Side> GuildBattleInfo::sideOf(SideIndex index) const
{
    const GuildBattle* league = index == Attacker ? war().getAttacker() : war().getDefender();
    if (!league) return std::nullopt;
    // The members are left empty here and filled from the model's map below.
    Side side{league->name, league->flag, league->exploits, {}, league->completeTasks};
    for (const auto& [id, member] : league->members) side.members.push_back(participant(*member));
    return side;
}

void GuildBattleInfo::updateView()
{
    const msg::SCLeagueBattle* battle = war().getLeagueBattle();
    // Without a battle the panel stays as it was built, with its clock and end button hidden.
    if (!battle) return;
    content().visible("node_stat_time", true);
    showTime();
    showSides();
    showPool(battle->gold(), battle->crystal(), battle->restype());
    offerEnd();
}

void GuildBattleInfo::showTime()
{
    // The battle's state picks the text: state 2 uses "guild_readying2", with the time left put
    // into it.
    if (const msg::SCLeagueBattle* battle = war().getLeagueBattle())
        content().format("node_stat_time.txt_1", engine::format("guild_readying%d", battle->state()),
                         timeInWords(war().getLeagueBattleLeftTime()));
}

void GuildBattleInfo::offerEnd()
{
    const GuildBattle &attacker = *war().getAttacker(), &defender = *war().getDefender();
    // Widened to 64 bits before the subtraction, so a large difference cannot overflow.
    const auto attackerWins = earlyWinner(int64_t{attacker.exploits} - defender.exploits, war().getLeagueBattleLeftTime());
    content().visible("btn_end", attackerWins && GuildUtil::isOfficer());
    if (!attackerWins) return;
    // True if the winning side is the player's own. A defender whose side wins has false on both
    // sides of the comparison, which also gives true.
    const bool win = *attackerWins == (attacker.leagueId == PlayerModel::Instance()->getHuman().unionid());
    content().title("btn_end", win ? "guild_say_win" : "guild_say_lose");
    // A victory is announced at once, but giving up is asked about first.
    content().click("btn_end", [win] { win ? announce(true) : askToGiveUp(); }, MsgId::CSLeagueBattleDirectAnnounced);
}

// ---- The report

MODULE(GuildBattleReportInfo, ModuleId::GuildBattleReport)

GuildBattleReportInfo::GuildBattleReportInfo() { listen(Event::SCLeagueBattleBattleReport, &GuildBattleReportInfo::updateView); }

void GuildBattleReportInfo::updateView(const msg::SCLeagueBattleBattleReport* report)
{
    for (const SideIndex index : {Attacker, Defender}) {
        const msg::DLeagueBattle& league = index == Attacker ? report->attacker() : report->defender();
        Side side{league.name(), league.flag(), league.exploits(), {}, {league.completetasks().begin(), league.completetasks().end()}};
        for (const auto& member : league.members()) side.members.push_back(participant(member));
        // Both sides must be stored before showSides below draws them.
        m_sides[index] = std::move(side);
    }
    showSides();
    showPool(report->gold(), report->crystal(), report->restype());
    // An honour of 50 reads "+50" after a victory and "-50" after a defeat. It is widened before
    // the sign is turned, so the negation cannot wrap around.
    const std::string honour = report->win() ? engine::format("+%d", report->honor()) : std::to_string(-int64_t{report->honor()});
    content().visible("node_stat_win", report->win());
    content().visible("node_stat_lose", !report->win());
    // Both texts are filled, though only the one for the actual result is visible.
    for (const char* path : {"node_stat_win.txt_1", "node_stat_lose.txt_1"}) content().plain(path, honour);
}

} // namespace varn
