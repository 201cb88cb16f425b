// The shop and the arena shop: the goods that the server offers, the time until it brings others, and the button that
// asks for others at once.
#pragma once

#include "game/model/ShopmallModel.h"
#include "game/panels/shop/ShopItem.h"
#include "game/ui/PanelModule.h"

#include <optional>

namespace varn {

// It has tabs, as its frame may, but no pages: they do nothing.
class GoodsModule : public PanelOn<BaseTabsUIModule> {
public:
    GoodsModule() : PanelOn(kNoType) { m_sTabPath = "node_bg.node_content.tab%d"; }
    void show() override;
    void updateView() override;
    void initTabs() override {}
    engine::Node* getTabView(int) override { return nullptr; }

protected:
    void setUpGoods(int columns, const engine::Vec2& margin, int refresh);

private:
    virtual void askForGoods() = 0;
    // Until other goods come, in milliseconds; nothing before the server has told.
    virtual std::optional<int64_t> timeLeft() const = 0;
    virtual Shop kind() const = 0;
    // The numbers beside goods and time.
    virtual void showNumbers() = 0;
    virtual void onrefresh() = 0;
    void showTime();
    void tick();

    engine::WeakPtr<ShopItem::Grid> m_grid;
};

class ShopModule : public GoodsModule {
    PANEL_CLASS
public:
    void updateView() override;

private:
    void askForGoods() override;
    std::optional<int64_t> timeLeft() const override;
    Shop kind() const override { return Shop::Goods; }
    void showNumbers() override;
    void showPrivileges();
    void onrefresh() override;
};

// It sells for arena coins, and other goods cost diamonds.
class ShopArenaModule : public GoodsModule {
    PANEL_CLASS
private:
    void askForGoods() override;
    std::optional<int64_t> timeLeft() const override;
    Shop kind() const override { return Shop::Arena; }
    void showNumbers() override;
    void onrefresh() override;
};

} // namespace varn
