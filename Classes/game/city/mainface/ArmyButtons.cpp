/*
 * Decides which army button a corner shows and what a click on it does. show() reads the city's
 * state, while bind() wires both buttons whichever is visible, so the choice can change without
 * wiring them again.
 */
#include "game/city/mainface/ArmyButtons.h"

#include "game/model/CurrencyModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/ResourceCSHelper.h"
#include "game/ui/PanelKit.h"

#include <army.fwd.h>
#include <shop.fwd.h>

namespace varn {

bool ArmyButtons::show(const PanelPart& corner)
{
    const MainCityModel& city = *MainCityModel::Instance();
    // Ships have no price here: they are finished one by one.
    const bool hasRoom = city.canAddArmy();
    // Speeding up is offered only when there is no room, so the two buttons never show together. A
    // price of 0 hides it as well.
    const bool trains = !hasRoom && city.canSpeedUpAddArmy() && CurrencyModel::Instance()->getAllActorSpeedUpCost() > 0;
    corner.visible("btn_addarmy", hasRoom);
    corner.visible("btn_addarmy_speed", trains);
    if (trains) showPrice(corner);
    return hasRoom || trains;
}

void ArmyButtons::showPrice(const PanelPart& corner)
{
    corner.plain("btn_addarmy_speed.txt", std::to_string(CurrencyModel::Instance()->getAllActorSpeedUpCost()));
}

void ArmyButtons::bind(const PanelPart& corner, const std::function<bool()>& gate)
{
    // The gate is captured by value and asked at each click, not when binding. An empty one counts
    // as open.
    const auto train = [gate] {
        if (!gate || gate()) ResourceCSHelper::CSFuncNeedResource(PaidFunction::TrainAll, {});
    };
    const auto finish = [gate] {
        if (gate && !gate()) return;
        // The price is read at the click, because it falls while the dialog is not yet open.
        askSpend("tips_complete", "tips_complete_add_all_actors_content", CurrencyModel::Instance()->getAllActorSpeedUpCost(),
                 [] { BuildingCSHelper::CSCompleteAllBuildingActors(); });
    };
    // Two requests count as under way for this button: the one it sends itself and CSBuildActors.
    corner.click("btn_addarmy", train, [] { return isUnderWay(MsgId::CSBuildActors) || isUnderWay(MsgId::CSFuncNeedResource); });
    corner.click("btn_addarmy_speed", finish, MsgId::CSCompleteBuildingActors);
}

} // namespace varn
