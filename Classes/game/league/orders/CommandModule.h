// Orders between a lord and the cities that he holds. A column of heads has the player's lord and his lead cities; beside it
// stand the orders that concern the chosen one or, for a lead city, the form with which resources are demanded.
#pragma once

#include "game/league/orders/CommandItems.h"
#include "game/ui/PanelModule.h"

namespace varn::msg {
class DFortress;
} // namespace varn::msg

namespace varn {

class CommandModule : public PanelModule {
    PANEL_CLASS

public:
    void show() override;
    bool goBack() override;
    void updateView();

private:
    const msg::DFortress* selectedCity() const;
    void updateHeadView();
    void select(int64_t playerId, bool form);
    void showForm(bool form);
    void showEnd(const PanelPart& deed, bool fits);

    void chooseResource(int32_t currency);
    // The key of the reason why no steel can be demanded; null when it can.
    const char* steelObstacle() const;
    int32_t availableOf(int32_t currency) const;
    void updateResView();
    void onBtnExeCmd();

    void onBtnDestory();
    void onBtnEscape();
    void onBtnInfo(engine::Widget* button);

    engine::WeakPtr<DataGrid<CommandItem, CommandItemData>> m_orders;
    engine::WeakPtr<DataGrid<CommandHeadItem, CommandHeadData>> m_heads;
    int64_t m_selected = 0; // the player of the chosen city
    bool m_showsForm = false;
    bool m_hasShownOrders = false; // the form lies over them by then
    int32_t m_currency = CurrencyType::Oil;
    int32_t m_amount = 0;
    bool m_proposesAmount = true; // as soon as it is known what the city has
};

} // namespace varn
