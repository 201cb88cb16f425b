// What most panels need beside their own content.
#pragma once

#include "engine/widget/ScrollView.h"

#include <cstdint>
#include <functional>
#include <string>

namespace varn {

// ---- Paying with diamonds
// Says that there are too few of them. Who wants more gets the charge panel, after `first`.
void offerCharge(std::function<void()> first = nullptr);

// ---- Lists, as children of a scroll view: makeFlowGrid<DataGrid<MailViewItem, msg::DMail>>(scroll)
template <class List>
List* makeFlowGrid(engine::ScrollView* scroll, int columns = 1, const engine::Vec2& gap = {})
{
    List* list = List::create();
    list->m_nCols = columns;
    list->m_fGapX = gap.x;
    list->m_fGapY = gap.y;
    list->m_fDropRate = 1;
    if (scroll) scroll->addChild(list);
    return list;
}

// For many records; see DataGridSuper.
template <class List>
List* makeRecycleGrid(engine::ScrollView* scroll, const engine::Size& cell, int columns = 1)
{
    List* list = makeFlowGrid<List>(scroll, columns);
    list->m_fCellWidth = cell.width;
    list->m_fCellHeight = cell.height;
    list->m_pViewNode = scroll;
    if (scroll) {
        list->m_fViewWidth = scroll->contentSize().width;
        list->m_fViewHeight = scroll->contentSize().height;
    }
    return list;
}

// ---- Icons, by the name of their picture; empty without one
std::string itemIcon(int32_t item);

} // namespace varn
