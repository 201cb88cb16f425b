// The display of a boss battle. Other players may wear the boss down at the same time: the server tells what all of them
// have left of it, but counts the hits of this battle at its end only. The bar shows whichever is less.
#pragma once

#include "game/battleview/hud/BattleArmyFace.h"

#include <msg_forward.h>

namespace varn {

class BattleBossFace : public BattleArmyFace {
public:
    bool init() override;
    void updateUI(const BattleInfo& info) override;

private:
    float groupsHeight(size_t troops) const override;
    void onHitPoints(const std::string& percent);
    void onHit(const msg::SCFightHpChg& hit);
    void updateHpBar();

    std::string m_bossId;
    float m_atStart = 0, m_told = 0, m_fought = 0; // percent of the whole boss
};

} // namespace varn
