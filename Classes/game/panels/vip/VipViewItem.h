// A page of the VIP window: the privileges of one level, and the gift that a player of that level may buy.
#pragma once

#include "engine/widget/ScrollView.h"
#include "game/panels/ItemTipsModule.h"
#include "game/ui/list/DataGrid.h"

namespace varn {

class ConfPayVIPLevel;
class RichTextEx;

// One privilege.
class VipDescItem : public IGridItem<DataGrid<VipDescItem, std::string>, std::string> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const std::string& line) override;

private:
    engine::WeakPtr<RichTextEx> m_text;
};

class VipViewItem : public engine::Panel {
public:
    // Null without its layout.
    static VipViewItem* create(const ConfPayVIPLevel& row);
    bool init() override;
    void setData(const ConfPayVIPLevel& row);
    void updateData();

private:
    PanelPart root() { return {*this, m_root}; }
    void showGift(int32_t bagSn);
    void onBtnTips(size_t slot);
    void onBtnOpenGift();

    engine::WeakPtr<engine::Node> m_root;
    engine::WeakPtr<DataGrid<VipDescItem, std::string>> m_privileges;
    int32_t m_level = 0;
    int32_t m_price = 0;
    std::vector<ItemStruct> m_gifts;
};

// Rich text of that size, which begins `indent` right of a label that it stands in for. Null without the label.
RichTextEx* placeRichText(engine::Node* label, const engine::Size& size, float indent = 0);

} // namespace varn
