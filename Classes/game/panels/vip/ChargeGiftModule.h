// What is in the gift pack that the main screen offers, and how long the offer holds. Its buttons only close it: packs are
// bought in the scripts' charge panel.
#pragma once

#include "game/core/event/ProcessManager.h"
#include "game/panels/ItemTipsModule.h"
#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGrid.h"

namespace varn {

class GiftItem : public IGridItem<DataGrid<GiftItem, ItemStruct>, ItemStruct> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const ItemStruct& item) override;
};

// It has no tabs, but the scripts know it as a module that may.
class ChargeGiftModule : public PanelOn<BaseTabsUIModule>, public IProcess {
    PANEL_CLASS
public:
    ChargeGiftModule() : PanelOn(kNoType) {}
    // By its place among the offered gifts.
    void setData(int32_t index);
    // The main screen counts the time down.
    void process(float) override;
    void updateView() override;
    engine::Node* getTabView(int) override { return nullptr; }
    void setTabSelected(int, bool) override {}

private:
    engine::WeakPtr<DataGrid<GiftItem, ItemStruct>> m_list;
    int32_t m_index = 0;
};

} // namespace varn
