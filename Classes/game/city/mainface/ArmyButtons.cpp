#include "game/city/mainface/ArmyButtons.h"

#include "game/model/CurrencyModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/ResourceCSHelper.h"
#include "game/ui/PanelKit.h"

namespace varn {

bool ArmyButtons::show(const PanelPart& corner)
{
    const MainCityModel& city = *MainCityModel::Instance();
    const bool hasRoom = city.canAddArmy(), trains = !hasRoom && city.canSpeedUpAddArmy();
    corner.visible("btn_addarmy", hasRoom);
    corner.visible("btn_addarmy_speed", trains);
    if (trains) corner.plain("btn_addarmy_speed.txt", std::to_string(CurrencyModel::Instance()->getAllActorSpeedUpCost()));
    return hasRoom || trains;
}

void ArmyButtons::refill() { ResourceCSHelper::CSFuncNeedResource(PaidFunction::TrainAll, {}); }

void ArmyButtons::hurry()
{
    askSpend("tips_complete", "tips_complete_add_all_actors_content", CurrencyModel::Instance()->getAllActorSpeedUpCost(),
             [] { BuildingCSHelper::CSCompleteAllBuildingActors(); });
}

} // namespace varn
