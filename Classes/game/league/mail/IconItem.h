// One attachment of a mail: a currency, an item or a general, with its number.
#pragma once

#include "game/ui/list/DataGrid.h"

namespace varn::msg {
class DBonus;
} // namespace varn::msg

namespace varn {

class IconItem : public IGridItem<DataGrid<IconItem, const msg::DBonus*>, const msg::DBonus*> {
public:
    using Grid = DataGrid<IconItem, const msg::DBonus*>;
    using IGridItem::IGridItem;

    bool init() override;
    void setData(const msg::DBonus* const& bonus) override;
};

} // namespace varn
