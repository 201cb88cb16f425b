// The elite arena, a ladder: the player's rank and its daily reward, and up to five opponents near him. A tap on one
// opens his base for scouting; the attack begins there.
#pragma once

#include "game/panels/arena/ArenaKit.h"

#include <arena.fwd.h>

#include <optional>

namespace varn {

class BattleArenaModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;

private:
    void updateView(const msg::SCUpdateNArenaMatches* record);
    void updateRankReward(const msg::SCUpdateNArenaMatches& record);
    void showOpponent(const PanelPart& slot, const msg::NArenaPlayer& opponent);
    void showChallenges(const msg::SCUpdateNArenaChallenge* record);
    void showScoreMark();
    void onSearchClick(int64_t humanId);
    void searchEvent(int64_t humanId);
    void onBuyBattleTime();

    std::optional<int32_t> m_boughtToday;
    int32_t m_left = 0; // challenges
    engine::WeakPtr<BattleArenaTipModule> m_rules;
};

// Tells of a rank that is better than any before, and of what the server has paid for it.
class BattleArenaRankNoticeModule : public PanelModule {
    PANEL_CLASS
public:
    void updateView(const msg::SCNArenaTopRankReward* reward);
};

} // namespace varn
