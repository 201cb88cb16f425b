// Somebody else's city, before an attack or on a visit. Nothing can be moved; a tap on a building tells about it.
#pragma once

#include "game/city/scene/BaseCity.h"
#include "game/core/event/ResponderManager.h"

#include <memory>

namespace varn::msg {
class DBuildingViewInfo;
class SCViewFortress;
} // namespace varn::msg

namespace varn {

class BuildingUI;
class ScoutInfoView;

class ScoutCity : public BaseCity, public IResponder {
public:
    ScoutCity();
    ENGINE_CREATE(ScoutCity)

    // Builds it anew from the fortress that the world's model has viewed last.
    void updateData();
    void touchUnit(BuildingUnit* unit);
    void updateBuildingInfo();
    // Without a record the sign goes.
    void showBuildingInfo(const BuildingData* data, const Vec2& position);
    engine::Node* getBuildingInfoView() const;
    void sendOverlap(int64_t id, int64_t anotherId) override;

    void listResponder() override;
    void handleResponder(int, const EventArgs&) override {}

protected:
    ~ScoutCity() override;
    bool initWithFile(const MapConfig& config) override;

private:
    bool unitTouch(engine::Touch* touch);
    void deselect();
    void addBuilding(const msg::DBuildingViewInfo& info);
    void markLandingAreas(const msg::SCViewFortress& fortress);

    std::unique_ptr<ScoutInfoView> m_pInfoPanel;
    engine::RefPtr<BuildingUI> m_pBuildingUI;
    engine::WeakPtr<BuildingUnit> m_pSelected;
};

} // namespace varn
