// The overlay of the city, and the panels of its buildings.
#include "engine/base/Director.h"
#include "game/city/building/BuildingUnit.h"
#include "game/city/mainface/BuildingModule.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/panels/BuildingDetailModule.h"
#include "game/city/panels/BuildingUnlockModule.h"
#include "game/city/panels/BuildingUnlockSkillModule.h"
#include "game/city/panels/BuildingUpgradeModule.h"
#include "game/city/scene/City.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ModuleId.h"
#include "game/model/city/Breakdown.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "host/gallery/Exhibits.h"
#include "host/visit/Visitor.h"

namespace gallery {

using namespace varn;

namespace {

// Shows the main overlay of the city and the panels of its buildings, using the buildings the
// player really has. Some exhibits hand a panel its data, some select a building in the city and
// let the panel go by that, and some press a button of the overlay as a finger would. Work that
// needs the server is requested only if it is not yet running, so exhibits can follow one another
// in any order. The functions in the table run when an exhibit is shown, and need the city and its
// main face by then.
template <class Panel>
Panel& open(ModuleType type)
{
    return dynamic_cast<Panel&>(*ModuleManager::Instance()->showModule(type));
}

// The first building of its type, as if it had that level.
engine::RefPtr<BuildingData> atLevel(int32_t type, int32_t level)
{
    // A fresh object rather than the model's own, so the pretended level never reaches the city.
    // The pointer takes over the object and frees it when the last holder lets go.
    const auto building = engine::RefPtr<BuildingData>::adopt(new BuildingData());
    building->id = needed(MainCityModel::Instance()->getBuildingDataByType(type)).id;
    // Levels count from 1 and are taken to have consecutive numbers: if the first level were 7001,
    // level 1 would give 7001 and level 3 would give 7003.
    building->confid = needed(firstLevelOf(type)).sn + level - 1;
    return building;
}

std::function<void()> upgrade(int32_t type, int32_t level)
{
    // The temporary building lives until setData returns; a panel that wants it longer must hold a
    // reference of its own.
    return [=] { open<BuildingUpgradeModule>(ModuleId::BuildingUpgrade).setData(*atLevel(type, level)); };
}

std::function<void()> detail(int32_t type)
{
    return [=] {
        // Unlike upgrade(), this shows the building at the level it really has.
        const BuildingData& building = needed(MainCityModel::Instance()->getBuildingDataByType(type));
        open<BuildingDetailModule>(ModuleId::BuildingDetail).setData(building.confid, building.id);
    };
}

std::function<void()> panelOf(int32_t buildingType, ModuleType panel)
{
    return [=] {
        // Comes before the panel opens, which is given no building here and has just the selection
        // to go by.
        select(buildingType);
        ModuleManager::Instance()->showModule(panel);
    };
}

std::function<void()> pressing(const char* path)
{
    return [=] {
        using Phase = engine::EventDispatcher::Phase;
        // The path is looked up at the moment of pressing, so the button is hit wherever the
        // layout has put it.
        const engine::Vec2 point = visit::Visitor::middleOf(MainFaceModule::shown()->getContentNode(path));
        // Both touches have the same finger, 0, and the same point, so together they make a tap
        // and not a drag.
        for (const Phase phase : {Phase::Began, Phase::Ended}) engine::Director::instance().events().touch(phase, {{0, point}});
    };
}

void showMenu(int tab)
{
    // The menu has to be opened first, so that there is a building module whose tab can be chosen.
    MainFaceModule::shown()->showBuildingBuildMenu();
    MainFaceModule::shown()->getBuildingModule()->showTab(tab);
}

void showWalls()
{
    std::vector<BuildingData*> walls = MainCityModel::Instance()->getBuildingDataListByType(BuildingType::Wall);
    // Keeps the last five walls: of 12, the first 7 go. With five or fewer nothing is erased, as
    // the minimum keeps the iterator from moving before the beginning. The vector is a local one,
    // so the city keeps all its walls.
    walls.erase(walls.begin(), walls.end() - std::min<std::ptrdiff_t>(std::ssize(walls), 5));
    open<BuildingUpgradeModule>(ModuleId::BuildingUpgrade).setDatas(walls);
}

void showUnlockedBuilding()
{
    // upgrade() returns a function, and the second pair of parentheses calls it. The panel has its
    // data before it is told to show what was unlocked.
    upgrade(BuildingType::Headquarters, 1)();
    open<BuildingUpgradeModule>(ModuleId::BuildingUpgrade).showUnlockedBuilding(BuildingType::Mortar);
}

void startWork()
{
    select(BuildingType::Cannon);
    const BuildingUnit& unit = needed(MainCityModel::Instance()->getCurrentSelectBuilding());
    // Both startWork and showItems come through here, and whichever is second finds the cannon
    // already at work and sends nothing.
    if (!unit.isCounting(CountdownType::Build)) BuildingCSHelper::CSUpgradeBuilding(unit.getUUID(), 0);
}

void showItems()
{
    startWork();
    // Waits for half a second, which gives the server time to answer the request that startWork()
    // may have sent.
    MainFaceModule::shown()->scheduleOnce([](float) { ModuleManager::Instance()->showModule(ModuleId::BuildingSpeed); }, 0.5f, "items");
}

void showProperty()
{
    constexpr int32_t kHitPoints = 1;
    detail(BuildingType::Cannon)();
    // Asks about the cannon's fourth level, which is the first one's number plus 3, whatever level
    // the panel beneath it shows.
    MainCityModel::onPropertyTip(
        nullptr, kHitPoints, needed(firstLevelOf(BuildingType::Cannon)).sn + 3, PropertyQuestion::OfBuilding, 0, -1, false);
}

void announce() { ResponderManager::dispatch(Event::RollingNoticeAlways, 0, "[F7CD74]Ada Stormwall[-] has won the arena!", 0); }

// Stands for the exhibits that appear on the main face and open no panel of their own.
constexpr ModuleType kFace = ModuleId::MainFace;

// clang-format off
const Exhibits city{
    {"overlay",              kFace, [] {}, 1},
    {"overlay_resource",     kFace, pressing("node_right_top.node_res.node_1.btn_1")},
    {"overlay_crystal",      kFace, pressing("node_right_top.node_res.node_4.btn_1")},
    {"overlay_power",        kFace, pressing("node_left_down.node_main_power.btn_power")},
    {"overlay_load",         kFace, pressing("node_left_down.node_main_power.btn_power_0")},
    {"buttons_yard",         kFace, [] { select(BuildingType::Troops); }, 0.5f},
    {"buttons_at_work",      kFace, startWork, 1},
    {"menu_economy",         kFace, [] { showMenu(1); }, 1.2f},
    {"menu_defence",         kFace, [] { showMenu(3); }, 1.2f},
    {"menu_extras",          kFace, [] { showMenu(4); }, 1.2f},
    {"upgrade_headquarters", ModuleId::BuildingUpgrade,     upgrade(BuildingType::Headquarters, 1)},
    {"upgrade_unlocked",     ModuleId::BuildingUpgrade,     showUnlockedBuilding},
    {"upgrade_barracks",     ModuleId::BuildingUpgrade,     upgrade(BuildingType::Barracks, 1)},
    {"upgrade_command",      ModuleId::BuildingUpgrade,     upgrade(BuildingType::WeaponCommand, 1)},
    {"upgrade_walls",        ModuleId::BuildingUpgrade,     showWalls},
    {"detail_bunker",        ModuleId::BuildingDetail,      detail(BuildingType::Bunker)},
    {"detail_property",      ModuleId::ArmyProperty,        showProperty},
    {"speed_items",          ModuleId::BuildingSpeed,       showItems, 1},
    {"unlocked_buildings",   ModuleId::BuildingUnlock,      [] { open<BuildingUnlockModule>(ModuleId::BuildingUnlock).setData(*atLevel(BuildingType::Headquarters, 2)); }},
    {"unlocked_skill",       ModuleId::BuildingUnlockSkill, [] { open<BuildingUnlockSkillModule>(ModuleId::BuildingUnlockSkill).setData(*atLevel(BuildingType::WeaponCommand, 2)); }},
    {"dome_weapons",         ModuleId::WeaponSwitch,        panelOf(BuildingType::Dome, ModuleId::WeaponSwitch)},
    {"squads",               ModuleId::ChangeTeam,          panelOf(BuildingType::Troops, ModuleId::ChangeTeam)},
    {"deployment",           ModuleId::ChangeDeploy,        panelOf(BuildingType::Headquarters, ModuleId::ChangeDeploy)},
    {"overlay_news",         kFace, announce, 3},
};
// clang-format on

} // namespace

} // namespace gallery
