/*
 * Shows the battle reports of either arena as a list under two tabs. A panel asks the server for
 * its reports once it has faded in; the answer comes back as an event, and keep turns the records
 * into ArenaReport values, sorts them and opens the first tab. showTab picks the reports of that
 * tab's type out of the stored ones and hands them to the grid. Each line then fills itself in
 * setData, where showOutcome adds what differs between the arenas.
 */
#include "game/panels/arena/ArenaReportModule.h"

#include "engine/base/Clock.h"
#include "engine/text/Label.h"
#include "game/config/ModuleId.h"
#include "game/core/event/MessageAge.h"
#include "game/net/CustomMsgHelper.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/ArenaCSHelper.h"
#include "game/net/requests/NarenaCSHelper.h"
#include "game/ui/AgeText.h"
#include "game/ui/PanelKit.h"

#include <arena.pb.h>
#include <battle_report.fwd.h>

namespace varn {

namespace {

constexpr const char* kClassicLine = "csd/panel/report_item_arena.csb";
constexpr const char* kEliteLine = "csd/battlearena/battlearena_report_item.csb";
constexpr const char* kTabPath = "node_content.tab%d";
constexpr int kTabs = 2, kStars = 3;

// Works for both messages because their records share the same accessors. receivedAt is set back
// by what MessageAge reports, so that much time is already counted when updateTime works out the
// age.
template <class Record>
ArenaReport reportOf(const Record& record)
{
    // Half the range leaves room for the time that updateTime adds later; a record time close to
    // the maximum would overflow that sum.
    constexpr int64_t kOldest = std::numeric_limits<int64_t>::max() / 2;
    return {.type = record.reporttype(),
            .recordId = record.reportid(),
            .opponentId = record.oppohumanid(),
            .name = record.oppohumanname(),
            .locale = record.oppohumanlocale(),
            .level = record.oppohumanlevel(),
            .icon = record.oppohumanicon(),
            .stars = record.starlevel(),
            .percent = record.starpercent(),
            .scoreChange = record.scorechange(),
            .won = record.win(),
            .age = std::clamp(record.time(), -kOldest, kOldest),
            .receivedAt = engine::now() - MessageAge::current()};
}

// Its cells are of one of the two kinds.
template <class Item>
class ListOf : public ArenaReportLine::List {
public:
    ENGINE_CREATE(ListOf)

protected:
    // The item sees the grid only as ArenaReportLine::List, which lets ArenaReportsModule hold a
    // list of either kind in one member.
    GridItem* newItem() override { return makeGridItem<Item, ArenaReportLine::List>(this); }
};

} // namespace

// ---- Lines

bool ArenaReportLine::setUp(const char* layout)
{
    if (!loadLayout(layout)) return false;
    // The handlers read m_data when tapped, not when wired: setData gives a recycled line another
    // report while this wiring stays.
    root().tap("btn_info", [this] { askForPlayerTip(*this, m_data.opponentId); });
    const auto play = [this] { CustomMsgHelper::CSBattleReview(m_data.recordId, ""); };
    root().tapAlone("btn_get", play, MsgId::CSGetBattleReportView, [this] { return m_data.recordId; });
    // Runs each second, so the age keeps growing on a line that gets no new data.
    schedule([this](float) { updateTime(); }, "age", 1);
    return true;
}

void ArenaReportLine::setData(const ArenaReport& report)
{
    // Has to come first, since showOutcome, showResultText and updateTime all read m_data.
    m_data = report;
    const PanelPart line = root();
    line.fitted("txt_name", report.name);
    showFace(line, report.icon, report.locale);
    // Only a gain needs its sign added: 12 becomes "+12", -8 stays "-8" and 0 stays "0".
    line.plain("icon_honor.txt_num", engine::format(report.scoreChange > 0 ? "+%d" : "%d", report.scoreChange));
    line.plain("txt_num", engine::format("%d%%", report.percent));
    line.bar("bar_1", report.percent, 100);
    // With 2 stars, star_1 and star_2 show and star_3 is hidden. Each is set either way, as the
    // line may have shown another report before.
    for (int star = 1; star <= kStars; ++star) line.visible(engine::format("star_%d", star), report.stars >= star);
    for (const char* path : {"icon_bg", "icon_rank_num", "icon_finish"}) line.visible(path, false);
    showOutcome();
    updateTime();
}

// The text depends on the side as well as the result: a won defence has another key than a won
// attack. Whatever is not an Attack is worded as a defence.
void ArenaReportLine::showResultText(bool won)
{
    if (m_data.type == ArenaReport::Attack) root().text("txt_battle_report", won ? "arena_report_sucess" : "arena_report_lose");
    else root().text("txt_battle_report", won ? "arena_report_dsucess" : "arena_report_dlose");
}

// The age at receipt plus the time since: an age of 60000 that came 5000 ago is shown as 65000.
void ArenaReportLine::updateTime() { root().plain("txt_battle_report_time", ageText(m_data.age + (engine::now() - m_data.receivedAt))); }

bool ArenaReportItem::init()
{
    if (!setUp(kClassicLine)) return false;
    root().text("btn_get.txt", "report_replace");
    root().text("icon_finish.txt", "report_expired");
    // Read before any report is shown, because showOutcome overwrites the outline on a defeat and
    // a recycled line needs the layout's own one back for its next victory.
    if (const auto* result = root().find<engine::Label>("txt_battle_report")) m_victory = {result->outlineColor(), result->outlineWidth()};
    return true;
}

// Won is what has brought cups.
void ArenaReportItem::showOutcome()
{
    constexpr Outline kDefeat{{143, 55, 55, 255}, 1};
    const PanelPart line = root();
    const bool won = m_data.scoreChange > 0;
    line.plain("txt_level", engine::format("Lv  %d", m_data.level));
    placeBehind(line, "txt_name");
    showResultText(won);
    const Outline& outline = won ? m_victory : kDefeat;
    if (auto* result = line.find<engine::Label>("txt_battle_report")) result->enableOutline(outline.color, outline.width);
}

bool ArenaReportNewItem::init() { return setUp(kEliteLine); }

// Goes by the record's own win flag, where the classic line goes by the sign of the score change.
// Both backgrounds are set each time, since the line may have shown the opposite result.
void ArenaReportNewItem::showOutcome()
{
    const PanelPart line = root();
    line.plain("txt_level", engine::format("LV %d", m_data.level));
    line.visible("bg_win", m_data.won);
    line.visible("bg_lose", !m_data.won);
    showResultText(m_data.won);
}

// ---- Panels

template <class Item>
void ArenaReportsModule::setUpReports(const char* titleKey, const char* lineLayout, ArenaReport::Type first, ArenaReport::Type second)
{
    setUpList(titleKey);
    // Must be set before the loop, which takes each tab's title from it, and before showTab, which
    // filters by it.
    m_tabs = {first, second};
    m_list = makeRecycleGrid<ListOf<Item>>(content().template find<engine::ScrollView>("scroll"), lineSizeOf(lineLayout));
    for (int tab = 1; tab <= kTabs; ++tab) {
        const std::string path = engine::format(kTabPath, tab);
        bg().click(path, [this, tab] { showTab(tab); });
        bg().text(path + ".txt", m_tabs[tab - 1] == ArenaReport::Attack ? "arena_report_my" : "arena_report_oppo");
        bg().visible(path + ".icon_notice", false);
    }
}

template <class Records>
void ArenaReportsModule::keep(const Records& records)
{
    m_reports.clear();
    for (const auto& record : records) m_reports.push_back(reportOf(record));
    // The smallest age comes first, which puts the latest report on top: ages 500, 20, 90 become
    // 20, 90, 500. Reports of equal age keep the order in which the server sent them.
    std::ranges::stable_sort(m_reports, {}, &ArenaReport::age);
    showTab(1);
}

// Tabs count from 1, as the layout's nodes do, while m_tabs counts from 0. The button of the open
// tab is the one disabled.
void ArenaReportsModule::showTab(int tab)
{
    for (int each = 1; each <= kTabs; ++each)
        DisplayUtil::SetButtonEnabled(m_pBgNode, engine::format(kTabPath, each), each != tab, true, false);
    // Filtered as a copy, because the other tab still needs the reports that are dropped here.
    std::vector<ArenaReport> shown = m_reports;
    std::erase_if(shown, [type = m_tabs[tab - 1]](const ArenaReport& report) { return report.type != type; });
    content().visible("txt_nothing", shown.empty());
    if (!m_list) return;
    m_list->setDatas(std::move(shown));
    m_list->scrollToFirst();
}

MODULE(ArenaReportModule, ModuleId::ClassicArenaReport)
PANEL(ArenaReportModule, "csd/panel/rank_arena_report_view.csb")
{
    setUpReports<ArenaReportItem>("arena_report_title", kClassicLine, ArenaReport::Attack, ArenaReport::Defence);
    listen(Event::SCArenaLogList, [this](const msg::SCArenaLogList* list) { keep(list->logs()); });
}

// The listener was set up with the panel, so it is in place before this request can be answered.
void ArenaReportModule::onFadeInOver()
{
    PanelModule::onFadeInOver();
    ArenaCSHelper::CSArenaLogList();
}

MODULE(ArenaReportNewModule, ModuleId::ArenaReport)
PANEL(ArenaReportNewModule, "csd/battlearena/battlearena_report.csb")
{
    // Defences take the first tab here, so keep opens the elite list on them; the classic list
    // opens on attacks.
    setUpReports<ArenaReportNewItem>("arena_report_name1", kEliteLine, ArenaReport::Defence, ArenaReport::Attack);
    listen(Event::SCNArenaReport, [this](const msg::SCNArenaReport* list) { keep(list->reports()); });
}

void ArenaReportNewModule::onFadeInOver()
{
    PanelModule::onFadeInOver();
    NarenaCSHelper::CSNArenaReport();
}

} // namespace varn
