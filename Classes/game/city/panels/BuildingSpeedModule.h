// The items that can be used on the selected building, below what its work or its research still takes. It closes when
// there is nothing left to use, or to use it on.
#pragma once

#include "game/panels/SpeedUpRow.h"
#include "game/ui/PanelModule.h"

namespace varn {

class BuildingUnit;
class CountdownNode;

class BuildingSpeedItem : public SpeedUpRow<BuildingSpeedItem> {
public:
    using SpeedUpRow::SpeedUpRow;
    void onBtnUse();
};

class BuildingSpeedModule : public PanelModule {
    PANEL_CLASS
public:
    void updateView();

private:
    void showTimes();
    void showTime(const char* bar, const engine::WeakPtr<CountdownNode>& countdown, const BuildingUnit& unit, int32_t types);
    void showEffect(int32_t item);

    int64_t m_buildingId = 0;
    engine::WeakPtr<DataGrid<BuildingSpeedItem, int64_t>> m_list;
    engine::WeakPtr<CountdownNode> m_countdown, m_goldenCountdown;
};

} // namespace varn
