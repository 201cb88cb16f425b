// The small panels beside the VIP window: packs of points, cards of time, and how points grow by themselves. A pack or a
// card that lies in the bag is used instead of bought.
#pragma once

#include "game/config/ConfPayVIPCard.h"
#include "game/config/ConfPayVIPGrade.h"
#include "game/core/event/ProcessManager.h"
#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGrid.h"

namespace varn {

template <class Row>
class VipGoodsItem : public IGridItem<DataGrid<VipGoodsItem<Row>, Row>, Row> {
public:
    using List = DataGrid<VipGoodsItem, Row>;
    using IGridItem<List, Row>::IGridItem;
    bool init() override;
    void setData(const Row& row) override;
    // Whether it is bought or used.
    void showHeld();

private:
    void onBtnBuy();

    int64_t m_heldItem = 0; // 0: it is bought
    TapGuard m_taps;
};
using VipBuyItem = VipGoodsItem<ConfPayVIPGrade>;
using VipBuyWeekUpItem = VipGoodsItem<ConfPayVIPCard>;

// Lists all rows of a table.
template <class Row>
class VipGoodsPanel : public PanelModule {
public:
    void show() override;

protected:
    void buildList(const char* titleKey);
    void showHeld();

private:
    engine::WeakPtr<typename VipGoodsItem<Row>::List> m_list;
};

extern template class VipGoodsPanel<ConfPayVIPGrade>;
extern template class VipGoodsPanel<ConfPayVIPCard>;

class VipGraceBuy : public VipGoodsPanel<ConfPayVIPGrade> {
    PANEL_CLASS
private:
    void showPoints();
};

class VipWeekUpBuyModule : public VipGoodsPanel<ConfPayVIPCard>, public IProcess {
    PANEL_CLASS
public:
    void process(float) override;

private:
    int32_t m_secondsShown = 0;
};

class VipGraceBuyNew : public PanelModule {
    PANEL_CLASS
};

} // namespace varn
