/*
 * Fills a panel with one level of a building: its texts, its properties, a bunker's stock and a
 * model that turns now and then. setData finds the row to show and passes it to updateView, which
 * does the drawing. A change of the same building comes back through setData, and its removal
 * closes the panel. Events mark the progress for listeners on the bus: two go out before the
 * drawing and two after it.
 */
#include "game/city/panels/BuildingDetailModule.h"

#include "engine/node/Actions.h"
#include "engine/script/Binder.h"
#include "game/animation/ActorAnimation.h"
#include "game/city/CityEvents.h"
#include "game/city/panels/BuildingRows.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ModuleId.h"
#include "game/core/base/CalculateUtil.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/MainCityModel.h"
#include "game/panels/ItemUtil.h"
#include "game/ui/PanelPictures.h"

namespace varn {

MODULE(BuildingDetailModule, ModuleId::BuildingDetail)
PANEL(BuildingDetailModule, "csd/panel/building_info.csb")
{
    bindCloseButtons();
    content.text("node_have.txt_title", "building_info_have_title");
    // An upgrade gives the building another confid, so the row is taken from the event and not
    // from what was shown before.
    listen(Event::BuildingChanged, [this](BuildingData* building) {
        if (building && building->id == m_id) setData(building->confid, m_id);
    });
    listen(Event::BuildingRemoved, [this](int64_t id) {
        if (id == m_id) remove();
    });
    for (const int event : std::initializer_list<int>{
             Event::BuildingDetailSetting, Event::BuildingDetailSet, Event::BuildingDetailUpdating, Event::BuildingDetailUpdated})
        listen(event);
    joinBus();
}

ActorAnimation* BuildingDetailModule::getIconImage() const { return m_model; }

void BuildingDetailModule::setData(int32_t sn, int64_t id)
{
    const std::string asked = std::to_string(sn) + "," + std::to_string(id);
    // This goes out before the row is looked up, so a listener may hear it without the later
    // BuildingDetailSet when a row or its next level is missing.
    ResponderManager::dispatch(Event::BuildingDetailSetting, asked);
    const auto* given = rowOf<ConfBuilding>(sn);
    if (!given) return;
    // It has to be set before updateView, which finds the name, the stars and the bunker by it.
    m_id = id;
    content().plain("building_desc", given->specialDesc);
    const ConfBuilding* row = MainCityModel::Instance()->getCurrentTechBuildingConf(*given);
    if (!row || !nextLevelOf(*row)) return;
    updateView(*row);
    ResponderManager::dispatch(Event::BuildingDetailSet, asked);
}

void BuildingDetailModule::updateView(const ConfBuilding& row)
{
    constexpr const char* kProperties = "panel.scroll.node_BuildingProperty";
    ResponderManager::dispatch(Event::BuildingDetailUpdating);
    const MainCityModel& city = *MainCityModel::Instance();
    const PanelPart panel = content();
    const BuildingData* building = city.getBuildingDataById(m_id);
    // The name stays empty when m_id stands for no building of the city, and for types without
    // numbered names; the title then falls back on the name in the row.
    const std::string numbered = building ? numberedNameOf(*building) : "";
    setTitle(LangManager::Instance()->getFormatStr("building_detail_title", numbered.empty() ? row.name : numbered, row.level));
    panel.plain("node_BuildingInfo.txt_desc", row.infoDesc);
    const auto* star = city.getDefenceBuilding(m_id) ? city.getDefenceBuildingStarLevel(m_id) : city.getTbStarCur(row.buildingType1);
    city.setupBuildingPropertyNode(panel.node(), kProperties, &row, false, false, star);
    fitRows(panel.node(kProperties));
    showBunker(building);

    // A refresh may give back the actor that is already there. Its turning is still going on then,
    // and a second start would have two chains of turns pull at one model.
    const ActorAnimation* before = m_model;
    m_model = placeActor(panel.node("node_BuildingPhoto.node_building"), row.buildingCsdImage, Placing(row));
    // The directions of a wall are its shapes.
    if (m_model && m_model != before && row.buildingType1 != BuildingType::Wall) turnModel(m_model->getAngle());
    ResponderManager::dispatch(Event::BuildingDetailUpdated);
}

void BuildingDetailModule::showBunker(const BuildingData* building)
{
    const auto* bunker = dynamic_cast<const BunkerData*>(building);
    content().visible("node_have", bunker != nullptr);
    if (!bunker) return;
    // The order of the currencies decides the line: oil goes to node_1, gold to node_2, steel to
    // node_3.
    int number = 0;
    for (const int32_t currency : {CurrencyType::Oil, CurrencyType::Gold, CurrencyType::Steel}) {
        const PanelPart line = content().part("node_have.node_" + std::to_string(++number));
        line.image("img_res", ItemUtil::getResIcon(currency));
        line.plain("txt_res", std::to_string(bunker->getResource(currency)));
    }
}

// A second for a turn, then a rest.
void BuildingDetailModule::turnModel(float from)
{
    constexpr float kLongestRest = 5;
    ActorAnimation* model = m_model;
    const float to = CalculateUtil::Random(0, 360);
    const auto turn = [model](float angle) { model->doTurn(CalculateUtil::NormalizeRotation(angle)); };
    // The rest may outlast the panel, hence the weak pointer. The angle reached becomes the start
    // of the next turn, so the model goes on from where it stopped instead of jumping.
    const auto again = [panel = engine::WeakPtr<BuildingDetailModule>(this), to] {
        if (panel && panel->m_model) panel->turnModel(to);
    };
    using namespace engine::actions;
    // The last step calls turnModel again with new random values, which makes the movement endless
    // without a repeating action; the rest lasts from 0 to 5 seconds.
    model->runAction(sequence({value(1, from, to, turn), delay(CalculateUtil::Random(0, kLongestRest)), call(again)}));
}

static const auto binding =
    engine::ScriptClass<BuildingDetailModule>("varnmanual", "varn.BuildingDetailModule")
        .base<BaseUIModule>()
        .fn<&BuildingDetailModule::getIconImage>("getIconImage");

} // namespace varn
