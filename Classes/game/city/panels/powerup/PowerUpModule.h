// The skills that the weapon command can strengthen for a while, and how long those that are strengthened still are.
#pragma once

#include "game/core/event/EventListeners.h"
#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGrid.h"

namespace varn {

class ConfSkill;

class PowerUpItem : public IGridItem<DataGrid<PowerUpItem, const ConfSkill*>, const ConfSkill*> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const ConfSkill* const& skill) override;

private:
    void onBtn();

    EventListeners m_events;
    bool m_locked = false;
};

class PowerUpModule : public PanelModule {
    PANEL_CLASS
public:
    void show() override;
    void updateView();

private:
    engine::WeakPtr<DataGrid<PowerUpItem, const ConfSkill*>> m_grid;
};

} // namespace varn
