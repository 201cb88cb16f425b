/*
 * Builds the player's city, opens the main screen over it, and turns events into panels, gift
 * updates and the start of the tutorial. init() makes the city and hands it to MainCityModel;
 * show() registers the module for events, asks the server for the stage on the first showing, and
 * opens the main screen. An upgrade event carries a building's id: its handler waits for a visible
 * main screen, clears the pending id in the model, then shows a panel or, for the dock, sends a
 * further event. The city and the tutorial's progress arrive by separate events, so both paths end
 * in startGuide(), which checks its conditions anew at each call.
 */
#include "game/city/scene/MainCityModule.h"

#include "engine/base/Log.h"
#include "engine/node/Shapes.h"
#include "game/city/CityEvents.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/panels/BuildingUnlockModule.h"
#include "game/city/panels/BuildingUnlockSkillModule.h"
#include "game/city/scene/City.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/config/GameConfig.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/ModelEvents.h"
#include "game/model/RewardModel.h"
#include "game/model/SettingModel.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/StageCSHelper.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/UiEvents.h"
#include "game/ui/WaitUIModule.h"

#include <session.fwd.h>

namespace varn {

MODULE(MainCityModule, ModuleId::MainCity)

namespace {

// Without a GameConfig the guide counts as closed, and so does a setting other than 1.
bool isGuideOpen() { return GameConfig::Instance() && GameConfig::Instance()->getGuideOpen() == 1; }

// What a new level has brought waits until the player looks at his city.
bool canTellOf(int64_t id)
{
    // An id of 0 means that nothing is pending. The handlers ask here before they clear the
    // pending id, so news that comes too early stays in the model.
    const BaseUIModule* face = ModuleManager::Instance()->getModule(ModuleId::MainFace);
    return id != 0 && face && face->isVisible();
}

template <class Panel>
void showUnlocked(ModuleType type, int64_t id)
{
    // The building is looked up before the panel is asked for, so no panel opens for an id that
    // the model does not know. The cast gives null for a module of another class, and then nothing
    // is filled in.
    const engine::RefPtr<BuildingData> building = MainCityModel::Instance()->getBuildingDataById(id);
    auto* panel = building ? dynamic_cast<Panel*>(ModuleManager::Instance()->showModule(type)) : nullptr;
    if (!panel) return;
    panel->setData(*building);
    panel->holdTaps();
}

void onHeadquartersUpgraded(int64_t id)
{
    if (!canTellOf(id)) return;
    // Cleared before the panel is tried: the news counts as told even if the building is not found
    // and no panel opens.
    MainCityModel::Instance()->setPendingHeadquarters(0);
    showUnlocked<BuildingUnlockModule>(ModuleId::BuildingUnlock, id);
    RewardModel::Instance()->updateGiftReward();
}

void onWeaponCommandUpgraded(int64_t id)
{
    if (!canTellOf(id)) return;
    MainCityModel::Instance()->setPendingWeaponCommand(0);
    showUnlocked<BuildingUnlockSkillModule>(ModuleId::BuildingUnlockSkill, id);
}

void onDockUpgraded(int64_t id)
{
    if (!canTellOf(id)) return;
    MainCityModel::Instance()->setPendingDock(0);
    ResponderManager::dispatch(Event::DockLevelledUp, std::to_string(id));
}

} // namespace

MainCityModule::MainCityModule() : BaseUIModule(ModuleId::MainCity)
{
    // The switch is static, so it holds for the whole program and not just for this module. It is
    // set again each time the module is made.
    DisplayUtil::S_LOG_OPEN = ServerConfig::Instance()->getSwitchBool("display_getchild_test", false);
}

bool MainCityModule::init()
{
    if (!BaseUIModule::init()) return false;
    MapConfig config;
    config.fromTemplate(ConstantsModel::Instance()->getConstantInt("BASE_MAP_SN", 1));
    m_pCity = City::create(config);
    // A city that cannot be made does not fail the module: init() still returns true. That is why
    // the other methods test m_pCity before they use it.
    if (m_pCity) {
        addChild(m_pCity);
        MainCityModel::Instance()->setCity(m_pCity.get());
        RewardModel::Instance()->updateGiftReward();
    }
    const engine::Size screen = ViewSizeManager::Instance()->getDesignSize();
    // Added after the city so that it lies over it. Nothing here hides it again; that is left to
    // callers of setBlackNodeVisible().
    auto* black = engine::DrawNode::create();
    black->drawSolidRect({0, 0}, {screen.width, screen.height}, {0, 0, 0, 1});
    addChild(black);
    m_pBlackNode = black;
    return true;
}

void MainCityModule::setBlackNodeVisible(bool visible)
{
    if (m_pBlackNode) m_pBlackNode->setVisible(visible);
}

void MainCityModule::show()
{
    ResponderManager::add(this);
    // std::exchange reads the flag and clears it in one step, so the stage request and the check
    // at the end of this method belong to the first showing alone.
    const bool isFirst = std::exchange(m_bFirstShow, false);
    if (isFirst) enterStage();
    setVisible(true);
    ModuleManager::Instance()->showModule(ModuleId::MainFace);
    MainCityModel::Instance()->setGoingToSea(false);
    ResponderManager::dispatch(Event::WorldCloseAsked);
    AudioManager::playCommonBGMusic();
    if (m_pCity) m_pCity->moveToCenter();
    // Progress that was known before this module began to listen brings it no event, so it is
    // handled here. If it comes later, GuideProgressLoaded leads to the same method.
    if (isFirst && GuideModel::Instance()->isProgressKnown()) onGuideProgress();
}

// Somebody may be in the middle of the tutorial. Until the server has told, nothing takes a tap.
void MainCityModule::enterStage()
{
    constexpr float kUnseen = 1, kLongest = 30;
    StageCSHelper::CSStageEnter();
    // The stage request has already gone out. If the wait module cannot be shown, only the waiting
    // is left out.
    if (auto* wait = dynamic_cast<WaitUIModule*>(ModuleManager::Instance()->showModule(ModuleId::Wait)))
        wait->waitWhile([] { return isUnderWay(MsgId::CSStageEnter); }, kUnseen, kLongest);
}

// Its city lives to the end of the frame, beside the next one, and must hear nothing more.
void MainCityModule::remove()
{
    // Listening ends first, so that nothing sent while the city leaves comes back here.
    // removeFromParent() stands last because it may drop the last reference to this module.
    ResponderManager::remove(this);
    if (m_pCity) m_pCity->leave();
    removeFromParent();
}

// The dock's news is listed so that it reaches the scripts.
void MainCityModule::listResponder()
{
    m_ids = {Event::HeadquartersUpgraded, Event::WeaponCommandUpgraded, Event::DockUpgraded,
             Event::GuideProgressLoaded,  Event::CityReceived,          Event::WorkersReceived,
             Event::WorkerChanged,        Event::WorkerRemoved,         Event::DockLevelledUp};
}

void MainCityModule::handleResponder(int id, const EventArgs& args)
{
    switch (id) {
    case Event::HeadquartersUpgraded: onHeadquartersUpgraded(args.get(Event::HeadquartersUpgraded)); break;
    case Event::WeaponCommandUpgraded: onWeaponCommandUpgraded(args.get(Event::WeaponCommandUpgraded)); break;
    case Event::DockUpgraded: onDockUpgraded(args.get(Event::DockUpgraded)); break;
    case Event::GuideProgressLoaded: onGuideProgress(); break;
    case Event::CityReceived: startGuide(); break;
    case Event::WorkersReceived:
    case Event::WorkerChanged:
    case Event::WorkerRemoved:
        // All three worker events have the same effect: the level signs are set again, from the
        // setting as it is at that moment.
        if (m_pCity) m_pCity->showLvStatus(SettingModel::showsBuildingLevels());
        break;
    default: break;
    }
}

void MainCityModule::onGuideProgress()
{
    if (isGuideOpen()) return startGuide();
    // With the guide closed it is marked as finished before GuideChainOver goes out, so that
    // listeners who ask the model already find it so.
    GuideModel::Instance()->setIsType1GuideFinished(true);
    engine::log("---------------GUIDE_IS_OVER--ANYWAY-------------");
    ResponderManager::dispatch(Event::GuideChainOver);
}

// Its steps ask what the player has, and begin at home. City and progress come in any order, and late.
void MainCityModule::startGuide()
{
    const auto* scene = ModuleManager::Instance()->get<MainCityModule>(ModuleId::MainCity);
    const MainCityModel& city = *MainCityModel::Instance();
    // An empty list counts as incomplete too, so a city from which nothing has arrived yet does
    // not start the tutorial.
    const bool isComplete = !city.isReceivingBuildings() && !city.getBuildingList().empty();
    // A call that comes too early does nothing and leaves nothing behind. If the city arrives
    // while progress is unknown, the call from CityReceived ends here, and the one from
    // GuideProgressLoaded gets through later.
    if (isGuideOpen() && GuideModel::Instance()->isProgressKnown() && isComplete && scene && scene->isShown()) Tutorial::resume();
}

} // namespace varn
