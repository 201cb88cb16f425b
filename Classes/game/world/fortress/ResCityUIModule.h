// The screen over a resource fortress that the player holds: its name, his stocks, the way back to the world, and the
// buttons of the selected building.
#pragma once

#include "game/city/mainface/ResourceBar.h"
#include "game/ui/PanelModule.h"

namespace varn {

class ResCity;
class ResCityBuildingUIModule;

class ResCityUIModule : public PanelModule {
    PANEL_CLASS
public:
    bool init() override;
    void show() override;
    void setCurrentCity(ResCity* city);
    void updateView();
    bool goBack() override;

protected:
    Frame frame() const override { return Frame::None; }

private:
    void onSelectionChanged();

    ResourceBar m_resources;
    engine::WeakPtr<ResCityBuildingUIModule> m_buildingPanel;
    engine::WeakPtr<ResCity> m_city;
};

} // namespace varn
