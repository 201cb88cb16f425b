// A call for help in the chat window's list. The model ends the call.
#pragma once

#include "game/model/GuildModel.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn {

class CDItem : public IGridItem<DataGridSuper<CDItem, HelpCall>, HelpCall> {
public:
    using Grid = DataGridSuper<CDItem, HelpCall>;
    using IGridItem::IGridItem;

    bool init() override;
    void setData(const HelpCall& call) override;
};

} // namespace varn
