// What the shared rooms ask of the overlay over the city.
#pragma once

#include "game/config/ModuleId.h"
#include "game/ui/ModuleManager.h"

namespace varn {

class CityOverlay {
public:
    // Null while there is none.
    static CityOverlay* shown() { return ModuleManager::Instance()->get<CityOverlay>(ModuleId::MainFace); }

    virtual void showBuildingBuildMenu() = 0;
    // The buttons of the selected building.
    virtual void showBuildingInfoModule(bool visible) = 0;
    virtual BaseUIModule* getBuildingInfoModule() const = 0;
    // Where a currency flies to: its counter, on the screen; or the node of that path, in its parent's space.
    virtual engine::Vec2 getResNodePosition(int32_t currency, const std::string& name) const = 0;
    // It has arrived.
    virtual void playResNodeEffect(int32_t currency) = 0;

protected:
    ~CityOverlay() = default;
};

} // namespace varn
