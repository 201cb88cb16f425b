#include "game/city/panels/army/ArmyRows.h"

#include "engine/base/Format.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/scene/City.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSeaLevelOrm.h"
#include "game/model/city/MainCityModel.h"

namespace varn {

namespace {

std::optional<int32_t> capIn(const ConfSeaLevelOrm* dock, int32_t category)
{
    std::optional<int32_t> cap;
    for (size_t i = 0; dock && i < std::min(dock->actorType.size(), dock->actorLevel.size()); ++i)
        if (dock->actorType[i] == category) cap = dock->actorLevel[i];
    return cap;
}

// A list of one entry is how the table says "none".
bool unlocks(const ConfSeaLevelOrm* dock, int32_t category) { return capIn(dock, category) > 0 && dock->actorType.size() > 1; }

const ConfSeaLevelOrm* playersDock()
{
    const int32_t level = MainCityModel::Instance()->levelOf(BuildingType::Dock);
    return level > 0 ? rowOf<ConfSeaLevelOrm>(level) : nullptr;
}

} // namespace

std::optional<TroopHome> TroopHome::of(int64_t id)
{
    const auto* unit = City::shown() ? dynamic_cast<BaseTroopUnit*>(City::shown()->getBuildingUnitByID(id)) : nullptr;
    const BaseTroopData* troops = unit ? unit->getTroopData() : MainCityModel::Instance()->getSeaFlagDataById(id);
    const auto* row = troops ? rowOf<ConfBuilding>(troops->confid) : nullptr;
    if (!row) return std::nullopt;
    return TroopHome{*troops, *row, unit != nullptr};
}

const ConfActor* TroopHome::held() const { return troops.actors.empty() ? nullptr : rowOf<ConfActor>(troops.actors.front()); }

int32_t TroopHome::roomFor(const ConfActor& unit) const
{
    const ConfActor* kind = held();
    const int32_t taken = kind && kind->category == unit.category ? kind->population * static_cast<int32_t>(troops.actors.size()) : 0;
    return unit.population > 0 ? std::max(0, row.housingSpace - taken) / unit.population : 0;
}

std::string secondPriceOf(const ConfActor& unit, int32_t count)
{
    if (unit.trainingCost2 <= 0) return {};
    return engine::format(" + %d %s", int64_t{count} * unit.trainingCost2, MainCityModel::getResName(unit.trainingResource2));
}

std::optional<int32_t> landingLevelCap(int32_t category) { return capIn(playersDock(), category); }
bool getLandArmyIsUnlock(int32_t category) { return unlocks(playersDock(), category); }

int32_t getLandArmyUnlockLevel(int32_t category)
{
    const auto* first = firstRow<ConfSeaLevelOrm>([category](const ConfSeaLevelOrm& dock) { return unlocks(&dock, category); });
    return first ? first->sn : 0;
}

int32_t portraitIcon(const ConfActor& unit, int32_t ownIcon)
{
    if (unit.category != ActorCategory::Rifleman) return ownIcon;
    const MainCityModel& city = *MainCityModel::Instance();
    const auto looks = city.getUnlockActorByBarracksBuilding(ActorCategory::Rifleman, city.levelOf(BuildingType::Barracks));
    return looks.empty() ? ownIcon : looks.front()->icon;
}

} // namespace varn
