// Supply boxes: what is in one, and what opening it costs: its key, or diamonds. The button that opens is the
// dialog's "no".
#pragma once

#include "game/core/event/ProcessManager.h"
#include "game/model/ModelUtil.h"
#include "game/ui/dialogs/DialogModule.h"

#include <memory>

namespace varn::msg {
class DBox;
class DBoxStore;
} // namespace varn::msg

namespace varn {

class ConfBoxType;

class BoxDialog : public DialogModule {
public:
    using DialogModule::DialogModule;
    void onNoClick(engine::Widget*) override;
    void onBack() override { onCloseClick(nullptr); }

protected:
    void bindButtons();
    void showBox(const ConfBoxType& box);
    void showCost(Text icon, int32_t amount);
    // Diamonds in place of the key.
    void showDiamondCost(int32_t price);

    bool m_affordable = true;
    Callback m_beforeCharge; // when the player goes for more diamonds
};

// On the world map, where boxes vanish with time.
class TipsPanelTradeWorldbox : public BoxDialog, public IProcess {
    PANEL_CLASS
public:
    ENGINE_CREATE(TipsPanelTradeWorldbox)
    TipsPanelTradeWorldbox() : BoxDialog(803) {}
    void setContentText(std::shared_ptr<const msg::DBox> box);
    void process(float dt) override;

private:
    void showTime();

    std::shared_ptr<const msg::DBox> m_box; // the model counts its time down
    PassedTime m_passed;
    int64_t m_lastTime = 0; // milliseconds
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
