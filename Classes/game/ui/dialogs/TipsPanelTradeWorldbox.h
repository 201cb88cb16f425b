// Supply boxes: what is in one, and what opening it costs: its key, or diamonds. The button that opens is the
// dialog's "no".
#pragma once

#include "game/ui/dialogs/DialogModule.h"

#include <memory>

namespace varn::msg {
class DBoxStore;
} // namespace varn::msg

namespace varn {

class ConfBoxType;
struct WorldBox;

class BoxDialog : public DialogModule {
public:
    using DialogModule::DialogModule;
    void onNoClick(engine::Widget*) override;
    bool goBack() override { return onCloseClick(nullptr), true; }

protected:
    void bindButtons();
    void showBox(const ConfBoxType& box);
    static std::string keyOf(const ConfBoxType& box); // its picture
    void showCost(Text icon, int32_t amount);
    // Diamonds in place of the key.
    void showDiamondCost(int32_t price);

    bool m_affordable = true;
    Callback m_makeRoom; // for the charge panel
};

// On the world map, where boxes vanish with time.
class TipsPanelTradeWorldbox : public BoxDialog {
    PANEL_CLASS
public:
    ENGINE_CREATE(TipsPanelTradeWorldbox)
    TipsPanelTradeWorldbox() : BoxDialog(803) {}
    void setContentText(const std::shared_ptr<const WorldBox>& box);

private:
    void showTime(const WorldBox& box);
};

// In the player's store.
class TipsPanelWorldboxBagOpen : public BoxDialog {
    PANEL_CLASS
public:
    ENGINE_CREATE(TipsPanelWorldboxBagOpen)
    TipsPanelWorldboxBagOpen();
    void setContentText(const msg::DBoxStore& store);
};

} // namespace varn
