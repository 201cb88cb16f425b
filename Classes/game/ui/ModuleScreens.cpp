// The module manager, as the rooms above see it. Before the game has started there is none, and nothing is shown.
#include "game/core/layer/Screens.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/dialogs/TipsPanelInfoModule.h"
#include "game/ui/dialogs/TipsPopupNotice.h"

namespace varn {

namespace {

ModuleManager* modules() { return ModuleManager::Instance(); }
// Asks for the manager afresh on each call and keeps no pointer. Null means either that there is
// no manager or that it has no module of this type; callers can't tell the two apart.
const BaseUIModule* moduleOf(int type) { return modules() ? modules()->getModule(type) : nullptr; }

class ModuleScreens final : public Screens {
    // Goes straight to TipsPopupNotice and not through modules(), which is why it has no null
    // check.
    void showNotice(Text text, engine::Color3B color) override { TipsPopupNotice::ShowNotice(text, color); }
    void showTipInfoModule(Text title, Text content, Text buttonLabel, Callback onClose) override
    {
        // Without a manager the message is dropped, and `onClose` is destroyed without having run.
        if (modules()) modules()->showTipInfoModule(title, content, buttonLabel, std::move(onClose));
    }
    engine::Node* showSpecialTipInfoModule(Text title, Text content, Text buttonLabel, Callback onClose) override
    {
        auto* dialog = modules() ? modules()->showSpecialTipInfoModule(title, content, buttonLabel, std::move(onClose)) : nullptr;
        // The dialog can be null even with a manager, since creating it can fail.
        if (dialog) dialog->setStayOpen(true);
        return dialog;
    }
    void showTipAskModule(Text title, Text content, Text tag, Text yesLabel, Text noLabel, Callback yes, Callback no) override
    {
        if (modules()) modules()->showTipAskModule(title, content, tag, yesLabel, noLabel, std::move(yes), std::move(no));
    }
    void showTipsTradeResModule(const std::vector<ResPair>& missing, Callback confirm, Callback cancel, bool exchange) override
    {
        if (modules()) modules()->showTipsTradeResModule(missing, std::move(confirm), std::move(cancel), exchange);
    }

    // Shown means that the manager has the module, even a hidden one. isModuleVisible() also needs
    // its visible flag, so a hidden module is shown but not visible.
    bool isModuleShown(int type) override { return moduleOf(type) != nullptr; }
    bool isModuleVisible(int type) override { return moduleOf(type) && moduleOf(type)->isVisible(); }
    void showModule(int type) override
    {
        if (modules()) modules()->showModule(type);
    }
    void removeModule(int type) override
    {
        if (modules()) modules()->removeModule(type);
    }
    void removeNormalModules() override
    {
        if (modules()) modules()->removeNormalModules();
    }
} screens;

} // namespace

} // namespace varn
