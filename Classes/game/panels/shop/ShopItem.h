// One batch of goods in either shop, and the dialog in which it is bought. The request names only the goods, so there is
// no choice of how many.
#pragma once

#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn::msg {
class DShopItemInfo;
} // namespace varn::msg

namespace varn {

class ShopItem
    : public IGridItem<DataGridSuper<ShopItem, std::shared_ptr<const msg::DShopItemInfo>>, std::shared_ptr<const msg::DShopItemInfo>> {
public:
    using Goods = std::shared_ptr<const msg::DShopItemInfo>;
    using Grid = DataGridSuper<ShopItem, Goods>;
    using IGridItem::IGridItem;
    bool init() override { return loadFor(false); }
    void setData(const Goods& goods) override;

private:
    bool loadFor(bool soldOut);
    void onBtn();

    bool m_soldOut = false;
};

class ShopBuyModule : public PanelModule {
    PANEL_CLASS
public:
    void updateView(const ShopItem::Goods& goods);

private:
    bool isOfArena() const;
    bool isOnOffer() const;
    // Whether the player lacks the price.
    bool checkExceed() const;
    int request() const;
    void onBuy();

    ShopItem::Goods m_goods;
};

} // namespace varn
