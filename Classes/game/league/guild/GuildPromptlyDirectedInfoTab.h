// A fixed table for members, from ConfPromptlyDirectedInfo: a row of headings, then rows of words and check boxes.
#pragma once

#include "game/league/guild/GuildTab.h"
#include "game/ui/list/DataGrid.h"

#include <string_view>

namespace varn {

// True also for an empty text.
bool AllisNum(std::string_view text);

struct ItemData {
    int32_t row = 0; // from 1
    std::string text;
};

class PromptlyDirectedItem;
using PromptlyDirectedGrid = DataGrid<PromptlyDirectedItem, ItemData>;

// Below the headings a number is a check box, which is clear for 0.
class PromptlyDirectedItem : public IGridItem<PromptlyDirectedGrid, ItemData> {
public:
    using IGridItem::IGridItem;
    bool init() override { return loadLayout("csd/guild/guild_view_promptly_directed_item.csb"); }
    void setData(const ItemData& cell) override;
};

class GuildPromptlyDirectedInfoTab : public GuildTab {
    GUILD_TAB_CLASS(GuildPromptlyDirectedInfoTab)
    void updateView() override;

private:
    engine::WeakPtr<PromptlyDirectedGrid> m_grid;
};

} // namespace varn
