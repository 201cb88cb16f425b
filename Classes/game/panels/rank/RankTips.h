// The tips of the rankings. Their owner makes each once, as his child, and places it; a touch beside one hides it.
#pragma once

#include "game/model/RankModel.h"
#include "game/ui/popups/TouchPopup.h"

namespace varn {

class RankTip : public TouchPopup {
public:
    void show() override;
    void remove() override;
};

// What can be done with a ranked player.
class RankInfoTipModule : public RankTip {
public:
    enum Kind { InRanking = 1, InArena = 2 };
    ENGINE_CREATE(RankInfoTipModule)
    bool init() override;
    using RankTip::show;
    void show(const RankData& data, int kind);

private:
    engine::Node* addForm(const char* name, const char* path);
    void bindActions(const PanelPart& form);
    void onBtnInfo();
    void onBtnCheck();
    void onBtnMail();
    void onBtnCopy();
    void onBtnRecruit();

    engine::WeakPtr<engine::Node> m_mainForm, m_arenaForm, m_leagueForm;
    int64_t m_playerId = 0;
    std::string m_playerName;
};

// How long a player has been the first.
class RankKeepTimeTipModule : public RankTip {
public:
    ENGINE_CREATE(RankKeepTimeTipModule)
    bool init() override { return loadLayout("RankKeepTimeTipModule", "csd/panel/rank_tips_info.csb"); }
    using RankTip::show;
    void show(int days);
};

// It covers the screen, and so takes the touch that hides it.
class RankRuleTips : public RankTip {
public:
    ENGINE_CREATE(RankRuleTips)
    bool init() override;
    void show() override { setVisible(true); }
};

} // namespace varn
