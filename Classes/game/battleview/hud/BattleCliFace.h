// The display of an attack on a base: whose it is, what can still be taken from it, the stars, and the retreat.
#pragma once

#include "game/battleview/hud/BattleArmyFace.h"

#include <array>

namespace varn {

struct BattleHumanInfo;
struct BattleRealTimeData;

class BattleCliFace : public BattleArmyFace {
public:
    bool init() override { return initAttack("csd/battle/battle_attack_view"); }
    void updateUI(const BattleInfo& info) override;
    // For the whole game.
    void setEnableTouch(bool on) override;

protected:
    bool initAttack(const std::string& layout);

private:
    void updatePlayerInfo(const BattleHumanInfo& defender);
    void updateResourceInfo(const BattleInfo& info);
    void showInvasionBonus(int32_t percent);
    // Null for what the display does not count.
    int32_t* lootOf(int32_t currency);
    void setLoot(int32_t currency, int64_t amount);
    void doRealTimeData(const BattleRealTimeData* data);
    void giveUp() override;

    std::array<int32_t, 3> m_loot{}; // gold, oil, steel
    int32_t m_stars = 0;
};

} // namespace varn
