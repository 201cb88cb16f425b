// A head image in a list. A tap chooses one that is free or bought, and offers to buy any other.
#pragma once

#include "game/config/ConfHeadImg.h"
#include "game/core/event/ResponderManager.h"
#include "game/ui/list/DataGrid.h"

namespace varn {

class PlayerHeaderItem : public IGridItem<DataGrid<PlayerHeaderItem, ConfHeadImg>, ConfHeadImg>, public IResponder {
public:
    using Grid = DataGrid<PlayerHeaderItem, ConfHeadImg>;
    using IGridItem::IGridItem;

    bool init() override;
    void setData(const ConfHeadImg& row) override;
    // Whether the player lacks the price.
    bool checkExceed() const;
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;

private:
    bool isForSale() const;
    void showPrice();
    void onBtnBuy();
    void offerPurchase() const;
};

} // namespace varn
