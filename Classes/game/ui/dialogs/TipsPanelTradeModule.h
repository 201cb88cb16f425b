// Asks before diamonds are spent. Its tick turns these questions off for good.
#pragma once

#include "game/config/ModuleId.h"
#include "game/ui/dialogs/DialogModule.h"

namespace varn {

class TipsPanelTradeModule : public DialogModule {
    PANEL_CLASS
public:
    ENGINE_CREATE(TipsPanelTradeModule)
    explicit TipsPanelTradeModule(ModuleType type = ModuleId::TradeDialog) : DialogModule(type) {}
    // Again while it is open, when the price changes.
    void setContentText(Text title, Text tips, Text cost);
    virtual void onBtnConsume(engine::Widget*);
    void show() override;
    void onExit() override;

protected:
    void bindConsume();

private:
    void showConsume();
};

// The same with two ways to pay. The no callback is that of the second way; closing calls nobody.
class TipsPanelTradeModule2 : public DialogModule {
    PANEL_CLASS
public:
    ENGINE_CREATE(TipsPanelTradeModule2)
    TipsPanelTradeModule2() : DialogModule(805) {}
    void setContentText(Text title, Text tips, Text cost, Text cost0, Text cost1, Text cost2);
    bool goBack() override { return onCloseClick(nullptr), true; }
};

} // namespace varn
