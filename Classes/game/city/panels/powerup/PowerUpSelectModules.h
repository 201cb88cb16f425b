// Two or three ways to strengthen a skill or a tower for a while. Choosing one closes the panel; the one that runs shows
// its time and can't be chosen.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class BuildingData;
class ConfBuilding;
class ConfSkill;
class DefenceData;
class RunningTime;

// As minutes and seconds.
void countPowerUpDown(engine::Node* text, const RunningTime& time);

// The options are numbered from 1, as the server numbers them. Two have a layout of their own.
class PowerUpOptionsModule : public PanelModule {
protected:
    // In both layouts.
    void bindOptions(const char* button, const std::function<void(int option)>& handler, const std::function<bool()>& rests = nullptr);
    void showOptions(int count, const std::function<void(int option, const PanelPart& card)>& fill);
};

class PowerUpSelectModule : public PowerUpOptionsModule {
    PANEL_CLASS
public:
    void setData(int32_t sn);
    void updateView();

private:
    void updateItemView(int option, const PanelPart& card);
    void onBtn(int option);
    // The sn of that option's rows of ConfSkill and ConfTacticalUpgrade; 0 without any.
    int32_t variantOf(int option) const;

    const ConfSkill* m_skill = nullptr;
};

class PowerUpDefenceSelectModule : public PowerUpOptionsModule {
    PANEL_CLASS
public:
    void setData(int32_t confSn, DefenceData* tower);

private:
    void updateNodeView(int option, const PanelPart& card, const DefenceData& tower);
    void onBtn(int option);
    void onTowerChanged(BuildingData* building);

    const ConfBuilding* m_row = nullptr;
    int64_t m_buildingId = 0;
};

} // namespace varn
