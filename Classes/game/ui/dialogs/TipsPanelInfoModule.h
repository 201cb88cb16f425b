// A message with one button.
#pragma once

#include "game/ui/dialogs/DialogModule.h"

namespace varn {

class TipsPanelInfoModule : public DialogModule {
    PANEL_CLASS
public:
    ENGINE_CREATE(TipsPanelInfoModule)
    TipsPanelInfoModule() : DialogModule(802) {}
    void setContentText(Text title, Text tips, Text yesLabel, Callback callback);
    // The back key leaves it open.
    void setStayOpen(bool stay) { m_stayOpen = stay; }
    bool goBack() override;

private:
    bool m_stayOpen = false;
};

// Above everything and unknown to the module manager, so that it outlives the removal of all modules.
class SpecialTipsPanelInfoModule : public TipsPanelInfoModule {
public:
    ENGINE_CREATE(SpecialTipsPanelInfoModule)
};

} // namespace varn
