// The display of a boss battle. Other players may wear the boss down at the same time: now and then the server tells what
// is left of it. In between, the bar follows the hits of this battle.
#pragma once

#include "game/battleview/hud/BattleArmyFace.h"

namespace varn::msg {
class SCFightHpChg;
} // namespace varn::msg

namespace varn {

class BattleBossFace : public BattleArmyFace {
public:
    bool init() override;
    void updateUI(const BattleInfo& info) override;

private:
    void giveUp() override;
    float groupsHeight(size_t troops) const override;
    void onHitPoints(const std::string& percent);
    void onHit(const msg::SCFightHpChg& hit);
    void updateHpBar();

    std::string m_bossId;
    // In percent of the whole boss: what is left of it, what this battle began with, and what it has taken off that.
    float m_left = 0, m_atStart = 0, m_taken = 0;
};

} // namespace varn
