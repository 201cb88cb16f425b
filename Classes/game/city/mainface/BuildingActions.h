// What the buttons of a selected building do. Dialogs and builders answer later, when another building may be selected
// or this one gone: what waits for them holds the building's id, and looks it up again.
#pragma once

#include <cstdint>

namespace varn {

class BuildingUnit;

// What a price in diamonds ends.
enum FinishCostType : int { FinishTraining = 0, FinishBuilding = 1, FinishResearch = 2 };

namespace BuildingActions {

// Diamonds; 0 within the player's free seconds.
int32_t priceToFinish(const BuildingUnit& unit, FinishCostType work);

void onBtnInfo(BuildingUnit& unit);
// Cancels while builders are there.
void onBtnUpdate(BuildingUnit& unit);
void onBtnBuildUpdate(BuildingUnit& unit);
// The builders' work, or else the training.
void onBtnFinishNow(BuildingUnit& unit);
void onBtnSpeed(BuildingUnit& unit);
// Cancels while units are in training.
void onBtnAddArmy(BuildingUnit& unit);
void onBtnAddArmySpeed(BuildingUnit& unit);
void onBtnCollectRes(BuildingUnit& unit);
void onBtnRemove(BuildingUnit& unit);
void onBtnRemoveSpeed(BuildingUnit& unit);
void onBtnWallSelect(BuildingUnit& unit);
void onBtnWallRotate(BuildingUnit& unit);
void onBtnPatrol(BuildingUnit& unit);
void onBtnPowerUp(BuildingUnit& unit);
void onBtnBuildHelp(BuildingUnit& unit);
void onBtnStatue(BuildingUnit& unit);
void onBtnStatueStrength(BuildingUnit& unit);
void onBtnCancelStatue(BuildingUnit& unit);
void onBtnSpeedStatue(BuildingUnit& unit);

} // namespace BuildingActions

} // namespace varn
