/*
 * Lists the battle reports of one tab at a time and counts the unread ones on both tab buttons.
 * The model holds the reports; updateView copies those of the open tab into the grid and runs
 * again whenever the model's reports change. Choosing a tab marks all its reports as read, and the
 * event that follows brings the counts up to date. The panel is kept while hidden, so the chosen
 * tab lasts from one opening to the next.
 */
#include "game/world/reports/WorldReportUi.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"
#include "game/net/requests/FightCSHelper.h"
#include "game/ui/PanelKit.h"
#include "game/world/WorldEvents.h"

#include <battle_report.pb.h>

namespace varn {

namespace {

constexpr const char* CSDWorldReportUi = "csd/common/PanelTemplateLeft.csb";
// These numbers are also part of the button names in the layout: tab 1 is
// "node_content.btn_tab_1", and its count stands in ".icon_notice" below that.
constexpr int32_t kTabs[] = {ReportClass::Attack, ReportClass::Defence};

std::string buttonOf(int32_t tab) { return "node_content.btn_tab_" + std::to_string(tab); }

} // namespace

PANEL(WorldReportUi, CSDWorldReportUi)
{
    constexpr float kBesideList = 115;
    ViewSizeManager::DoLayout(root.node());
    if (auto* scroll = root.find<engine::ScrollView>("scroll")) {
        // The list takes the height of the screen less a fixed margin: 640 leaves 525.
        scroll->setContentSize({scroll->contentSize().width, ViewSizeManager::Instance()->designHeight - kBesideList});
        m_list = makeFlowGrid<BattleReportItem::Grid>(scroll);
        engine::log("[WorldReportUi]m_pCSBNode added!");
    }
    for (const char* path : {"node_middle.btn_report", "panel_close_self", "node_content.btn_open"})
        root.click(path, &WorldReportUi::onBtnHide);
    root.click(buttonOf(ReportClass::Attack), &WorldReportUi::onBtn1);
    root.click(buttonOf(ReportClass::Defence), &WorldReportUi::onBtn2);
    listen(Event::BattleReportsChanged, &WorldReportUi::updateView);
    listen(Event::ReportsRead, &WorldReportUi::updateNotices);
}

void WorldReportUi::show()
{
    setVisible(true);
    joinBus();
    updateView();
    updateScroll();
    DisplayUtil::playThen(m_pCSBNode, "fade_in", [this] {
        // Sent once in the panel's life, after the first slide in. Later openings show what the
        // model holds.
        if (std::exchange(m_requestPending, false)) FightCSHelper::CSBattleReportInfo();
    });
}

void WorldReportUi::remove()
{
    // Hidden only when the animation has ended, or it would not be seen.
    DisplayUtil::playThen(m_pCSBNode, "fade_out", [this] { setVisible(false); });
}

void WorldReportUi::onBtnHide()
{
    ResponderManager::dispatch(Event::ReportMarkAsked);
    remove();
}

void WorldReportUi::chooseTab(int32_t tab)
{
    // The tab is set first, as the list and the buttons are drawn from it. The rows get their
    // copies before the reports are marked, so these copies still say which were unread. The
    // counts were drawn before the marking too, hence the event at the end.
    m_tab = tab;
    updateView();
    updateScroll();
    readAllBattle(tab);
    ResponderManager::dispatch(Event::ReportsRead);
}

void WorldReportUi::readAllBattle(int32_t reportClass)
{
    for (const msg::DBattleReport* report : WorldModel::Instance()->getBattleReportList(reportClass))
        WorldModel::Instance()->readBattleReport(report->id());
}

void WorldReportUi::updateView()
{
    std::vector<BattleReportData> reports;
    // Each row's data is a copy, so the grid does not depend on how long the model keeps its
    // records.
    for (const msg::DBattleReport* report : WorldModel::Instance()->getBattleReportList(m_tab)) reports.emplace_back(report);
    if (m_list) m_list->setDatas(reports);
    if (engine::Node* note = root().optional("node_content.txt_nothing")) note->setVisible(reports.empty());
    updateBtnView();
    updateNotices();
}

void WorldReportUi::updateScroll()
{
    if (m_list) m_list->scrollToFirst();
}

void WorldReportUi::updateBtnView()
{
    constexpr float kZoom = 0.1f;
    // The flag is true for the tab that is not open: with Defence open, Attack gets true and
    // Defence false.
    for (const int32_t tab : kTabs) DisplayUtil::SetButtonState(m_pCSBNode, buttonOf(tab), tab != m_tab, true, kZoom);
}

void WorldReportUi::updateNotices()
{
    // Both tabs are counted, not just the open one, so new reports in the other one are noticed.
    for (const int32_t tab : kTabs)
        showCount(root().part(buttonOf(tab) + ".icon_notice"), std::ssize(WorldModel::Instance()->getNoReadPlayerBattleReportList(tab)));
}

using Ignored = std::optional<engine::Node*>;
// setInitPos accepts a position and does nothing with it.
static const auto binding =
    engine::ScriptClass<WorldReportUi>("varnui", "varn.WorldReportUi")
        .base<BaseUIModule>()
        .constructor()
        .fn<&WorldReportUi::create<>>("create")
        .fn<[](WorldReportUi& self, Ignored) { self.onBtn1(); }>("onBtn1")
        .fn<[](WorldReportUi& self, Ignored) { self.onBtn2(); }>("onBtn2")
        .fn<[](WorldReportUi& self, Ignored) { self.onBtnHide(); }>("onBtnHide")
        .fn<&WorldReportUi::readAllBattle>("readAllBattle")
        .fn<[](WorldReportUi&, const engine::Vec2&) {}>("setInitPos")
        .fn<&WorldReportUi::updateBtnView>("updateBtnView")
        .fn<[](WorldReportUi& self, Ignored) { self.updateScroll(); }>("updateScroll")
        .fn<&WorldReportUi::updateView>("updateView");

} // namespace varn
