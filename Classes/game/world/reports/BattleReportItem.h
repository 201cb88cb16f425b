// A row in the list of reports. A tap has the world's overlay show the report at its place on the map.
#pragma once

#include "game/ui/list/DataGrid.h"
#include "game/world/reports/BattleReportData.h"

namespace varn::msg {
class DBattleReport;
} // namespace varn::msg

namespace varn {

class BattleReportItem : public IGridItem<DataGrid<BattleReportItem, BattleReportData>, BattleReportData> {
public:
    using Grid = DataGrid<BattleReportItem, BattleReportData>;
    using IGridItem::IGridItem;

    bool init() override;
    void setData(const BattleReportData& data) override;
    void onBtn();

private:
    void showOutcome(const msg::DBattleReport& report);
};

} // namespace varn
