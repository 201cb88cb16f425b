// The war room: a card for each kind of fight that is not on the world map.
#pragma once

#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGrid.h"

namespace varn {

// Its record is the card's number, from 1.
class MainFightExtendItem : public IGridItem<DataGrid<MainFightExtendItem, int32_t>, int32_t> {
public:
    using IGridItem::IGridItem;
    void setData(const int32_t& number) override;

private:
    void showReward();
    void onBtn();
};

class MainFightExtend : public PanelModule {
    PANEL_CLASS
public:
    void show() override;

private:
    engine::WeakPtr<DataGrid<MainFightExtendItem, int32_t>> m_cards;
};

} // namespace varn
