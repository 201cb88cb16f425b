// The build menu: four pages of the shop in one row that scrolls sideways. It is a child of the overlay, which hides and
// shows it. It also keeps the price in an open dialog of finishing a work current, whether it is shown or not. While it is
// seen the map's animations may stand still; only this class pauses them for it.
#pragma once

#include "game/city/mainface/BuildingItem.h"
#include "game/ui/PanelModule.h"

namespace varn {

enum FinishCostType : int;

class BuildingModule : public TabsPanelModule {
    PANEL_CLASS
public:
    BuildingModule() { m_sTabPath = "node_tab.tab%d"; }
    void show() override;
    void remove() override {}
    void update(float) override;
    void onExit() override;
    void initTabs() override;
    engine::Node* getTabView(int) override { return nullptr; }
    void updateView() override;
    bool goBack() override;

    // For the tutorial: the cell of a row of ConfShopItem, or null.
    BuildingItem* getItemBySn(int32_t sn) const;
    bool isAniOver() const;

protected:
    Frame frame() const override { return Frame::None; }

private:
    void countGoods();
    void refreshCells();
    void holdMap(bool hold);
    void updateTradeDialog(int64_t buildingId, FinishCostType work, int32_t price);

    engine::WeakPtr<BuildingItem::List> m_list;
    bool m_holdsMap = false;
};

} // namespace varn
