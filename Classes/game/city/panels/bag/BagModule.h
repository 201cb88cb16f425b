// The bag: four tabs of stacks that can be used and sold, and below them what the picked one is.
#pragma once

#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn {

// Its record is the id of a stack in the bag.
class BagItem : public IGridItem<DataGridSuper<BagItem, int64_t>, int64_t> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const int64_t& stack) override;
    void markIfAt(int32_t index) { root().visible("img_selected", index == m_nIndex); }

private:
    void onBtn();
    void onUse();
    void onSell();

    std::string m_plainFrame; // the layout's own, for items without a grade
};

// A tab's number is the label of its items.
class BagModule : public TabsPanelModule {
    PANEL_CLASS
public:
    void show() override;
    void remove() override;
    void showTab(int tab) override;
    void updateView() override;

private:
    // Scripts hide the list for a page of their own. The tabs then only say what it shows when it comes back.
    bool isCovered();
    void onBagChanged();
    void onPicked(int32_t sn, int32_t index, int32_t count, int64_t stack);
    void showItemInfo(bool shown);
    void updateRedPoint();

    engine::WeakPtr<DataGridSuper<BagItem, int64_t>> m_list;
};

} // namespace varn
