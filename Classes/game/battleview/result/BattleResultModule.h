// What a live battle has brought and cost. The kind of battle and its outcome choose the layout; when that has faded in,
// the stars fall and the loot counts up. Closing it removes the battle.
#pragma once

#include "game/battle/input/BattleResultInfo.h"
#include "game/core/event/EventListeners.h"
#include "game/ui/BaseUIModule.h"
#include "game/ui/PanelPart.h"

namespace varn {

class BattleResultResourceItem;

class BattleResultModule : public Listening<BaseUIModule> {
public:
    bool init() override;
    // Once.
    void updateView(const BattleResultInfo& info);
    void remove() override;
    bool goBack() override { return onClose(), true; }

private:
    using Nodes = std::vector<engine::Node*>;

    PanelPart content() { return PanelPart(*this, m_pCSBNode).part("node_content"); }
    std::string layoutPath() const;
    void updateOldCli();
    void updateDefence();
    void updateBoss();
    void updateSea();
    void bindAdvice(int button, int32_t sn);
    void showMessage();

    Nodes lostArmies();
    void updateWinView();
    void updateLoseView();

    int32_t stars() const;
    void onFadedIn();
    void showStars(int32_t count);
    bool setShowAddPercent();
    void addBonuses();

    void onClose();
    void onChallengeNext();
    void onHelp(engine::Widget* button, int32_t sn);

    BattleResultInfo m_info;
    std::vector<engine::WeakPtr<BattleResultResourceItem>> m_resourceItems;
    engine::WeakPtr<engine::Node> m_help;
};

} // namespace varn
