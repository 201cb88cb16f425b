/*
 * Lists the fortresses that drop one item and leads from a row to the world map. setData collects
 * the matching rows of the fortress table, and updateView draws them into four fixed rows of the
 * layout. It runs again whenever a fortress changes, because progress and openness come from the
 * world model and not from the table.
 */
#include "game/city/panels/tech/ItemDropModule.h"

#include "engine/script/Binder.h"
#include "game/city/CityEvents.h"
#include "game/config/ConfCloud.h"
#include "game/config/ConfFortress.h"
#include "game/config/ConfMissionNpc.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <world.pb.h>

namespace varn {

namespace {

constexpr size_t kRows = 4;

std::string rowPath(size_t index) { return "node_content.node_" + std::to_string(index + 1); }

void showFortress(const PanelPart& row, const ConfFortress& fortress)
{
    if (const auto* npc = rowOf<ConfMissionNpc>(fortress.npc)) row.plain("txt_1", npc->name);
    const msg::DFortress* known = WorldModel::Instance()->getFortressById(fortress.sn);
    const auto* cloud = rowOf<ConfCloud>(fortress.cloud);
    row.enabled("btn_1", known != nullptr);
    // A fortress known to the world model is open. With a total it shows its progress, such as
    // "3/5"; without one the text is emptied. For an unknown one the radar is named as the reason
    // only while its level is below what the cloud asks for, say 2 of 5.
    if (known) row.plain("txt_2", known->has_totalcount() ? engine::format("%d/%d", known->count(), known->totalcount()) : "");
    else if (cloud && MainCityModel::Instance()->levelOf(BuildingType::Radar) < cloud->radarLevel)
        row.format("txt_2", "fortress_not_open_radar", cloud->radarLevel);
    else row.text("txt_2", "fortress_not_open");
}

} // namespace

MODULE(ItemDropModule, ModuleId::ItemDrop)
PANEL(ItemDropModule, "csd/panel/building_research_tips.csb")
{
    root.click("panel_close_self", &ItemDropModule::close);
    root.text("node_content.txt_tips", "army_tech_tip");
    if (root.optional("node_content.btn_close")) root.click("node_content.btn_close", &ItemDropModule::close);
    for (size_t index = 0; index < kRows; ++index) root.click(rowPath(index) + ".btn_1", [this, index] { onBtnGoFortress(index); });
    listen(Event::FortressChanged, &ItemDropModule::updateView);
    // The list is still empty here, so all rows are hidden until setData brings an item.
    updateView();
}

void ItemDropModule::show()
{
    PanelModule::show();
    DisplayUtil::PlayNodeAnimationByName(m_pCSBNode, "fade_in", false);
}

void ItemDropModule::setData(int32_t itemSn)
{
    m_fortresses.clear();
    // Pointers into the table are kept, not copies, so they hold only as long as its rows stay in
    // place. All matches are kept in the table's order, though only the first four find a row.
    for (const auto& [sn, fortress] : ConfFortress::m_rows)
        if (fortress.dropId == itemSn) m_fortresses.push_back(&fortress);
    updateView();
}

void ItemDropModule::updateView()
{
    if (engine::Node* word = root().optional("node_content.node_empty")) word->setVisible(m_fortresses.empty());
    for (size_t index = 0; index < kRows; ++index) {
        root().visible(rowPath(index), index < m_fortresses.size());
        if (index < m_fortresses.size()) showFortress(root().part(rowPath(index)), *m_fortresses[index]);
    }
}

void ItemDropModule::onBtnGoFortress(size_t index)
{
    // The handlers are bound once for all four rows, whatever the length of the list, so the index
    // is checked at the press.
    if (index >= m_fortresses.size()) return;
    // The target is set before the world module is shown, so it is already there when that opens.
    WorldModel::Instance()->setGoSelectCityId(m_fortresses[index]->sn);
    ResponderManager::dispatch(Event::CityDeselectAsked);
    // The panels of research would lie over the map.
    ModuleManager::Instance()->removeNormalModules();
    ModuleManager::Instance()->showModule(ModuleId::World);
}

static const auto binding =
    engine::ScriptClass<ItemDropModule>("varnmanual", "varn.ItemDropModule").base<BaseUIModule>().fn<&ItemDropModule::setData>("setData");

} // namespace varn
