/*
 * Shows the name of the selected building with its buttons, and turns taps on them into commands
 * for the city, the walls or the detail panel. It remembers no building: selected() asks the city
 * anew for each update and tap. The owner hands over the city first, then calls show() and
 * remove() as the selection comes and goes; without a selection updateView() and the button
 * handlers do nothing.
 */
#include "game/world/fortress/ResCityBuildingUIModule.h"

#include "game/city/panels/BuildingDetailModule.h"
#include "game/city/scene/ResCity.h"
#include "game/city/wall/WallGroupUnit.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ModuleId.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/WorldModel.h"
#include "game/net/requests/WorldCSHelper.h"
#include "game/ui/ModuleManager.h"

#include <world.pb.h>

namespace varn {

namespace {

void onMoveList(const std::vector<msg::DBuildingMove>& moves)
{
    // The moves go out under the id of the contested fortress, so without its info nothing is
    // sent.
    if (const auto* fortress = WorldModel::Instance()->getContestFortreeInfo())
        WorldCSHelper::CSMoveContestedBuildings(fortress->id(), moves);
}

bool hasLevels(int32_t buildingClass) { return buildingClass != BuildingClass::Obstacle && buildingClass != BuildingClass::Decoration; }

} // namespace

PANEL(ResCityBuildingUIModule, "csd/mainface/main_building_info_0.csb")
{
    ViewSizeManager::DoLayout(root.node());
    const PanelPart buttons = root.part("btn_node");
    buttons.text("btn_info.txt_1", "building_info_xinxi");
    buttons.text("btn_wall_row.txt_1", "building_info_zhenghang");
    buttons.text("btn_wall_turn.txt_1", "building_info_xuanzhuan");
    buttons.click("btn_info", &ResCityBuildingUIModule::onBtnInfo);
    buttons.click("btn_wall_row", &ResCityBuildingUIModule::onBtnWallSelect);
    buttons.click("btn_wall_turn", &ResCityBuildingUIModule::onBtnWallRotate);
}

void ResCityBuildingUIModule::setCurrentCity(ResCity* city) { m_city = city; }

// Null without a city as well as without a selection, so callers need only one test.
BuildingUnit* ResCityBuildingUIModule::selected() const { return m_city ? m_city->getCurrentBuilding() : nullptr; }

void ResCityBuildingUIModule::show()
{
    setVisible(true);
    // The fade plays only if appear() agrees, but the view is refreshed either way, because show()
    // is also called when the selection passes from one building to another.
    if (appear()) DisplayUtil::PlayNodeAnimationByName(m_pCSBNode, "fade_in", false);
    updateView();
}

void ResCityBuildingUIModule::remove()
{
    if (!leave()) return;
    // The node stays visible until the fade has ended. The callback asks isShowing() instead of
    // simply hiding, as show() may have been called again during the fade.
    DisplayUtil::PlayNodeAnimationByNameWithCallback(m_pCSBNode, "fade_out", false, [this] { setVisible(isShowing()); });
}

bool ResCityBuildingUIModule::goBack()
{
    if (!selected()) return false;
    m_city->touchUnit(nullptr);
    return true;
}

void ResCityBuildingUIModule::updateView()
{
    const BuildingUnit* unit = selected();
    if (!unit) return;
    const UnitConfig& conf = *unit->getConf();
    // The wall group has to be tested first, or it would count as a class with levels and be
    // looked up by its sn. A building "Mill" whose row has level 3 reads "Mill(lv 3)"; if it has
    // no row, the former text stays.
    if (conf.buildingClass == BuildingClass::WallGroup) root().text("txt_name", "wallgroup_detail_title");
    else if (!hasLevels(conf.buildingClass)) root().plain("txt_name", conf.name);
    else if (const auto* row = rowOf<ConfBuilding>(conf.sn)) root().plain("txt_name", engine::format("%s(lv %d)", conf.name, row->level));
    updateButtonLayout();
}

// Round the middle, in this order.
void ResCityBuildingUIModule::updateButtonLayout()
{
    constexpr float kSpacing = 90;
    const auto* wall = dynamic_cast<const WallUnit*>(selected());
    const std::pair<const char*, bool> buttons[] = {
        {"btn_node.btn_info", true},
        {"btn_node.btn_wall_row", wall && wall->getNeibourCount() > 0},
        {"btn_node.btn_wall_turn", dynamic_cast<const WallGroupUnit*>(selected()) != nullptr}};
    const auto count = std::ranges::count_if(buttons, [](const auto& button) { return button.second; });
    // The info button is in each layout, so count is at least 1. One button stands at 0, two at
    // -45 and 45, three at -90, 0 and 90.
    float x = -static_cast<float>(count - 1) * kSpacing / 2;
    for (const auto& [path, shown] : buttons) {
        engine::Node* button = root().node(path);
        if (!button) continue;
        button->setVisible(shown);
        // Only a shown button moves x on, so hidden ones leave no gap.
        if (shown) button->setPositionX(std::exchange(x, x + kSpacing));
    }
}

// A row of walls has no record of its own, and is explained as its walls are.
void ResCityBuildingUIModule::onBtnInfo()
{
    const BuildingUnit* unit = selected();
    if (!unit || !rowOf<ConfBuilding>(unit->getSn())) return;
    // Taken before the panel opens, so that the unit is not needed afterwards.
    const int32_t sn = unit->getSn();
    if (auto* panel = dynamic_cast<BuildingDetailModule*>(ModuleManager::Instance()->showModule(ModuleId::BuildingDetail)))
        panel->setData(sn, 0);
}

void ResCityBuildingUIModule::onBtnWallSelect()
{
    // What selectWalls() returns becomes the touched unit, and onMoveList goes along to send the
    // moves. A wall that is not laid down is left alone.
    if (auto* wall = dynamic_cast<WallUnit*>(selected()); wall && wall->isLayDown()) m_city->touchUnit(wall->selectWalls(onMoveList));
}

void ResCityBuildingUIModule::onBtnWallRotate()
{
    if (auto* row = dynamic_cast<WallGroupUnit*>(selected())) row->rotate();
}

} // namespace varn
