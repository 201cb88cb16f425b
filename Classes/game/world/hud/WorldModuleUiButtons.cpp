// What the overlay's buttons do. Most of them rest while the camera moves by itself.
#include "game/city/mainface/ArmyButtons.h"
#include "game/city/mainface/ChatBar.h"
#include "game/city/mainface/PlayerBlock.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"
#include "game/ui/PanelKit.h"
#include "game/world/WorldEvents.h"
#include "game/world/hud/WorldModuleUi.h"
#include "game/world/hud/WorldQueueTipModule.h"
#include "game/world/reports/WorldReportUi.h"
#include "game/world/scene/WorldModule.h"

namespace varn {

namespace {

// Without a map this is false as well, so what depends on it does nothing then.
bool isMapAtRest() { return !WorldModule::isMapInAction(); }

std::function<void()> atRest(std::function<void()> deed)
{
    // The map is asked at the moment of the tap and not when the button is bound, so one binding
    // serves for the life of the panel.
    return [deed = std::move(deed)] {
        if (isMapAtRest()) deed();
    };
}

std::function<void()> opens(ModuleType type)
{
    return [type] { ModuleManager::Instance()->showModule(type); };
}

} // namespace

void WorldModuleUi::bindButtons()
{
    // Buttons bound through atRest() ignore a tap while the map moves, and the tap is not made up
    // for later. Those bound without it, such as VIP, box store and chat, do not ask the map here.
    const PanelPart face = root();
    face.click("left.btn_report", atRest([this] { onBtnLog(); }));
    face.click("node_mission.btn", atRest(opens(ModuleId::Missions)));

    const PanelPart upperLeft = face.part("left_top");
    upperLeft.click("node_queue.btn_info", atRest([this] { onQueueTip(); }));
    upperLeft.click("node_player.btn_1", atRest(PlayerBlock::openOwnCard));
    upperLeft.click("node_player.node_vip.btn_vip", opens(ModuleId::Vip));

    const PanelPart upperRight = face.part("right_top");
    // The resource tips, like the army buttons below, are given the test itself instead of a
    // wrapped deed.
    ResourceBar::bindTips(*this, upperRight.part("node_res"), isMapAtRest);
    ResourceBar::bindOffers(upperRight.part("node_res"));
    upperRight.click("node_res.node_main_res_item_diamond.btn_1", atRest(opens(ModuleId::Charge)));
    upperRight.click("node_main_power.btn_power", atRest([this] { PowerGauge::openTip(*this, root().part("right_top.node_main_power")); }));
    upperRight.click("btn_help", atRest(opens(ModuleId::WorldHelp)));
    upperRight.click("btn_worldbox", opens(ModuleId::WorldBoxStore));
    upperRight.click("node_chat.btn_chat", &WorldModuleUi::onBtnChat);

    const PanelPart lowerRight = face.part("right_down");
    lowerRight.click("btn_home", &WorldModuleUi::goBack);
    ArmyButtons::bind(lowerRight, isMapAtRest);
    lowerRight.click("btn_skill_enhance", atRest(opens(ModuleId::PowerUp)));
    lowerRight.click("node_cooperation.btn_1", ChatBar::openLeagueHelp);
}

// Home; also without a map, which counts as one in action: the player would be locked in.
bool WorldModuleUi::goBack()
{
    // A tap during a camera move is swallowed: true is returned though nothing happens, so the
    // caller takes it as handled.
    if (WorldModule::map() && !isMapAtRest()) return true;
    WorldModel::Instance()->journey().forget();
    WorldModule::leave();
    return true;
}

void WorldModuleUi::onBtnLog()
{
    initReportUi();
    // The list may still be null after initReportUi(), and then only the events go out: the first
    // has the mark counted again, the second tells that the reports were read.
    if (m_reportList) m_reportList->show();
    ResponderManager::dispatch(Event::ReportMarkAsked);
    ResponderManager::dispatch(Event::ReportsRead);
}

void WorldModuleUi::onBtnChat()
{
    // Opening the chat counts as having seen the news, so the mark goes without asking a model.
    root().visible("right_top.node_chat.icon_notice", false);
    ChatBar::openWindow();
}

void WorldModuleUi::onQueueTip()
{
    if (m_queueTip) m_queueTip->show();
}

void WorldModuleUi::showChargeModule(bool open)
{
    // Only opening is handled; false does nothing.
    if (open) openChargePanel();
}

} // namespace varn
