#include "game/city/scene/MainCityModule.h"

#include "engine/base/Log.h"
#include "engine/node/Shapes.h"
#include "game/city/CityEvents.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/panels/BuildingUnlockModule.h"
#include "game/city/panels/BuildingUnlockSkillModule.h"
#include "game/city/scene/City.h"
#include "game/config/ConstantsModel.h"
#include "game/config/ServerConfig.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/config/GameConfig.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/config/ConfGuide.h"
#include "game/model/ModelEvents.h"
#include "game/model/RewardModel.h"
#include "game/model/SettingModel.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/StageCSHelper.h"
#include "game/ui/ModuleFactory.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/UiEvents.h"

namespace varn {

MODULE(MainCityModule, ModuleId::MainCity)

namespace {

// What a new level has brought waits until the player looks at his city.
bool canTellOf(int64_t id)
{
    const BaseUIModule* face = ModuleManager::Instance()->getModule(ModuleId::MainFace);
    return id != 0 && face && face->isVisible();
}

template <class Panel>
void showUnlocked(ModuleType type, int64_t id)
{
    const engine::RefPtr<BuildingData> building = MainCityModel::Instance()->getBuildingDataById(id);
    if (auto* panel = building ? dynamic_cast<Panel*>(ModuleManager::Instance()->showModule(type)) : nullptr) panel->setData(*building);
}

void onHeadquartersUpgraded(int64_t id)
{
    if (!canTellOf(id)) return;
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
    DisplayUtil::S_LOG_OPEN = ServerConfig::Instance()->getSwitchBool("display_getchild_test", false);
}

bool MainCityModule::init()
{
    if (!BaseUIModule::init()) return false;
    MapConfig config;
    config.fromTemplate(ConstantsModel::Instance()->getConstantInt("BASE_MAP_SN", 1));
    m_pCity = City::create(config);
    if (m_pCity) {
        addChild(m_pCity);
        MainCityModel::Instance()->setCity(m_pCity.get());
        RewardModel::Instance()->updateGiftReward();
    }
    const engine::Size screen = ViewSizeManager::Instance()->getDesignSize();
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
    if (std::exchange(m_bFirstShow, false)) StageCSHelper::CSStageEnter();
    setVisible(true);
    ModuleManager::Instance()->showModule(ModuleId::MainFace);
    MainCityModel::Instance()->setGoingToSea(false);
    ResponderManager::dispatch(Event::WorldCloseAsked);
    AudioManager::playCommonBGMusic();
    if (m_pCity) m_pCity->moveToCenter();
}

// Its city lives to the end of the frame, beside the next one, and must hear nothing more.
void MainCityModule::remove()
{
    ResponderManager::remove(this);
    if (m_pCity) m_pCity->leave();
    removeFromParent();
}

// The dock's news is listed so that it reaches the scripts.
void MainCityModule::listResponder()
{
    m_ids = {Event::HeadquartersUpgraded, Event::WeaponCommandUpgraded, Event::DockUpgraded,  Event::GuideProgressLoaded,
             Event::WorkersReceived,      Event::WorkerChanged,         Event::WorkerRemoved, Event::DockLevelledUp};
}

void MainCityModule::handleResponder(int id, const EventArgs& args)
{
    switch (id) {
    case Event::HeadquartersUpgraded: onHeadquartersUpgraded(args.get(Event::HeadquartersUpgraded)); break;
    case Event::WeaponCommandUpgraded: onWeaponCommandUpgraded(args.get(Event::WeaponCommandUpgraded)); break;
    case Event::DockUpgraded: onDockUpgraded(args.get(Event::DockUpgraded)); break;
    case Event::GuideProgressLoaded: startGuide(); break;
    case Event::WorkersReceived:
    case Event::WorkerChanged:
    case Event::WorkerRemoved:
        if (m_pCity) m_pCity->showLvStatus(SettingModel::showsBuildingLevels());
        break;
    default: break;
    }
}

void MainCityModule::startGuide()
{
    const auto cover = [](bool covered) {
        if (MainFaceModule* face = MainFaceModule::shown()) face->setBlackNodeVisible(covered);
    };
    if (GameConfig::Instance() && GameConfig::Instance()->getGuideOpen() == 1) {
        Tutorial::resume();
        if (const ConfGuide* step = Tutorial::step()) cover(!step->showMainCity);
        return;
    }
    cover(false);
    GuideModel::Instance()->setIsType1GuideFinished(true);
    engine::log("---------------GUIDE_IS_OVER--ANYWAY-------------");
    ResponderManager::dispatch(Event::GuideChainOver);
}

} // namespace varn
