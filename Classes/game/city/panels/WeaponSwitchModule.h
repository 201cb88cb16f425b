// Which of its weapons the selected dome carries. A card only marks the choice; the button sends it.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class ConfBuilding;

class WeaponSwitchModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;
    void updateView();

private:
    static constexpr int kCards = 3;

    PanelPart card(int index);
    void fillCard(int index, const ConfBuilding& weapon);
    void choose(int32_t sn);
    void onOkClick();

    int64_t m_buildingId = 0;
    std::vector<int32_t> m_weapons; // rows of ConfBuilding, by card
    int32_t m_weaponSn = 0;
};

} // namespace varn
