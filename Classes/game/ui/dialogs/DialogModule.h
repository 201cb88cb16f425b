// The base of the small dialogs that stand above everything: what is behind them can't be touched, each answer
// has a sound and a callback and closes the dialog, and the back key gives one of the answers.
//
//     MODULE(TipsPanelAskModule, ModuleId::AskDialog)
//     PANEL(TipsPanelAskModule, "csd/common/TipsPanelAsk.csb")
//     {
//         root.click("btn_yes", &DialogModule::onYesClick);
//         root.click("btn_no", &DialogModule::onNoClick);
//     }
#pragma once

#include "game/ui/PanelModule.h"

#include <functional>

namespace varn {

class DialogModule : public PanelModule {
public:
    using Callback = std::function<void()>;
    using Text = const std::string&;

    explicit DialogModule(ModuleType type) : PanelModule(type) {}
    bool init() override;
    void show() override;

    void setCallbacks(Callback yes, Callback no);
    virtual void onYesClick(engine::Widget*);
    virtual void onNoClick(engine::Widget*);
    // Without a callback.
    virtual void onCloseClick(engine::Widget*);
    bool goBack() override { return onNoClick(nullptr), true; }

protected:
    Frame frame() const override { return Frame::Centred; }
    // Waits for an answer, the first or the next one.
    void open();

    Callback m_onYes, m_onNo;

private:
    void answer(int (*cue)(), Callback callback);
};

} // namespace varn
