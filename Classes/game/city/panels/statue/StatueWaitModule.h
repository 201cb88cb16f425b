// The statue that is being cast, and how long that still takes. It closes when the time is over.
#pragma once

#include "game/city/panels/statue/StatuePanel.h"

namespace varn {

class StatueWaitModule : public StatuePanel<PanelModule> {
    PANEL_CLASS
public:
    StatueWaitModule() : StatuePanel("StatueWaitModule") {}
    void updateView();
};

} // namespace varn
