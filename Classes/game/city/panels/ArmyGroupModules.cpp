/*
 * Two panels that let the player choose how troops are deployed and which squad a building's
 * troops belong to. Each marks a choice locally through choose() and sends a request only on
 * confirming, and only if the choice differs from the current state. Both read that state from
 * MainCityModel each time they need it, and the lookups may give null, which leads to a default
 * choice or to no request.
 */
#include "game/city/panels/ArmyGroupModules.h"

#include "engine/base/Log.h"
#include "game/city/CityEvents.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ModuleId.h"
#include "game/core/audio/AudioManager.h"
#include "game/model/GameFunction.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"

namespace varn {

namespace {

const MainCityModel& city() { return *MainCityModel::Instance(); }
// Null when there is no such building or its record is of another type, so each caller has to
// check.
HeaderQuarterData* headquarters() { return dynamic_cast<HeaderQuarterData*>(city().getBuildingDataByType(BuildingType::Headquarters)); }
const BaseTroopData* troopsOf(int64_t id) { return dynamic_cast<BaseTroopData*>(city().getBuildingDataById(id)); }

} // namespace

MODULE(ChangeDeployModule, ModuleId::ChangeDeploy)
PANEL(ChangeDeployModule, "csd/panel/army_deploy_view.csb")
{
    bindCloseButtons();
    // In other frames it only keeps touches from what lies below.
    if (bg.optional("panel_stop")) bg.click("panel_stop", &ChangeDeployModule::close);
    bg.text("node_content.txt_title", "change_deploy_title");
    // The two buttons just move the mark; the record and the server learn of it from btn_yes.
    content.click("node_1.btn_1", [this] { choose(OneByOne); });
    content.click("node_2.btn_1", [this] { choose(BySquads); });
    content.click("btn_yes", &ChangeDeployModule::onBtnConfirm);
}

void ChangeDeployModule::show()
{
    PanelModule::show();
    // Without headquarters, squads are marked, but confirming then sends nothing.
    choose(headquarters() ? headquarters()->mode : BySquads);
}

void ChangeDeployModule::choose(int32_t mode)
{
    m_mode = mode;
    content().visible("node_1.node_selected", mode == OneByOne);
    content().visible("node_2.node_selected", mode == BySquads);
}

// The server does not answer it.
void ChangeDeployModule::onBtnConfirm()
{
    AudioManager::playChangeDeploy();
    // As no answer will bring the new mode, the record is changed here, and the old value returned
    // by the exchange tells whether there is anything to send.
    if (HeaderQuarterData* record = headquarters(); record && std::exchange(record->mode, m_mode) != m_mode)
        BuildingCSHelper::CSChangeDeploymentMode(m_mode);
    remove();
}

MODULE(ChangeTeamModule, ModuleId::ChangeTeam)
PANEL(ChangeTeamModule, "csd/panel/army_group_view.csb")
{
    bindCloseButtons();
    bg.text("node_content.txt_title", "change_team");
    DisplayUtil::AddClickEventListener(content.node(), "btn_yes", engine::whileAlive(this, [this](auto...) { onOkClick(); })); // no sound
    // The cards do not call choose() themselves: a click dispatches this event with the squad's
    // number, and the panel hears it here.
    listen(Event::ArmyGroupRowPicked, &ChangeTeamModule::choose);
    // The panel is about one building and closes with it; the removal of others is ignored.
    listen(Event::BuildingRemoved, [this](int64_t id) {
        if (id == m_buildingId) remove();
    });
}

void ChangeTeamModule::show()
{
    PanelModule::show();
    // Remembered for as long as the panel is shown, because the selection in the city can change
    // meanwhile.
    m_buildingId = city().getCurrentSelectBuildingId();
    for (int32_t squad = 0; squad < kSquads; ++squad) fillCard(squad);
    const BaseTroopData* troops = troopsOf(m_buildingId);
    // A building without a troop record starts with squad 0 marked.
    choose(troops ? troops->controlGroup : 0);
}

PanelPart ChangeTeamModule::card(int32_t squad) { return content().part("node_" + std::to_string(squad + 1)); }

void ChangeTeamModule::fillCard(int32_t squad)
{
    // Each squad is a function of its own, numbered on from FirstSquad, with its own level of the
    // headquarters.
    const int32_t level = GameFunction::levelOf(GameFunction::FirstSquad + squad);
    const bool locked = city().getHeadquartersLevel() < level;
    engine::log("hq.level:%d,  unlock.level:%d", city().getHeadquartersLevel(), level);
    const PanelPart face = card(squad);
    if (face.node()) face.node()->setVisible(true);
    // Text keys count squads from 0, nodes and images from 1: squad 2 is on node_3 with
    // "team_name_2" and the picture ending in 3.
    face.text("iconbg.icon_txt", "team_name_" + std::to_string(squad));
    face.text("txt_name", "team_" + std::to_string(squad));
    face.image("iconbg.img_skill", engine::format("mainui_x_team_new_%d.png", squad + 1));
    face.visible("panel_hide", locked);
    face.format("panel_hide.txt_notice", "building_upgrade_unlock_1", level);
    // A locked card stays visible under its notice but does not react. Whether it is locked is
    // fixed when the card is filled, so an upgrade shows only after the next show().
    face.click("btn_1", [squad, locked] {
        if (!locked) ResponderManager::dispatch(Event::ArmyGroupRowPicked, squad);
    });
}

void ChangeTeamModule::choose(int32_t squad)
{
    m_squad = squad;
    for (int32_t other = 0; other < kSquads; ++other) card(other).visible("node_selected", other == squad);
}

void ChangeTeamModule::onOkClick()
{
    // If another building has been selected since show(), nothing is sent, and the panel just
    // closes.
    const BaseTroopData* troops = city().getCurrentSelectBuildingId() == m_buildingId ? troopsOf(m_buildingId) : nullptr;
    const auto* row = troops ? rowOf<ConfBuilding>(troops->confid) : nullptr;
    // The request needs the building's type from its configuration row, so without a row it is not
    // sent. Unlike the deployment mode, the record's controlGroup is not changed here.
    if (row && troops->controlGroup != m_squad) BuildingCSHelper::CSChangeControlGroup(m_buildingId, m_squad, row->buildingType1);
    remove();
}

} // namespace varn
