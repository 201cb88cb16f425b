// Offers the statues that can be cast: a tab for each of the four kinds, three statues of each.
#pragma once

#include "game/city/panels/statue/StatuePanel.h"

namespace varn {

class ConfBuyDeco;

class StatueBuildModule : public StatuePanel<TabsPanelModule> {
    PANEL_CLASS
public:
    StatueBuildModule() : StatuePanel("StatueBuildModule") {}
    void show() override;
    engine::Node* getTabView(int) override { return nullptr; }
    void updateView() override;

private:
    void showStatueItem(const PanelPart& slot, const ConfBuyDeco& offer);
    void onBuyStatue(engine::Node* slot, int32_t sn, bool enough);
};

} // namespace varn
