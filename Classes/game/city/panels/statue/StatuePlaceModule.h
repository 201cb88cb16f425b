// A finished statue with the effect that it drew: the player places it in his city, or melts it down.
#pragma once

#include "game/city/panels/statue/StatuePanel.h"

namespace varn {

class StatuePlaceModule : public StatuePanel<PanelModule> {
    PANEL_CLASS
public:
    StatuePlaceModule() : StatuePanel("StatuePlaceModule") {}
    void updateView();

private:
    void onPlace();
    void onRetrieve();
};

} // namespace varn
