// The classic arena: the player's cups, tier, box and challenges as the server last told them, and the button that has
// it find an opponent. All rules are the server's; only the rest between two fights runs down here.
#pragma once

#include "game/core/event/RunningTime.h"
#include "game/panels/arena/ArenaKit.h"

namespace varn::msg {
class SCBuyChallengeTimes;
class SCOpenArenaPanel;
} // namespace varn::msg

namespace varn {

class SportModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;

private:
    void onRecord(const msg::SCOpenArenaPanel* record);
    void onBought(const msg::SCBuyChallengeTimes* bought);
    void onRestChanged(int32_t seconds);
    void updateView();
    void showBox();
    void showChallenges();
    void showButtons();
    void showRest();

    void onSearchClick();
    void searchEvent();
    void onClearTime();
    void onGetBox();
    void onBuyBattleTime();

    std::shared_ptr<msg::SCOpenArenaPanel> m_record;
    RunningTime m_rest;
    engine::WeakPtr<ArenaTipModule> m_rules;
};

} // namespace varn
