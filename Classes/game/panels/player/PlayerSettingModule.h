// The player's five switches, and where he finds help. Each takes effect and is stored at once; the panel keeps none.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class PlayerSettingModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;

protected:
    ~PlayerSettingModule() override;

private:
    void showSwitches();
    void showContact();
};

} // namespace varn
