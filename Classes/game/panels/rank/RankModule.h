// The four rankings. A tab only asks the server; whichever ranking arrives is shown, with the player's own place below.
#pragma once

#include "game/panels/rank/RankItems.h"
#include "game/panels/rank/RankTips.h"
#include "game/ui/PanelModule.h"

namespace varn {

class RankModule : public PanelModule {
    PANEL_CLASS
public:
    enum View { Levels = 1, Leagues, Honour, Charm }; // as the tabs
    void updateView(int view);

private:
    template <class Row>
    typename Row::List* makeList(View view);
    template <class Tip>
    Tip* tipAt(engine::WeakPtr<Tip>& tip, const engine::Vec2& worldPoint);
    size_t fillList(int view);
    void showOwnLine();
    void showOwnPlace(int view, size_t rows);
    void onBtnHelp();

    engine::WeakPtr<RankLevelItem::List> m_levels;
    engine::WeakPtr<RankLeagueItem::List> m_leagues;
    engine::WeakPtr<RankItem::List> m_honour;
    engine::WeakPtr<RankWorshipItem::List> m_charm;
    engine::WeakPtr<RankInfoTipModule> m_playerTip;
    engine::WeakPtr<RankKeepTimeTipModule> m_keepTimeTip;
    engine::WeakPtr<RankRuleTips> m_rules;
};

} // namespace varn
