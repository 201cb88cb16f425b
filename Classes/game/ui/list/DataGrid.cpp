#include "game/ui/list/DataGrid.h"

#include "engine/base/Format.h"
#include "engine/widget/ScrollView.h"

#include <algorithm>

namespace varn {

void GridList::setItemCount(size_t count)
{
    while (m_vItems.size() > count) {
        GridItem* last = m_vItems.back();
        m_vItems.pop_back();
        last->removeFromParent();
    }
    while (m_vItems.size() < count) {
        GridItem* item = newItem();
        if (!item) break;
        m_vItems.push_back(item);
        item->setName(engine::format("TItem_%d", m_vItems.size()));
        addChild(item);
    }
    for (size_t i = 0; i < m_vItems.size(); ++i) m_vItems[i]->m_nIndex = static_cast<int32_t>(i);
}

void GridList::reLayout()
{
    m_fContentWidth = 0;
    m_fContentHeight = 0;
    if (m_bFlow) layOutRows();
    else layOutPages();
}

// Downward from the list's origin; a row is as high as its highest cell.
void GridList::layOutRows()
{
    float x = m_fStartX, y = m_fStartY, rowHeight = 0;
    int32_t column = 0;
    for (GridItem* item : m_vItems) {
        const engine::Size size = cellSize(*item);
        item->setPosition(x, -(y + size.height * m_fDropRate));
        if (size.height > rowHeight) {
            rowHeight = size.height;
            m_fContentHeight = y + rowHeight;
        }
        x += size.width;
        m_fContentWidth = std::max(m_fContentWidth, x);
        if (++column == m_nCols) {
            y += rowHeight + m_fGapY;
            x = m_fStartX;
            rowHeight = 0;
            column = 0;
        } else {
            x += m_fGapX;
        }
    }
}

// Upward from the origin; the first row is the top one.
void GridList::layOutPages()
{
    const int32_t columns = std::max(m_nCols, 1), rows = std::max(m_nRows, 1);
    for (size_t i = 0; i < m_vItems.size(); ++i) {
        const engine::Size size = cellSize(*m_vItems[i]);
        const auto index = static_cast<int32_t>(i);
        const int32_t page = index / (columns * rows), column = index % columns, row = index / columns % rows;
        const float x = m_fStartX + static_cast<float>(page * columns + column) * (size.width + m_fGapX);
        const float y = m_fStartY + static_cast<float>(rows - 1 - row) * (size.height + m_fGapY);
        m_vItems[i]->setPosition(x, y);
        m_fContentWidth = std::max(m_fContentWidth, x + size.width);
        m_fContentHeight = std::max(m_fContentHeight, y + size.height);
    }
}

engine::ScrollView* GridList::scrollView() const
{
    const engine::Node* container = parent();
    return dynamic_cast<engine::ScrollView*>(container ? container->parent() : nullptr);
}

void GridList::scrollToFirst()
{
    if (engine::ScrollView* scroll = scrollView()) scroll->jumpToTop();
}

void GridList::fitScroll()
{
    engine::ScrollView* scroll = scrollView();
    if (!scroll) return;
    const engine::Size size = extent();
    setPositionY(m_bFlow ? std::max(size.height, scroll->contentSize().height) : 0);
    scroll->setInnerSize(size);
}

} // namespace varn
