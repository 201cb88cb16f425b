// Picks a league's flag. It starts with the one that the league model holds, and stores nothing itself: the form that
// opened it hears FlagConfirmed.
#pragma once

#include "game/core/event/EventListeners.h"
#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGrid.h"

namespace varn {

class GuildIconItem;
// Its records are the names of the flags' pictures.
using GuildIconGrid = DataGrid<GuildIconItem, std::string>;

class GuildIconItem : public Listening<IGridItem<GuildIconGrid, std::string>> {
public:
    using Listening::Listening;
    bool init() override;
    void setData(const std::string& icon) override;

private:
    void onBtn1();
    void mark(bool chosen);
};

class GuildSelectIconModule : public PanelModule {
    PANEL_CLASS
public:
    void updateView();

private:
    void onBtn();

    engine::WeakPtr<GuildIconGrid> m_grid;
    std::string m_chosen;
};

} // namespace varn
