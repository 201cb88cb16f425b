// A piece of advice after a defeat, in the middle of the window. Any touch takes it away, and goes on.
#pragma once

#include "game/ui/touch/GameLayer.h"

namespace varn {

class BattleLoseHelp : public GameLayer {
public:
    ENGINE_CREATE(BattleLoseHelp)
    // A row of ConfBattleLoseHelp; when it has its parent.
    void show(int32_t sn);

private:
    bool doETouchBegan(engine::Touch* touch, engine::Event* event) override;
};

} // namespace varn
