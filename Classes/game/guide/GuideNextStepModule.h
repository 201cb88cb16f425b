// Between two stretches of the tutorial: the units and skills that lie ahead, and the way to a league.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class GuideNextStepModule : public PanelModule {
    PANEL_CLASS
public:
    void updateView();

private:
    void onBtnJion();
};

} // namespace varn
