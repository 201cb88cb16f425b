/*
 * Shows one battle report in a menu that is used again for report after report. setData must come
 * before show: it keeps the report and the place and fills the menu, while show puts the menu at
 * the place and makes it visible. Closing only hides it, so updateView sets each optional part
 * anew, shown or hidden, and nothing of the former report remains. The buttons act on the report
 * held at the time of the tap: replay and reward then close the menu, revenge leaves it open.
 */
#include "game/world/reports/WorldReportMenuUi.h"

#include "engine/script/Binder.h"
#include "game/config/ConfActor.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/SkinModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/CustomMsgHelper.h"
#include "game/net/requests/FightCSHelper.h"
#include "game/world/menus/PlaceDeeds.h"

#include <battle_report.fwd.h>
#include <battle_report.pb.h>

namespace varn {

namespace {

constexpr const char* CSDWorldReportMenuUi = "csd/panel/report_view.csb";

// Fills a slot for each entry, as far as the layout has slots, and hides the others. Without entries a word stands there.
template <class Entries, class Fill>
void fillSlots(const PanelPart& row, const char* slotName, const char* nothing, const Entries& entries, Fill fill)
{
    // Only an upper bound. The first number without a slot ends the loop, so the layout must
    // number its slots from 1 without gaps. With four slots and two entries, 1 and 2 are filled, 3
    // and 4 hidden, and the search for 5 ends it; of six entries the last two would not be shown.
    constexpr int kMostSlots = 10;
    for (int i = 0; i < kMostSlots; ++i) {
        const std::string name = engine::format(slotName, i + 1);
        if (!row.optional(name)) break;
        row.visible(name, i < std::ssize(entries));
        if (i < std::ssize(entries)) fill(row.part(name), entries[static_cast<size_t>(i)]);
    }
    if (engine::Node* word = row.optional(nothing)) word->setVisible(entries.empty());
}

int32_t iconOf(const ConfActor& unit, const msg::DBattleReport& report)
{
    // The report names the skins by kind of unit, not by single unit, so every unit of a category
    // shares its skin. Without an entry the unit keeps its usual icon.
    const auto skin = std::ranges::find(report.atkskininfos(), unit.category, &msg::DBattleSkin::actortype);
    return skin == report.atkskininfos().end() ? unit.icon : SkinModel::Instance()->getIcon(unit.sn, skin->skinsn());
}

const char* spoilsTitle(const msg::DBattleReport& report)
{
    // Success is asked first, so the subtype Tribute changes the title only of a lost fight.
    if (report.success()) return "world_battle_report_get_res";
    return report.subtype() == ReportSubType::Tribute ? "world_battle_report_loss_res2" : "world_battle_report_loss_res";
}

} // namespace

PANEL(WorldReportMenuUi, CSDWorldReportMenuUi)
{
    ViewSizeManager::DoLayout(root.node());
    addOneTouchEvent();
    // The closing area lets a touch through to what lies beneath it.
    DisplayUtil::setSwallowTouches(root.node(), "panel_close_self", false);
    // Read at each call rather than now, as the menu is built before it has a report and later
    // shows others; 0 without one.
    const auto shown = [this] { return m_data.getData() ? m_data.getData()->id() : 0; };
    content.click("btn_replay", &WorldReportMenuUi::onBtnReplay);
    content.click("node_res_reward.btn_reward", &WorldReportMenuUi::onBtnGetReward, MsgId::CSObtainReportReward, shown);
    content.click("btn_revenge", &WorldReportMenuUi::onBtnRevent, MsgId::CSBattleReportRevengeView, shown);
    content.visible("btn_replay", false);
    content.visible("node_res_reward", false);
}

void WorldReportMenuUi::setData(const BattleReportData& data, engine::Node* place)
{
    m_data = data;
    m_place = place;
    updateView();
}

// A place at the map's edge cannot be brought to where it should be; the menu stays on the screen all the same.
void WorldReportMenuUi::show()
{
    constexpr engine::Vec2 kFoot{0, -20};
    engine::Node* menu = m_pContentNode;
    // The place is held weakly: if its node has left the map, the menu is not shown.
    if (!menu || !m_place) return;
    // The offset is in the place's own space, so it follows the scale of the map. The point is
    // worked out once for each show; the menu does not move along with the map afterwards.
    engine::Vec2 point = m_place->toWorld(kFoot);
    if (const engine::Node* size = content().optional("size")) {
        const engine::Rect box = size->boundingBox();
        const engine::Size screen = ViewSizeManager::Instance()->getDesignSize();
        // The box is measured from the menu's origin, so the limits are those of the origin. With
        // a box from -150, 300 wide, on a screen of 1136, x may run from 150 to 986, and a place
        // at 1100 puts the menu at 986. The lower limit is applied last: a box wider than the
        // screen keeps its left edge in view.
        point.x = std::max(std::min(point.x, screen.width - box.x - box.width), -box.x);
        point.y = std::max(std::min(point.y, screen.height - box.y - box.height), -box.y);
    }
    // A position is relative to the parent, so the point on the screen is converted first.
    menu->setPosition(menu->parent()->toNode(point));
    setVisible(true);
}

void WorldReportMenuUi::updateView()
{
    const msg::DBattleReport* report = m_data.getData();
    if (!report) return;
    const PanelPart menu = content(), target = menu.part("node_battle_player_item");
    menu.fitted("txt_title_1", report->subtitle());
    target.plain("txt_level", std::to_string(report->targetlevel()));
    target.fitted("without_guild.txt_playername", report->targetname());
    target.plain("without_guild.icon_honor.txt_num", std::to_string(report->targetmedal()));
    menu.text("txt_title_2", spoilsTitle(*report));
    showResources(*report);
    showLosses(*report);
    menu.plain("node_res_reward.txt_res", std::to_string(report->bonus()));
    // The button for the reward sits inside this node, so a report without a bonus offers nothing
    // to collect.
    menu.visible("node_res_reward", report->bonus() > 0);
    menu.visible("btn_replay", report->battleid() > 0);
    menu.visible("btn_revenge", report->canrevenge());
}

void WorldReportMenuUi::showResources(const msg::DBattleReport& report)
{
    const std::vector<msg::DResourceReport> resources(report.resource().begin(), report.resource().end());
    fillSlots(content(), "node_res_%d", "txt_no_resources", resources, [](const PanelPart& slot, const msg::DResourceReport& resource) {
        MainCityModel::setupResIcon(slot.node(), "img_res", resource.type());
        slot.fitted("txt_res", std::to_string(resource.amount()));
    });
}

void WorldReportMenuUi::showLosses(const msg::DBattleReport& report)
{
    std::vector<msg::DSoldierReport> losses;
    // Squads without dead are dropped before the slots are dealt out. They leave no gaps, and the
    // word for no losses appears even when squads fought but none of them lost anyone.
    std::ranges::copy_if(report.soldier(), std::back_inserter(losses), [](const auto& squad) { return squad.deadamount() > 0; });
    const auto fill = [&report](const PanelPart& slot, const msg::DSoldierReport& lost) {
        // The number needs no row of the config, so it is written before the unit is looked up.
        slot.format("txt_num", "common_x_num", lost.deadamount());
        const auto* unit = rowOf<ConfActor>(lost.sn());
        if (!unit) return;
        slot.format("txt_level", "common_lv_format", unit->level);
        slot.image("node_ArmyPhotoSmall.img_army", engine::format("army_head_%d.png", iconOf(*unit, report)));
    };
    fillSlots(content().part("node_army_item"), "node_%d", "txt_no_losses", losses, fill);
}

void WorldReportMenuUi::onBtnReplay()
{
    if (const msg::DBattleReport* report = m_data.getData()) {
        // The journey is begun before the request goes out, so it is in place when the answer
        // arrives.
        WorldModel::Instance()->journey().begin(report->fortressid());
        CustomMsgHelper::CSBattleReview(report->battleid(), "");
    }
    remove();
}

void WorldReportMenuUi::onBtnGetReward()
{
    if (const msg::DBattleReport* report = m_data.getData()) FightCSHelper::CSObtainReportReward(report->id());
    remove();
}

void WorldReportMenuUi::onBtnRevent()
{
    const msg::DBattleReport* report = m_data.getData();
    if (!report) return;
    // The journey and the search type are both set before the request, for the same reason as in
    // the replay.
    WorldModel::Instance()->journey().begin();
    WorldModel::Instance()->setSearchType(SearchType::Plain); // the last scouts may have been turned away
    FightCSHelper::CSBattleReportRevengeView(report->id());
}

using Ignored = std::optional<engine::Node*>;
// Scripts may pass the tapped node or leave it out; it is not used. For them onTouch does the same
// as onBtnHide.
static const auto binding =
    engine::ScriptClass<WorldReportMenuUi>("varnui", "varn.WorldReportMenuUi")
        .base<BaseUIModule>()
        .constructor()
        .fn<&WorldReportMenuUi::create<>>("create")
        .fn<[](WorldReportMenuUi& self, Ignored) { self.onBtnGetReward(); }>("onBtnGetReward")
        .fn<[](WorldReportMenuUi& self, Ignored, std::optional<int>) { self.remove(); }>("onBtnHide")
        .fn<[](WorldReportMenuUi& self, Ignored) { self.onBtnReplay(); }>("onBtnReplay")
        .fn<[](WorldReportMenuUi& self, Ignored) { self.onBtnRevent(); }>("onBtnRevent")
        .fn<[](WorldReportMenuUi& self, Ignored, std::optional<int>) { self.remove(); }>("onTouch")
        .fn<&WorldReportMenuUi::updateView>("updateView");

} // namespace varn
