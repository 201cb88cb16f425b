// The display of a boss battle. The boss's hit points are the server's: other players wear it down at the same time.
#pragma once

#include "game/battleview/hud/BattleArmyFace.h"

namespace varn {

class BattleBossFace : public BattleArmyFace {
public:
    bool init() override;
    void updateUI(const BattleInfo& info) override;

private:
    float groupsHeight(size_t troops) const override;
    void onHitPoints(const std::string& percent);
    void updateHpBar(float percent);
};

} // namespace varn
