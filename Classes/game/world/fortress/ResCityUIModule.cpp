/*
 * Fills the screen over a resource fortress and decides when its building panel shows. init()
 * makes the panel as a hidden child, show() takes the city from the fortress scene, gives it to
 * the panel and joins the bus. From then on selection events open or close the panel, and a change
 * of power repaints the stocks and the texts.
 */
#include "game/world/fortress/ResCityUIModule.h"

#include "game/city/CityEvents.h"
#include "game/city/scene/OtherCityModules.h"
#include "game/city/scene/ResCity.h"
#include "game/config/ConfFortress.h"
#include "game/config/ModuleId.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/PlayerModel.h"
#include "game/model/WorldModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/popups/ResourceTipModule.h"
#include "game/world/fortress/ResCityBuildingUIModule.h"

#include <shop.fwd.h>
#include <world.pb.h>

namespace varn {

MODULE(ResCityUIModule, ModuleId::ResourceCityUi)
PANEL(ResCityUIModule, "csd/battle/battle_resbase_view.csb")
{
    root.click("btn_world", &ResCityUIModule::goBack);
    root.text("btn_world.txt_1", "chat_channel_tab1");
    ResourceBar::bindTips(*this, root.part("node_main_res"));
    root.click(
        "node_main_res.node_main_res_item_power.btn_buy", [] { ResourcePowerTipModule::offerPower(); }, MsgId::CSExchangeResources,
        CurrencyType::Power);
    listen(Event::ResourceCitySelectionChanged, &ResCityUIModule::onSelectionChanged);
    listen(Event::PlayerDataChanged, [this](int32_t changed) {
        // The argument is a set of bits, one call may report several parts, and those without the
        // power bit cause no repaint.
        if (changed & PlayerPart::Power) updateView();
    });
}

bool ResCityUIModule::init()
{
    if (!PanelModule::init()) return false;
    m_buildingPanel = engine::make<ResCityBuildingUIModule>();
    if (!m_buildingPanel) return false;
    // Nothing is selected yet; onSelectionChanged() brings it up.
    m_buildingPanel->setVisible(false);
    addChild(m_buildingPanel);
    return true;
}

void ResCityUIModule::show()
{
    ViewSizeManager::DoLayout(m_pCSBNode);
    // The city is set before the bus is joined, so a selection event finds it. Without the scene
    // module the former city stays.
    if (const auto* scene = ModuleManager::Instance()->get<ResCityModule>(ModuleId::ResourceCity)) setCurrentCity(scene->getCity());
    joinBus();
    updateView();
}

void ResCityUIModule::setCurrentCity(ResCity* city)
{
    m_city = city;
    // Both need it: this screen to tell whether something is selected, the panel to tell what.
    if (m_buildingPanel) m_buildingPanel->setCurrentCity(city);
}

void ResCityUIModule::updateView()
{
    const PanelPart holder = root().part("node_battle_player_item");
    const msg::SCEnterContestedFortress* fortress = WorldModel::Instance()->getContestFortreeInfo();
    // Without fortress info or a config row the name keeps its former text, while the player's
    // values below are still filled in.
    if (const auto* row = fortress ? rowOf<ConfFortress>(fortress->id()) : nullptr)
        holder.format("without_guild.txt_playername", "my_res_fortress", row->name);
    const msg::DHuman& player = PlayerModel::Instance()->getHuman();
    holder.plain("txt_level", std::to_string(player.level()));
    holder.plain("without_guild.icon_honor.txt_num", std::to_string(player.medals()));
    root().visible("btn_info", true);
    m_resources.show(root().part("node_main_res"));
}

void ResCityUIModule::onSelectionChanged()
{
    if (!m_buildingPanel) return;
    // The event does not say what was selected, so the city is asked. A change from one building
    // to another ends in show() again, which renews the name and buttons.
    if (m_city && m_city->getCurrentBuilding()) m_buildingPanel->show();
    else m_buildingPanel->remove();
}

bool ResCityUIModule::goBack()
{
    // Taking down the scene or this screen may drop the last other reference, and members are
    // still called after the first of these steps.
    const engine::RefPtr<Object> held = this;
    ModuleManager::Instance()->removeModule(ModuleId::ResourceCity);
    AudioManager::playBackBtn();
    remove();
    return true;
}

} // namespace varn
