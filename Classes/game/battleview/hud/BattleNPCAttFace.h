// The display of a defence against waves. The player only watches: the wave, the damage, and what strengthens the enemy.
#pragma once

#include "game/battleview/hud/BattleFaceItem.h"

namespace varn {

class BattleNPCAttFace : public BattleFaceItem {
public:
    bool init() override;
    void updateUI(const BattleInfo& info) override;

private:
    void giveUp() override;
    void showWave(int32_t wave);
    void updateBuffItems(const BattleInfo& info);

    size_t m_waveCount = 0;
};

} // namespace varn
