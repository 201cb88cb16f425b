// Production of units: room in the buildings, the army that there is, and asking for more.
#include "engine/base/Log.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfStarLevel.h"
#include "game/config/PaidFunction.h"
#include "game/core/layer/Screens.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/script/Cpp2LuaManager.h"
#include "game/core/script/FuncRef.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/SkinModel.h"
#include "game/model/ToBuy.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/model/city/CityView.h"

#include <algorithm>
#include <optional>

namespace varn {

namespace {

// A building under construction is not free even when its production time reads 0, hence two
// tests. This is not the opposite of isProducing: under construction with a time of 0, both are
// false.
bool isFree(const BaseTroopData& troops) { return troops.status != BuildingStatus::UnderConstruction && troops.productionTime.told() == 0; }
bool isProducing(const BaseTroopData& troops) { return troops.productionTime.told() >= 1; }

// Space that the queue takes with one more unit of its kind, and what the building has; nothing without a row.
struct Space {
    // Both are housing space, not numbers of units. It stays 0 when the queue is empty or its
    // first unit has no row.
    int64_t wanted;
    int64_t room;
};
// The first unit stands for the whole queue. Four units of population 5 in a building with
// housingSpace 30 give wanted = (4 + 1) * 5 = 25 and room = 30.
std::optional<Space> spaceOfOneMore(const BaseTroopData& troops)
{
    const auto* row = rowOf<ConfBuilding>(troops.confid);
    if (!row) return std::nullopt;
    const auto* actor = troops.actors.empty() ? nullptr : rowOf<ConfActor>(troops.actors.front());
    const int64_t count = static_cast<int64_t>(troops.actors.size()) + 1;
    return Space{actor ? count * actor->population : 0, row->housingSpace};
}

// The separator goes in once the text has something in it: the pairs (1, 500) and (3, 20) become
// "1,500|3,20", and an empty list an empty text.
std::string textOf(const std::vector<ResPair>& pairs)
{
    std::string text;
    for (const ResPair& pair : pairs) text += (text.empty() ? "" : "|") + std::to_string(pair.type) + "," + std::to_string(pair.amount);
    return text;
}

} // namespace

bool MainCityModel::canAddArmy(const BaseTroopData* troops) const
{
    // The script binding casts its record to BaseTroopData, so a building of another kind arrives
    // here as null.
    if (!troops) {
        engine::log("MainCityModel::canAddArmy:troopData is nullptr");
        return false;
    }
    const auto space = spaceOfOneMore(*troops);
    if (!space || !isFree(*troops)) return false;
    // An empty building passes without a look at space, as there is no unit to measure by.
    // createArmy works out what fits once a unit is chosen.
    return troops->actors.empty() || space->wanted <= space->room;
}

bool MainCityModel::canAddArmy() const
{
    const std::vector<BaseTroopData*> all = getTroopData();
    return std::any_of(all.begin(), all.end(), [this](const BaseTroopData* troops) { return canAddArmy(troops); });
}

bool MainCityModel::canAddArmyInBuilding(BuildingUnit* unit) const
{
    // The record on the screen serves for its id alone; the troops are then looked up in the
    // model.
    const BuildingData* shown = CityView::building(unit).record;
    const auto* troops = shown ? buildingAs<BaseTroopData>(shown->id) : nullptr;
    if (!troops || !isFree(*troops)) return false;
    const auto space = spaceOfOneMore(*troops);
    return space && (troops->actors.empty() || space->wanted < space->room);
}

bool MainCityModel::canSpeedUpAddArmy() const
{
    const std::vector<BaseTroopData*> all = getTroopData();
    return std::any_of(all.begin(), all.end(), [](const BaseTroopData* troops) { return isProducing(*troops); });
}

int32_t MainCityModel::getProducingTroopCount() const
{
    const std::vector<BuildingData*> all = getBuildingDataListByType(BuildingType::Troops);
    return static_cast<int32_t>(std::count_if(all.begin(), all.end(), [](const BuildingData* record) {
        // TroopData alone counts, so the number can differ from what canSpeedUpAddArmy finds among
        // all of getTroopData.
        const auto* troops = dynamic_cast<const TroopData*>(record);
        return troops && isProducing(*troops);
    }));
}

// Also true when there is no building of that type, or none that holds troops.
bool MainCityModel::isMyArmyEmpty(int32_t buildingType) const
{
    const std::vector<BuildingData*> all = getBuildingDataListByType(buildingType);
    return std::none_of(all.begin(), all.end(), [](const BuildingData* record) {
        const auto* troops = dynamic_cast<const BaseTroopData*>(record);
        return troops && !troops->actors.empty();
    });
}

std::vector<ArmyData> MainCityModel::getMyArmyData() const
{
    std::vector<ArmyData> army;
    for (const BuildingData* record : getBuildingDataListByType(BuildingType::Troops)) {
        const auto* troops = dynamic_cast<const TroopData*>(record);
        if (!troops || troops->actors.empty()) continue;
        // One entry for each building, so two buildings with the same unit give two entries. The
        // row is that of the activated form of the unit, and without one the building is left out.
        const auto* actor = rowOf<ConfActor>(getRealActivedTypeSn(troops->buildId, troops->actors.front()));
        if (!actor) continue;
        // A category without a star row counts as star level 1.
        const ConfStarLevel* star = getStarLevelData(actor->category);
        army.push_back(
            {actor, static_cast<int32_t>(troops->actors.size()), star ? star->starLevel : 1, SkinModel::Instance()->getSkinSn(actor->sn)});
    }
    return army;
}

void MainCityModel::createArmy(int32_t unitType, int32_t sn, bool exactSn)
{
    const auto* troops = buildingAs<BaseTroopData>(getCurrentSelectBuildingId());
    const auto* building = troops ? rowOf<ConfBuilding>(troops->confid) : nullptr;
    const ConfActor* actor = rowOf<ConfActor>(sn);
    // Tested for null first, because the row is passed by reference. The row found here serves for
    // space and cost; the requests below carry sn as it was passed in.
    if (actor && !exactSn) actor = getCurrentTechActorConf(*actor);
    if (!building || !actor) return;

    const auto held = static_cast<int32_t>(troops->actors.size());
    const ConfActor* heldActor = troops->actors.empty() ? nullptr : rowOf<ConfActor>(troops->actors.front());
    // Units whose row is missing count as the same kind, so heldActor is not null wherever same is
    // false. The later reads of its category rely on that.
    const bool same = !heldActor || heldActor->category == unitType;
    // With housingSpace 30 and population 5 there is room for 6. If 4 are held, 2 more of the same
    // kind can be asked for, or 6 of another kind in their place. A population of 0 gives no room,
    // and avoids a division by zero.
    const int32_t room = actor->population > 0 ? building->housingSpace / actor->population : 0;
    // More of the same kind, or as many of the new kind as fit instead of those that are there.
    const int32_t count = same ? room - held : room;
    if (count <= 0) {
        Screens::get().showNotice(LangManager::Instance()->getStr("tips_not_enough_space_to_build_actor"), {});
        return;
    }

    // Captures by value, because the scripts may call it after this method has returned.
    const auto announce = [same, unitType] {
        ResponderManager::dispatch(same ? Event::ProductionAsked : Event::ProductionSwitchAsked, unitType);
    };
    const int64_t id = troops->id;
    const ConfActor* replaced = same ? nullptr : heldActor;
    const int32_t replacedCount = same ? 0 : held;
    const std::vector<ResPair> missing = toBuy(PlayerModel::Instance()->getNotEnoughRes(actor, count, replaced, replacedCount));
    if (missing.empty()) {
        if (same) BuildingCSHelper::CSBuildActors(id, unitType, sn);
        else BuildingCSHelper::CSChangeActor(id, unitType, sn);
        // Follows the sending of the request directly, without waiting for an answer.
        announce();
        return;
    }

    // The scripts sell what is missing, and repeat the request by its number.
    std::map<std::string, std::string> offer{
        {"enterType", "8"},
        {"funcType", std::to_string(same ? PaidFunction::Train : PaidFunction::ChangeTroops)},
        {"actorType", std::to_string(unitType)},
        {"currencys", textOf(missing)},
        {"params", std::to_string(id) + "," + std::to_string(unitType) + "," + std::to_string(sn)},
    };
    // Goes along for a change of troops only, where heldActor is known to exist.
    if (!same) offer["oldType"] = std::to_string(heldActor->category);
    // Nothing is requested or announced here; announce is handed to the scripts along with the
    // offer.
    Cpp2LuaManager::Instance()->send2Lua(Cpp2LuaType::ResourceOffer, offer, {FuncRef::value(announce)});
}

} // namespace varn
