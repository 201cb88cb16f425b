/*
 * Shows one battle report as a row: title, time, the mark of a new report and the colours of its
 * outcome. The grid hands each row its data through setData, which keeps a copy and leaves the
 * outcome to showOutcome. A tap marks the report as read in the model, then tells the rest of the
 * game by two events: one to recount the unread reports, one to show this report on the map.
 */
#include "game/world/reports/BattleReportItem.h"

#include "engine/script/Binder.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/WorldModel.h"
#include "game/net/requests/FightCSHelper.h"
#include "game/world/WorldEvents.h"

#include <shared.pb.h>

namespace varn {

namespace {

constexpr const char* CSDBattleReportItem = "csd/panel/report_item.csb";

const char* baseImage(const msg::DBattleReport& report)
{
    // The reportclass counts only for a fight with another player; any other type gets the same
    // base whichever tab it is in.
    if (report.type() != kPlayerReport) return "world_base_1_4.png";
    return report.reportclass() == ReportClass::Attack ? "world_base_2.png" : "world_base_myself.png";
}

} // namespace

bool BattleReportItem::init()
{
    m_fWidth = 346;
    m_fHeight = 116;
    if (!loadLayout(CSDBattleReportItem, {"size", "bg_0"})) return false;
    root().tap("btn_view", &BattleReportItem::onBtn);
    return true;
}

void BattleReportItem::setData(const BattleReportData& data)
{
    m_data = data;
    const msg::DBattleReport* report = m_data.getData();
    if (!report) return;
    const PanelPart row = root();
    row.fitted("txt_title", report->title());
    row.plain("txt_time", TimeUtil::GetLocalTimeOfFullFormat("%04d-%02d-%02d %02d:%02d:%02d", report->date()));
    // An unread report of another type never bears the mark.
    row.visible("txt_new", !report->read() && report->type() == kPlayerReport);
    row.image("img_base", baseImage(*report));
    row.visible("icon_revenge", report->canrevenge());
    showOutcome(*report);
}

void BattleReportItem::showOutcome(const msg::DBattleReport& report)
{
    constexpr engine::Color3B kWon{0, 89, 186}, kConquered{131, 0, 186}, kLost{186, 134, 0}, kAsItIs{255, 255, 255};
    // The subtype counts only together with the right outcome: a lost fight of subtype Conquest is
    // shown as a plain loss, and a won one of subtype Subjugated as a plain win. So exactly one of
    // the three nodes below is visible.
    const bool won = report.success(), conquered = won && report.subtype() == ReportSubType::Conquest;
    const bool subjugated = !won && report.subtype() == ReportSubType::Subjugated;
    const PanelPart row = root();
    row.visible("node_win", won && !conquered);
    row.visible("node_conquer", conquered);
    row.visible("node_lose", !won);
    row.visible("icon_res_diamond", won && report.bonus() > 0);
    row.image("img_report_bg", subjugated ? "report_bg_2.png" : "report_bg_3.png");
    // White leaves the image's own colours, which is why a subjugation, with a background of its
    // own, is not tinted.
    if (engine::Node* ground = row.node("img_report_bg"))
        ground->setColor(conquered ? kConquered : won ? kWon : subjugated ? kAsItIs : kLost);
}

void BattleReportItem::onBtn()
{
    const msg::DBattleReport* report = m_data.getData();
    if (!report) return;
    // Kept apart from the report, so the last event can carry it whatever listeners of the one
    // before do to this row.
    const int64_t id = report->id();
    WorldModel::Instance()->readBattleReport(id);
    // The row's own copy still says unread, so the mark is hidden by hand.
    root().visible("txt_new", false);
    WorldModel::Instance()->setReportTargetName(report->targetname());
    // Must follow the marking in the model, from which the list of reports counts its unread ones
    // again.
    ResponderManager::dispatch(Event::ReportsRead);
    ResponderManager::dispatch(Event::ReportOnMapAsked, id);
}

// A row that the scripts make belongs to no list.
static const auto binding =
    engine::ScriptClass<BattleReportItem>("varnui", "varn.BattleReportItem")
        .base<engine::Layer>()
        .fn<[] { return static_cast<BattleReportItem*>((new BattleReportItem(nullptr))->autorelease()); }>("new")
        .fn<[] { return BattleReportItem::create(nullptr); }>("create")
        .fn<&BattleReportItem::init>("init")
        .fn<[](BattleReportItem& self, std::optional<engine::Node*>) { self.onBtn(); }>("onBtn");

} // namespace varn
