/*
 * Fills a panel with made-up data. Its setup binds the two grids to their scroll views once and
 * completes the widget page there and then; updateView() later hands records to the grid of the
 * tab in front, and the grids pass them on to rows and tiles through setData(). Taps on a row end
 * in say(), which shows a notice.
 */
#include "host/gallery/KitPanel.h"

#include "engine/base/Format.h"
#include "game/core/event/Time.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/widgets/CountdownNode.h"
#include "game/ui/widgets/ElectricPowerNode.h"

namespace gallery {

using namespace varn;

namespace {

constexpr int kRanks = 10'000, kHeads = 6;
constexpr int kPrice = 60;
constexpr int kBuildSeconds = 5400, kBuiltSeconds = 1900;

void say(const std::string& text) { ModuleManager::Instance()->showNotice(text, {255, 255, 255}); }

} // namespace

bool RankRow::init()
{
    if (!loadLayout("csd/gallery/rank.csb")) return false;
    root().tap("btn_row", &RankRow::onTap);
    return true;
}

// Sets all parts of the row from m_nIndex and the points each time, so a reused row keeps nothing
// of its former record. Heads repeat after six: index 5 gets head_6.png, index 6 head_1.png again.
void RankRow::setData(const int& points)
{
    root().plain("txt_rank", std::to_string(m_nIndex + 1));
    root().image("img_head", engine::format("head_%d.png", m_nIndex % kHeads + 1));
    root().format("txt_name", "gallery_commander", m_nIndex + 1);
    root().plain("txt_points", std::to_string(points));
}

// Reads m_nIndex at the tap, so it names the record the row holds by then.
void RankRow::onTap() { say(LangManager::Instance()->getFormatStr("gallery_commander", m_nIndex + 1)); }

void StockTile::setData(const ResPair& stock)
{
    root().image("img_res", currencyIcon(stock.type));
    root().plain("txt_amount", std::to_string(stock.amount));
}

PANEL(KitPanel, "csd/gallery/kit.csb")
{
    bg.text("node_content.node_title.lab_title", "gallery_title");
    tabButton(1).text("txt", "gallery_ranks");
    tabButton(2).text("txt", "gallery_stocks");
    tabButton(3).text("txt", "gallery_widgets");
    m_ranks = makeRecycleGrid<DataGridSuper<RankRow, int>>(content.find<engine::ScrollView>("page_1.scroll"), {808, 64});
    m_stocks = makeFlowGrid<DataGrid<StockTile, ResPair>>(content.find<engine::ScrollView>("page_2.scroll"), 5, {12, 12});

    const PanelPart page = content.part("page_3");
    page.click("btn_finish", &KitPanel::onFinish);
    placeInput(page.node("input"), {.maxLength = 16, .placeholder = LangManager::Instance()->getStr("gallery_name_hint")});
    page.node("node_power")->addChild(ElectricPowerNode::create());
    auto* countdown = CountdownNode::create();
    addChild(countdown);
    // Begun 1900 seconds ago out of 5400, it has 3500 left, which is 00:58:20.
    countdown->start(page.node("txt_time"), page.node("bar"), nullptr, 0, "%02d:%02d:%02d",
                     CountdownNode::ECountdownFormatType::HoursMinutesSeconds, Time::Instance()->getSeconds() - kBuiltSeconds,
                     kBuildSeconds);
}

void KitPanel::updateView()
{
    // Tabs count from 1. The grids are held weakly, hence the checks; tab 3 takes no records.
    if (getTabIndex() == 1 && m_ranks) {
        std::vector<int> points;
        // Falls from 70,000 for the first rank to 7 for the last.
        for (int rank = 0; rank < kRanks; ++rank) points.push_back((kRanks - rank) * 7);
        m_ranks->setDatas(std::move(points));
    } else if (getTabIndex() == 2 && m_stocks) {
        m_stocks->setDatas({{2, 100}, {3, 12500}, {4, 8400}, {5, 3100}, {6, 90}, {7, 140}, {8, 60}, {12, 720}, {1001, 2200}, {1002, 1800}});
    }
}

void KitPanel::onFinish()
{
    askSpend("trade_title", "gallery_finish_ask", kPrice, [] { say(LangManager::Instance()->getStr("gallery_finished")); });
}

} // namespace gallery
