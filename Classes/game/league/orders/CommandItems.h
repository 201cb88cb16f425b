// The two kinds of cells of the orders panel: the head of a city, and an order.
#pragma once

#include "game/core/event/EventListeners.h"
#include "game/model/CommandModel.h"
#include "game/ui/list/DataGrid.h"

namespace varn {

// "type" of the only orders that are given and shown.
constexpr int32_t kResourceDemand = 2;

// Milliseconds until the last order that concerns the player is over.
int64_t ordersTimeLeft(int64_t playerId);

struct CommandHeadData {
    bool isLord = false;
    int64_t playerId = 0;
    int32_t level = 0;
    int32_t icon = 0;
};

class CommandHeadItem : public Listening<IGridItem<DataGrid<CommandHeadItem, CommandHeadData>, CommandHeadData>> {
public:
    using Listening::Listening;
    bool init() override;
    void setData(const CommandHeadData& head) override;
    void updateSelectView(bool selected);

private:
    void updateCountdown();
};

class CommandItem : public IGridItem<DataGrid<CommandItem, CommandItemData>, CommandItemData> {
public:
    using IGridItem::IGridItem;
    bool init() override;
    void setData(const CommandItemData& record) override;

private:
    void showStatus(int32_t status);
    void onTimeOver();
};

} // namespace varn
