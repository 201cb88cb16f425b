// A panel that uses all of the kit, and a pattern for the next one: frame, tabs, a list of 10,000 records and one of 10,
// an input line, countdown and gauge, and a payment.
#pragma once

#include "game/model/Types.h"
#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGridSuper.h"

namespace gallery {

class RankRow : public varn::IGridItem<varn::DataGridSuper<RankRow, int>, int> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const int& points) override;

private:
    void onTap();
};

class StockTile : public varn::IGridItem<varn::DataGrid<StockTile, varn::ResPair>, varn::ResPair> {
public:
    using IGridItem::IGridItem;
    bool init() override { return loadLayout("csd/gallery/stock.csb"); }
    void setData(const varn::ResPair& stock) override;
};

class KitPanel : public varn::TabsPanelModule {
    PANEL_CLASS
public:
    static constexpr varn::ModuleType kType = 900;

    ENGINE_CREATE(KitPanel)
    KitPanel() : TabsPanelModule(kType) { m_nLastTab = 3; }
    void updateView() override;

private:
    void onFinish();

    engine::WeakPtr<varn::DataGridSuper<RankRow, int>> m_ranks;
    engine::WeakPtr<varn::DataGrid<StockTile, varn::ResPair>> m_stocks;
};

} // namespace gallery
