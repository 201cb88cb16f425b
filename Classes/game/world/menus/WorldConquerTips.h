// What the bar between a lord and his subject means. It stands at the button that asked for it, until the next tap.
#pragma once

#include "game/ui/PanelModule.h"

namespace varn {

class WorldConquerTips : public PanelModule {
    PANEL_CLASS
public:
    void show() override {}
    void setContentPos(engine::Node* at);

protected:
    Frame frame() const override { return Frame::None; }
};

} // namespace varn
