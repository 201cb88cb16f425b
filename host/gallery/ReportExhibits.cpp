// The battle reports of the world map and the store of its boxes.
#include "game/config/ModuleId.h"
#include "game/core/layer/LayerManager.h"
#include "game/model/WorldBoxModel.h"
#include "game/model/WorldModel.h"
#include "game/ui/ModuleManager.h"
#include "game/world/reports/WorldReportMenuUi.h"
#include "game/world/reports/WorldReportUi.h"
#include "host/gallery/Exhibits.h"

#include <battle_report.pb.h>
#include <world.pb.h>

namespace gallery {

using namespace varn;

namespace {

// Fills protobuf messages with long texts and large numbers, saves them in the world's models and
// opens the panels that show them. The list and the store read from their models, so saving comes
// before showing. The single report skips the model and is handed to its menu directly. The report
// panels are added to the panel layer by hand and have no module type, hence kNone in the table;
// the store opens through the ModuleManager.
constexpr ModuleType kNone = BaseUIModule::kNoType;
constexpr int32_t kMost = 2'147'483'647;

// One report with every part filled. The id also feeds the battle id, the date and the type, so
// that reports in a list differ; a lost battle can be revenged and brings no bonus.
msg::DBattleReport crowded(int32_t id, int32_t subType, bool won)
{
    msg::DBattleReport report;
    report.set_id(id);
    report.set_reportclass(ReportClass::Defence);
    // Odd ids get type 2 and even ids type 1.
    report.set_type(1 + id % 2);
    report.set_subtype(subType);
    report.set_success(won);
    report.set_canrevenge(!won);
    report.set_bonus(won ? 9999 : 0);
    report.set_battleid(id);
    report.set_date(1'700'000'000'000 + id);
    report.set_title("Wilhelmina Moorwater");
    report.set_subtitle("Your base was raided by the Wardens of the West Wall");
    // Reads the title back, so it must follow set_title.
    report.set_targetname(report.title());
    report.set_targetlevel(120);
    report.set_targetmedal(123'456);
    for (const int32_t currency : {CurrencyType::Gold, CurrencyType::Oil, CurrencyType::Steel, CurrencyType::Crystal}) {
        msg::DResourceReport& taken = *report.add_resource();
        taken.set_type(currency);
        // resource_size() already counts the entry just added, so the shifts are 0, 6, 12 and 18.
        // The amounts run from 2'147'483'647 over 33'554'431 and 524'287 down to 8'191, to show
        // numbers of different widths.
        taken.set_amount(kMost >> (6 * report.resource_size() - 6));
    }
    for (const int32_t sn : {1001, 1002, 1003, 1004, 1005, 1006, 1007, 1011}) {
        msg::DSoldierReport& lost = *report.add_soldier();
        lost.set_sn(sn);
        lost.set_deadamount(120);
    }
    return report;
}

std::function<void()> list(int32_t count)
{
    return [count] {
        constexpr std::pair<int32_t, bool> kKinds[] = {
            {1, true}, {1, false}, {ReportSubType::Conquest, true}, {ReportSubType::Subjugated, false}};
        msg::SCBattleReportInfo all;
        // Ids start at 1, so the first report takes the second kind and id 4 the first one. Twelve
        // reports show each kind three times; with a count of 0 an empty list is saved.
        for (int32_t id = 1; id <= count; ++id) *all.add_reports() = crowded(id, kKinds[id % 4].first, kKinds[id % 4].second);
        WorldModel::Instance()->saveBattleReports(all.reports());
        WorldReportUi* panel = WorldReportUi::create();
        LayerManager::PanelLayer()->addChild(panel);
        panel->show();
    };
}

void showReport()
{
    // An empty node that only marks the spot to which the menu belongs.
    engine::Node* place = engine::Node::create();
    place->setPosition(1100, 400);
    WorldReportMenuUi* menu = WorldReportMenuUi::create();
    LayerManager::PanelLayer()->addChild(place);
    LayerManager::PanelLayer()->addChild(menu);
    // A named local, because BattleReportData takes its address; it lives until the menu has been
    // shown.
    const msg::DBattleReport report = crowded(1, 1, true);
    menu->setData(BattleReportData(&report), place);
    menu->show();
}

std::function<void()> store(int32_t amount)
{
    return [amount] {
        msg::SCBoxInfo boxes;
        // A store of 0 still gets its three shelves, each with amount 0, so the empty store is
        // told so and not left without data.
        for (const int32_t type : {2, 3, 4}) {
            msg::DBoxStore& shelf = *boxes.add_store();
            shelf.set_type(type);
            shelf.set_amount(amount);
        }
        WorldBoxModel::Instance()->saveDatas(boxes);
        ModuleManager::Instance()->showModule(ModuleId::WorldBoxStore);
    };
}

// The list asks the server for its own reports once it has slid in, after 0.3 s.
// clang-format off
const Exhibits reports{
    {"reports_empty",   kNone,                   list(0),  0.28f},
    {"reports_full",    kNone,                   list(12), 0.28f},
    {"report_crowded",  kNone,                   showReport},
    {"box_store_empty", ModuleId::WorldBoxStore, store(0)},
    {"box_store_full",  ModuleId::WorldBoxStore, store(1)},
};
// clang-format on

} // namespace

} // namespace gallery
