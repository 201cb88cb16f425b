// An officer writes a notice to the whole league.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class GuildSendNotice : public PanelModule {
    PANEL_CLASS
public:
    void show() override;

private:
    void onSearchClick();
    void onCanleClick() { remove(); }
};

} // namespace varn
