#include "game/city/panels/army/ArmyProduceModules.h"

#include "engine/script/Binder.h"
#include "game/city/CityEvents.h"
#include "game/city/panels/army/ArmyRows.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/SkinModel.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

namespace varn {

namespace {

MainCityModel& city() { return *MainCityModel::Instance(); }

bool isLandingShip(const TroopHome& home) { return home.row.buildingType1 == BuildingType::LandingShip; }

// More of what it holds, at the level that has been researched by now; landing ships keep theirs.
const ConfActor* trainedIn(const TroopHome& home)
{
    const ConfActor* held = home.held();
    return held && !isLandingShip(home) ? city().getCurrentTechActorConf(*held) : held;
}

} // namespace

// ---- More of the same kind

MODULE(ArmyProduceModule, ModuleId::SoldierTraining)
PANEL(ArmyProduceModule, "csd/panel/army_produce_change.csb")
{
    bindCloseButtons();
    content.click("btn_change", &ArmyProduceModule::onBtnChange);
    content.click("btn_add", &ArmyProduceModule::onBtnAdd);
    setTitle(LangManager::Instance()->getStr("actor_change_title"));
    listen(Event::TroopPanelAsked, [this](ModuleType panel, int64_t building) {
        if (panel == getModuleType()) setData(building);
    });
    listen(Event::ProductionAsked, [this] { close(); });
    listen(Event::ProductionSwitchAsked, [this] { close(); });
    listen(Event::SeaTrainingAsked, [this] { close(); });
    redrawOn(&ArmyProduceModule::updateView, Event::ResearchCompleted, Event::BuildingChanged, Event::ActorsAdded);
}

void ArmyProduceModule::setData(int64_t buildingId)
{
    m_buildingId = buildingId;
    m_offer.forget();
    updateView();
}

void ArmyProduceModule::updateView()
{
    const auto home = TroopHome::of(m_buildingId);
    const ConfActor* unit = home ? trainedIn(*home) : nullptr;
    if (!unit) return;
    const PanelPart panel = content();
    const int32_t count = home->roomFor(*unit);
    if (!m_offer.becomes({unit->sn, count})) return;
    bg().plain("node_content.txt_title", home->row.name);
    if (panel.optional("txt_num")) panel.format("txt_num", "common_x_num", count);
    panel.plain("txt_time", isLandingShip(*home) ? "0s" : MainCityModel::getProduceTimeFormatStr(count * unit->trainingTime, 1));
    MainCityModel::setupResIcon(root().node(), "img_res", unit->trainingResource);
    panel.plain("txt_res", std::to_string(int64_t{count} * unit->trainingCost) + secondPriceOf(*unit, count));

    const int32_t icon = portraitIcon(*unit, isLandingShip(*home) ? unit->icon : SkinModel::Instance()->getIcon(unit->sn, 0));
    for (const char* head : {"node_ArmyPhotoSmall_1.img_army", "node_ArmyPhotoSmall_2.img_army"})
        panel.image(head, engine::format("army_head_%d.png", icon));
    panel.image("node_ArmyPhoto.img_army", engine::format("army_photo_%d.png", icon));
}

void ArmyProduceModule::onBtnAdd()
{
    const auto home = TroopHome::of(m_buildingId);
    const ConfActor* unit = home ? home->held() : nullptr;
    if (!unit) return;
    if (home->isOnMap) city().createArmy(unit->category, unit->sn, isLandingShip(*home));
    else city().createSeaArmy(unit->category, unit->sn);
}

void ArmyProduceModule::onBtnChange() { ModuleManager::Instance()->showArmyProduceChange(m_buildingId, true); }

// ---- A kind of the player's choice

MODULE(ArmyProduceChangeModule, ModuleId::SoldierChange)
PANEL(ArmyProduceChangeModule, "csd/panel/army_produce.csb")
{
    constexpr int kColumns = 4;
    bindCloseButtons();
    setTitle(LangManager::Instance()->getStr("actor_change_title"));

    m_grid = makeFlowGrid<DataGrid<ArmyItem, ConfTrain>>(content.find<engine::ScrollView>("scroll"), kColumns);
    m_grid->setName("army_Grid");
    m_grid->m_createItem = [this]() -> ArmyItem* {
        const auto home = TroopHome::of(m_buildingId);
        return home && isLandingShip(*home) ? makeGridItem<ArmyItemLandingShip>(m_grid.get()) : ArmyItem::create(m_grid);
    };
    listen(Event::TroopPanelAsked, [this](ModuleType panel, int64_t building) {
        if (panel == getModuleType()) setData(building);
    });
    listen(Event::ProductionAsked, [this] { close(); });
    listen(Event::ProductionSwitchAsked, [this] { close(); });
    listen(Event::SeaTrainingAsked, [this] { close(); });
    redrawOn(&ArmyProduceChangeModule::updateView, Event::ResearchCompleted, Event::SoldiersActivated);
}

// It keeps out of sight until the tutorial has had the time to follow, and no longer for who asks for it again meanwhile.
void ArmyProduceChangeModule::show()
{
    constexpr float kDelay = 0.2f;
    const bool isOpen = isShowing();
    PanelOn::show();
    if (isOpen) return;
    setVisible(false);
    scheduleOnce([this](float) { Tutorial::showsOtherStep() ? ModuleManager::Instance()->removeNormalModules() : setVisible(true); },
                 kDelay, "delayRemoveArmy");
}

void ArmyProduceChangeModule::setData(int64_t buildingId)
{
    // Another building may need another kind of cards.
    if (std::exchange(m_buildingId, buildingId) != buildingId && m_grid) m_grid->setDatas({});
    updateView();
}

void ArmyProduceChangeModule::updateView()
{
    std::vector<ConfTrain> kinds;
    if (const auto home = TroopHome::of(m_buildingId))
        for (const ConfTrain* kind : city().getArmyList(home->row.buildingType1)) kinds.push_back(*kind);
    if (m_grid) m_grid->setDatas(kinds);
}

ArmyItem* ArmyProduceChangeModule::getItemBySn(int32_t sn) const
{
    for (size_t i = 0; m_grid && i < m_grid->m_vItems.size(); ++i)
        if (m_grid->item(i)->m_data.sn == sn) return m_grid->item(i);
    return nullptr;
}

bool ArmyProduceChangeModule::goBack()
{
    if (Tutorial::guides()) {
        ResponderManager::dispatch(Event::CityDeselectAsked);
        Tutorial::stepBack();
    }
    return PanelOn::goBack();
}

static const auto produceBinding =
    engine::ScriptClass<ArmyProduceModule>("varnmanual", "varn.ArmyProduceModule")
        .base<BaseUIModule>()
        .fn<&ArmyProduceModule::setData>("setData");
static const auto changeBinding =
    engine::ScriptClass<ArmyProduceChangeModule>("varnmanual", "varn.ArmyProduceChangeModule")
        .base<BaseTabsUIModule>()
        // A full building looks like any other.
        .fn<[](ArmyProduceChangeModule& self, int64_t buildingId, std::optional<bool>) { self.setData(buildingId); }>("setData");

} // namespace varn
