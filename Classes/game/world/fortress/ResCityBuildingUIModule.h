// The name and the buttons of the building that is selected in a resource fortress. It belongs to the screen over the
// fortress, and only fades in and out.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class BuildingUnit;
class ResCity;

class ResCityBuildingUIModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;
    void remove() override;
    bool goBack() override;
    void setCurrentCity(ResCity* city);
    void updateView();
    void updateButtonLayout();

protected:
    Frame frame() const override { return Frame::None; }

private:
    BuildingUnit* selected() const;
    void onBtnInfo();
    void onBtnWallSelect();
    void onBtnWallRotate();

    engine::WeakPtr<ResCity> m_city;
};

} // namespace varn
