// The list of battle reports, which slides in at the left edge of the world: one tab for attacks, one for defences. It
// belongs to the world's overlay, and is only hidden when it is closed.
#pragma once

#include "game/ui/PanelModule.h"
#include "game/world/reports/BattleReportItem.h"

namespace varn {

class WorldReportUi : public PanelModule {
    PANEL_CLASS
public:
    ENGINE_CREATE(WorldReportUi)
    void show() override;
    void remove() override;

    // The list stays where it is read.
    void updateView();
    // To the newest report.
    void updateScroll();
    void updateBtnView();
    void readAllBattle(int32_t reportClass);
    void onBtn1() { chooseTab(ReportClass::Attack); }
    void onBtn2() { chooseTab(ReportClass::Defence); }
    void onBtnHide();
    bool goBack() override { return onBtnHide(), true; }

protected:
    Frame frame() const override { return Frame::None; }

private:
    void chooseTab(int32_t tab);
    void updateNotices();

    engine::WeakPtr<BattleReportItem::Grid> m_list;
    int32_t m_tab = ReportClass::Defence;
    bool m_requestPending = true;
};

} // namespace varn
