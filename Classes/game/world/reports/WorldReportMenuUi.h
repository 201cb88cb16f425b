// One battle report above its place on the map: with whom, what was taken and who fell, and the buttons for its replay, for
// revenge and for its reward. It belongs to the world's overlay.
#pragma once

#include "game/ui/PanelModule.h"
#include "game/ui/touch/ClosedByTouch.h"
#include "game/world/reports/BattleReportData.h"

namespace varn::msg {
class DBattleReport;
} // namespace varn::msg

namespace varn {

class WorldReportMenuUi : public ClosedByTouch<PanelModule> {
    PANEL_CLASS
public:
    ENGINE_CREATE(WorldReportMenuUi)
    void show() override;
    void remove() override { setVisible(false); }
    bool goBack() override { return remove(), true; }

    // The place is a node of the map.
    void setData(const BattleReportData& data, engine::Node* place);
    void updateView();
    void onBtnReplay();
    void onBtnGetReward();
    void onBtnRevent();

protected:
    Frame frame() const override { return Frame::None; }

private:
    void showResources(const msg::DBattleReport& report);
    void showLosses(const msg::DBattleReport& report);

    BattleReportData m_data;
    engine::WeakPtr<engine::Node> m_place;
};

} // namespace varn
