// A piece of advice after a defeat, in the middle of the window.
#pragma once

#include "game/ui/touch/ClosedByTouch.h"

namespace varn {

class BattleLoseHelp : public ClosedByTouch<GameLayer> {
public:
    ENGINE_CREATE(BattleLoseHelp)
    // A row of ConfBattleLoseHelp; when it has its parent.
    void show(int32_t sn);
    bool goBack() override { return removeFromParent(), true; }
};

} // namespace varn
