// A row of the lists of items that shorten a wait. Its record is the id of a stack in the bag; the class that derives
// from it says in onBtnUse() what its button does.
#pragma once

#include "game/net/Deeds.h"
#include "game/panels/ItemUtil.h"
#include "game/ui/list/DataGrid.h"

#include <bag.fwd.h>

namespace varn {

// The ids of the stacks, for such a list.
std::vector<int64_t> inListOrder(ItemUtil::Items stacks);
void showSpeedUpItem(const PanelPart& row, int64_t stack);
int64_t kindOf(int64_t stack);

template <class Row>
class SpeedUpRow : public IGridItem<DataGrid<Row, int64_t>, int64_t> {
public:
    using IGridItem<DataGrid<Row, int64_t>, int64_t>::IGridItem;

    bool init() override
    {
        return build(MsgId::CSItemUse, [this] { return this->m_data; });
    }
    template <class Thing>
    bool build(int request, const Thing& thing)
    {
        this->m_fWidth = 760;
        this->m_fHeight = 116;
        if (!this->loadLayout("csd/panel/building_speed_item.csb", {})) return false;
        const auto rests = [this, request, thing] { return this->m_pGrid->m_taps.holds() || isUnderWay(request, thing()); };
        this->root().tap("btn_use", &Row::onBtnUse, rests);
        this->root().purpose("btn_use", [this] { return kindOf(this->m_data); });
        DisplayUtil::setSwallowTouches(this->m_pCSBNode, "node_IconItem.size", false);
        DisplayUtil::setWidgetTouchEnable(this->m_pCSBNode, "node_IconItem.btn_tips", false); // the row itself says what the item does
        return true;
    }
    void setData(const int64_t& stack) override
    {
        this->m_data = stack;
        showSpeedUpItem(this->root(), stack);
    }
};

template <class Row>
void showStacks(DataGrid<Row, int64_t>& list, const std::vector<int64_t>& ids)
{
    const auto shown = [](const GridItem* row) { return static_cast<const Row*>(row)->m_data; };
    if (!list.m_vItems.empty() && !std::ranges::equal(list.m_vItems, ids, {}, shown)) list.m_taps.hold(TapGuard::Seen);
    list.setDatas(ids);
}

} // namespace varn
