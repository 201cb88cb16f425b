// How the player's troops go into battle. Both panels send one request when their choice is confirmed.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

// Whether units land building by building, or by squads. The headquarters' record keeps it.
class ChangeDeployModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;

private:
    enum Mode : int32_t { BySquads = 0, OneByOne = 1 };

    void choose(int32_t mode);
    void onBtnConfirm();

    int32_t m_mode = BySquads;
};

// The squad of the selected troop building. Each of the three opens with a level of the headquarters.
class ChangeTeamModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;

private:
    static constexpr int32_t kSquads = 3;

    PanelPart card(int32_t squad);
    void fillCard(int32_t squad);
    void choose(int32_t squad);
    void onOkClick();

    int64_t m_buildingId = 0;
    int32_t m_squad = 0;
};

} // namespace varn
