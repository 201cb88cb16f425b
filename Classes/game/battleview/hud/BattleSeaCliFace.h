// The display of a battle at sea: that of an attack, with the troops that land on the beach in a row of their own.
#pragma once

#include "game/battleview/hud/BattleCliFace.h"
#include "game/battleview/hud/BattleTroopItem.h"

namespace varn {

class BattleSeaCliFace : public BattleCliFace {
public:
    bool init() override { return initAttack("csd/battle/battle_attack_sea_view"); }
    void doUnlockBeach() override { showBeachTroops(); }
    void showBeachTroops();

private:
    void addTroopItem(const BattleTroopInfo& troop) override;
    float pointsHeight(size_t skills) const override;
    void layoutBeachItems();

    std::vector<engine::RefPtr<BattleBeachTroopItem>> m_beachItems;
};

} // namespace varn
