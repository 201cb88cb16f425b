// The developers' panel: sends commands as text, which the server may obey, and replays battle records of this device.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class GmMenuModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override {}

private:
    std::string typedIn(const char* field);
    void onBtnGiveItem();
    void onBtnBattleReport();
    void onBtnSend();
};

} // namespace varn
