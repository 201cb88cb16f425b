// How the world is played, a page at a time.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class WorldHelpModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;
    void updateView();

private:
    void onNext();

    int m_page = 1;
};

} // namespace varn
