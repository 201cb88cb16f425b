/*
 * Shows one unit's description, picture and properties at the level that applies to the player.
 * Callers use open, or setData on a panel that is already there; setData finds the rows and passes
 * them to updateView, which writes the nodes. Events are dispatched around both steps: Setting,
 * Updating, Updated and Set, in that order when the unit is drawn.
 */
#include "game/city/panels/army/ArmyInfoModule.h"

#include "engine/script/Binder.h"
#include "game/city/CityEvents.h"
#include "game/city/building/BuildingUnit.h"
#include "game/city/panels/army/ArmyRows.h"
#include "game/city/panels/tech/TechPictures.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorType.h"
#include "game/config/ConfTech.h"
#include "game/config/ModuleId.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

namespace varn {

namespace {

// A path from the content node. setupActorPropertyNode gets it together with that node, while
// fitRows gets the node it leads to, so both work on the same rows.
constexpr const char* kProperties = "scroll.node_ArmyProperty";

MainCityModel& city() { return *MainCityModel::Instance(); }

// A landing ship may carry a lower level than the researched one.
const ConfActor* shownLevelOf(const ConfActor& asked)
{
    const BuildingUnit* selected = city().getCurrentSelectBuilding();
    return selected && selected->type() == BuildingType::LandingShip ? &asked : city().getCurrentTechActorConf(asked);
}

} // namespace

MODULE(ArmyInfoModule, ModuleId::ArmyInfo)
PANEL(ArmyInfoModule, "csd/panel/army_info.csb")
{
    bindCloseButtons();
    content.visible("btn_back", true);
    for (const int event :
         std::initializer_list<int>{Event::ArmyInfoSetting, Event::ArmyInfoSet, Event::ArmyInfoUpdating, Event::ArmyInfoUpdated})
        listen(event);
    joinBus();
}

void ArmyInfoModule::open(int32_t actorType, int32_t actorSn, bool landingShip)
{
    if (auto* panel = dynamic_cast<ArmyInfoModule*>(ModuleManager::Instance()->showModule(ModuleId::ArmyInfo)))
        panel->setData(actorType, actorSn, landingShip);
}

engine::Sprite* ArmyInfoModule::getIconImage() const { return m_photo; }

void ArmyInfoModule::setData(int32_t actorType, int32_t actorSn, bool landingShip)
{
    const std::string asked = engine::format("%d,%d", actorType, actorSn);
    ResponderManager::dispatch(Event::ArmyInfoSetting, asked);
    // An unknown actor type skips the drawing, yet ArmyInfoSet is still dispatched. A missing unit
    // row, or a next level that is named but has no row, returns before it, so ArmyInfoSetting is
    // not always followed by ArmyInfoSet.
    if (rowOf<ConfActorType>(actorType)) {
        const auto* row = rowOf<ConfActor>(actorSn);
        if (!row) return;
        content().plain("army_desc", row->specialDesc);
        content().plain("army_goledesc", row->goldDesc);
        const ConfActor* unit = shownLevelOf(*row);
        if (!unit || (unit->nextLevelSn != 0 && !rowOf<ConfActor>(unit->nextLevelSn))) return;
        // The tech row is looked up by the sn that was asked for, even when the unit shown is of
        // another level.
        updateView(*unit, rowOf<ConfTech>(actorSn), landingShip);
    }
    ResponderManager::dispatch(Event::ArmyInfoSet, asked);
}

void ArmyInfoModule::updateView(const ConfActor& unit, const ConfTech* tech, bool landingShip)
{
    ResponderManager::dispatch(Event::ArmyInfoUpdating);
    const PanelPart panel = content(), detail = panel.part("node_ArmyPropertyDetail");
    setTitle(LangManager::Instance()->getFormatStr("building_detail_title", unit.name, unit.level));
    panel.plain("node_BuildingInfo.txt_desc", unit.infoDesc);
    panel.fitted("txt_name", unit.name);
    showTechGround(bg(), tech);
    showTechPhoto(m_photo, panel.node("node_ArmyPhoto.img_army"), tech, "army_photo_%d.png", portraitIcon(unit, unit.icon));

    // The property rows are set up first and fitted afterwards, since fitRows works on the node
    // that this call has been given to fill.
    city().setupActorPropertyNode(panel.node(), kProperties, &unit, false, false, landingShip);
    fitRows(panel.node(kProperties));
    detail.plain("node_a.txt_num", std::to_string(unit.population));
    detail.format("node_b.txt_num", "building_time_txt", unit.trainingTime);
    detail.plain("node_c.txt_num", unit.attackTypeText);
    detail.plain("node_d.txt_num", unit.attackTargetText);
    ResponderManager::dispatch(Event::ArmyInfoUpdated);
}

// Scripts reach the panel by these quoted names, so they have to stay as they are when a C++
// method is renamed. open is not among them.
static const auto binding =
    engine::ScriptClass<ArmyInfoModule>("varnmanual", "varn.ArmyInfoModule")
        .base<BaseUIModule>()
        .fn<&ArmyInfoModule::getIconImage>("getIconImage")
        .fn<&ArmyInfoModule::setData>("setData");

} // namespace varn
