// The two panels that fill a building with troops: more of the kind that it holds, or a kind of the player's choice. Both
// close when a training has been asked for.
#pragma once

#include "game/city/panels/army/ArmyItem.h"
#include "game/ui/PanelModule.h"
#include "game/ui/Shown.h"

namespace varn {

class ArmyProduceModule : public PanelModule {
    PANEL_CLASS
public:
    void setData(int64_t buildingId);
    void updateView();

private:
    void onBtnAdd();
    void onBtnChange();

    int64_t m_buildingId = 0;
    Shown<std::pair<int32_t, int32_t>> m_offer; // unit and count
};

// It has no tabs, but the scripts know it as a module that may.
class ArmyProduceChangeModule : public PanelOn<BaseTabsUIModule> {
    PANEL_CLASS
public:
    ArmyProduceChangeModule() : PanelOn(kNoType) {}
    void show() override;
    void setData(int64_t buildingId);
    void updateView() override;
    engine::Node* getTabView(int) override { return nullptr; }
    int64_t buildingId() const { return m_buildingId; }
    // By its row of ConfTrain; null without one.
    ArmyItem* getItemBySn(int32_t sn) const;
    bool goBack() override;

private:
    int64_t m_buildingId = 0;
    engine::WeakPtr<DataGrid<ArmyItem, ConfTrain>> m_grid;
};

} // namespace varn
