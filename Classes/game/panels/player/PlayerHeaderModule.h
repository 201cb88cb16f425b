// Where the player chooses his head image. The choice lies in the player model until he confirms it; an image that costs
// something is bought on its tile, and is his at once.
#pragma once

#include "game/login/PlayerHeaderItem.h"
#include "game/ui/PanelModule.h"

namespace varn {

class PlayerHeaderModule : public PanelModule {
    PANEL_CLASS
public:
    void updateView();

private:
    void onOkBtn();

    engine::WeakPtr<PlayerHeaderItem::Grid> m_tiles;
};

} // namespace varn
