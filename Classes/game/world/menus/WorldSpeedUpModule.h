// The items that shorten a march, below the time that it still takes. The scripts open it and name the march; it closes
// when there is nothing left to use, or the march is over.
#pragma once

#include "game/panels/SpeedUpRow.h"
#include "game/ui/PanelModule.h"

namespace varn::msg {
class DFortress;
} // namespace varn::msg

namespace varn {

class CountdownNode;

class WorldSpeedUpItem : public SpeedUpRow<WorldSpeedUpItem> {
public:
    using SpeedUpRow::SpeedUpRow;
    bool init() override;
    void onBtnUse();
};

class WorldSpeedUpModule : public PanelModule {
    PANEL_CLASS
public:
    // The city that the march goes to.
    void setTarget(int32_t fortressId);
    // 0 without one.
    int32_t getTarget() const { return m_target; }
    void updateView();

private:
    void showMarch(const msg::DFortress& target, int64_t millisecondsLeft);
    void closeSoon();

    int32_t m_target = 0;
    engine::WeakPtr<DataGrid<WorldSpeedUpItem, int64_t>> m_list;
    engine::WeakPtr<CountdownNode> m_countdown;
};

} // namespace varn
