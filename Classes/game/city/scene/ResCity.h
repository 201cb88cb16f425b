// A resource city of the world map that the player holds: he may move its buildings, clear of where attackers land.
#pragma once

#include "game/city/scene/BaseCity.h"

namespace varn {

class BuildingUI;

class ResCity : public BaseCity {
public:
    ResCity();
    ENGINE_CREATE(ResCity)

    // Builds it anew from the fortress that the world's model holds.
    void updateData();
    BuildingUnit* getCurrentBuilding() const { return m_pCurBuilding; }
    void touchUnit(BuildingUnit* unit);
    // With the landing areas, in red, the cells that nothing may stand on.
    void showBlockArea(bool shown);
    void updateDefenceArea() override { showBlockArea(false); }
    void buildingMoved(int64_t id, int x, int y);

protected:
    ~ResCity() override;
    void initMapView() override;

private:
    bool unitDragBegin(engine::Touch* touch, engine::Event* event);
    void unitDragEnd(engine::Touch* touch, engine::Event* event);
    void showPlacingAids(bool shown);

    engine::WeakPtr<BuildingUnit> m_pCurBuilding;
    engine::RefPtr<BuildingUI> m_pBuildingUI;
};

} // namespace varn
