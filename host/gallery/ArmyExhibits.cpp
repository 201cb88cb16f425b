// Training troops, and strengthening skills and towers.
#include "game/city/building/BuildingUnit.h"
#include "game/city/panels/army/ArmyInfoModule.h"
#include "game/city/panels/powerup/PowerUpSelectModules.h"
#include "game/config/ModuleId.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"

namespace gallery {

using namespace varn;

namespace {

// Opens the panels for training troops and for strengthening skills and towers. The table at the
// end hands its rows to the Exhibits constructor, which registers them for exhibits() before any
// of them is shown. The rows hold functions, not results, so a building is looked up only when its
// exhibit is shown, and the city must have been loaded by then.
constexpr int32_t kBombing = 20101, kPulse = 20601;

ModuleManager& modules() { return *ModuleManager::Instance(); }
BuildingData& first(int32_t type) { return needed(MainCityModel::Instance()->getBuildingDataByType(type)); }

std::function<void()> kindsFor(int32_t type)
{
    return [=] { modules().showArmyProduceChange(first(type).id, false); };
}

std::function<void()> waysFor(int32_t skill)
{
    return [=] { dynamic_cast<PowerUpSelectModule&>(*modules().showModule(ModuleId::PowerUpSelect)).setData(skill); };
}

void showRunningSkill()
{
    // The request is skipped when the model already finds a power-up under 20105, so showing the
    // exhibit again need not start another. The panel opens either way.
    if (!MainCityModel::Instance()->getSkillPowerUp(kBombing + 4)) BuildingCSHelper::CSPowerStrengthenSkill(kBombing, 1);
    modules().showModule(ModuleId::PowerUp);
}

void showTower()
{
    // The cast to a reference throws std::bad_cast if the building is no DefenceData. The panel
    // below gets the address of this same object, so it sees the model's own tower and not a copy.
    auto& tower = dynamic_cast<DefenceData&>(first(BuildingType::Mortar));
    if (tower.strengthenLevel == 0) BuildingCSHelper::CSBuildingPowerStrengthen(tower.id, 2);
    dynamic_cast<PowerUpDefenceSelectModule&>(*modules().showModule(ModuleId::PowerUpDefenceSelect)).setData(tower.confid, &tower);
}

// clang-format off
const Exhibits army{
    {"army_kinds",        ModuleId::SoldierChange,        kindsFor(BuildingType::Troops), 0.6f},
    {"army_landing_ship", ModuleId::SoldierChange,        kindsFor(BuildingType::LandingShip), 1.5f},
    {"army_fill",         ModuleId::SoldierTraining,      [] { modules().showArmyProduce(first(BuildingType::Troops).id); }},
    {"army_info",         ModuleId::ArmyInfo,             [] { ArmyInfoModule::open(1, 1001, false); }},
    {"power_skills",      ModuleId::PowerUp,              showRunningSkill, 0.6f},
    {"power_three_ways",  ModuleId::PowerUpSelect,        waysFor(kBombing)},
    {"power_two_ways",    ModuleId::PowerUpSelect,        waysFor(kPulse)},
    {"power_tower",       ModuleId::PowerUpDefenceSelect, showTower, 0.6f},
};
// clang-format on

} // namespace

} // namespace gallery
