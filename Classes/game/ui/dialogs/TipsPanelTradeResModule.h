// Lists up to four resources or items that something takes.
#pragma once

#include "game/config/ModuleId.h"
#include "game/model/Types.h"
#include "game/ui/dialogs/TipsPanelTradeModule.h"

namespace varn {

// Shows what the missing ones cost in diamonds, and asks for those before it lets anything happen.
class TipsPanelTradeResModule : public TipsPanelTradeModule {
    PANEL_CLASS
public:
    using ResPairs = std::vector<ResPair>;
    using ItemPairs = std::vector<ItemPair>;

    ENGINE_CREATE(TipsPanelTradeResModule)
    TipsPanelTradeResModule() : TipsPanelTradeModule(ModuleId::TradeResDialog) {}
    // Confirming also buys the resources.
    void setExchange(bool exchange) { m_exchange = exchange; }
    void setResData(ResPairs pairs);
    bool setItemPairs(const ItemPairs& items);
    void setTitle(Text title);
    void setTitleAndItems(Text title, const ItemPairs& items);
    // A statue is taken back: the button waits for a countdown.
    void setItemData(const ItemPairs& items);
    void setYesLabel(Text label);
    void onYesClick(engine::Widget*) override;
    // Empty without one.
    static std::string getResIcon(int32_t currency);
    static std::string getItemIcon(int32_t item);

private:
    void showPrice(Text price, bool picture, bool enabled);
    void startCountdown();

    ResPairs m_pairs;
    int32_t m_price = 0; // diamonds
    bool m_exchange = false;
};

// Only lists them. Diamonds on the list lead to the charge panel.
class TipsPanelResAskModule : public TipsPanelTradeModule {
    PANEL_CLASS
public:
    ENGINE_CREATE(TipsPanelResAskModule)
    TipsPanelResAskModule() : TipsPanelTradeModule(ModuleId::ResAskDialog) {}
    void setResData(const std::vector<ResPair>& pairs);
    void onYesClick(engine::Widget*) override;
    static std::string getResIcon(int32_t currency) { return TipsPanelTradeResModule::getResIcon(currency); }

private:
    std::vector<ResPair> m_pairs;
};

} // namespace varn
