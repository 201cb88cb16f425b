// A question with two answers.
#pragma once

#include "game/config/ModuleId.h"
#include "game/ui/dialogs/DialogModule.h"

namespace varn {

class TipsPanelAskModule : public DialogModule {
    PANEL_CLASS
public:
    ENGINE_CREATE(TipsPanelAskModule)
    explicit TipsPanelAskModule(ModuleType type = ModuleId::AskDialog) : DialogModule(type) {}
    // The third text is taken and not shown.
    void setContentText(Text title, Text tips, Text extra, Text yesLabel, Text noLabel);
};

// The same beside it, for a question that comes while another one waits.
class TipsPanelAskModule2 : public TipsPanelAskModule {
public:
    ENGINE_CREATE(TipsPanelAskModule2)
    TipsPanelAskModule2() : TipsPanelAskModule(ModuleId::SecondAskDialog) {}
};

} // namespace varn
