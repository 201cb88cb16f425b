#include "game/ui/list/DataGridSuper.h"

#include "engine/widget/ScrollView.h"

#include <algorithm>
#include <cmath>

namespace varn {

namespace {

constexpr float kSpareRows = 3;

} // namespace

void RecyclingGrid::restart(size_t records)
{
    m_records = static_cast<int32_t>(records);
    m_filledAt = engine::now();
    m_nFirstIndex = 0;
    m_nCols = std::max(m_nCols, 1);
    const auto rows = static_cast<float>((m_records + m_nCols - 1) / m_nCols);
    setContentSize({m_fStartX + static_cast<float>(m_nCols) * m_fCellWidth, m_fStartY + rows * m_fCellHeight});

    // Without a height there would be no end of cells.
    const float seen = m_fCellHeight > 0 ? std::ceil(m_fViewHeight / m_fCellHeight + kSpareRows) : 0;
    const auto pool = static_cast<int32_t>(std::min(seen * static_cast<float>(m_nCols), static_cast<float>(m_records)));
    if (pool < m_records) ProcessManager::add(this);
    else ProcessManager::remove(this);
    setItemCount(static_cast<size_t>(pool));
    for (GridItem* item : m_vItems) bind(*item, item->m_nIndex);
    setPosition(position().x, std::max(m_fViewHeight, contentSize().height));
    reLayout();
    fitScroll();
}

void RecyclingGrid::follow(engine::ScrollView* view)
{
    m_pViewNode = view;
    if (!view) return;
    m_fViewWidth = view->contentSize().width;
    m_fViewHeight = view->contentSize().height;
    view->onScroll([list = engine::WeakPtr<RecyclingGrid>(this)](engine::ScrollView*) {
        if (list) list->updatePos();
    });
}

// The view may still show a lower part.
void RecyclingGrid::fitScroll()
{
    GridList::fitScroll();
    updatePos();
}

// The row that lies hidden just above the visible part. At the limit between two the present one stays, so that a
// list that rests there is left alone.
int32_t RecyclingGrid::firstInSight() const
{
    const double top = toNode(m_pViewNode->toWorld({0, m_fViewHeight})).y;
    const double above = (-top - m_fStartY) / m_fCellHeight; // rows above the visible part
    const auto lowest = static_cast<int32_t>(std::ceil(above - 2)), highest = static_cast<int32_t>(std::floor(above - 1));
    const int32_t last = m_records - static_cast<int32_t>(m_vItems.size());
    const int32_t first = std::min(m_nFirstIndex, std::max(highest, 0) * m_nCols);
    return std::clamp(std::max(first, lowest * m_nCols), 0, last);
}

void RecyclingGrid::updatePos()
{
    const auto pool = static_cast<int32_t>(m_vItems.size());
    if (!m_pViewNode || pool == 0 || pool < m_nCols || m_fCellHeight <= 0) return;
    const int32_t first = firstInSight(), moved = first - m_nFirstIndex;
    if (moved == 0) return;
    m_nFirstIndex = first;
    const auto begin = m_vItems.begin();
    if (moved >= pool || moved <= -pool) {
        for (int32_t i = 0; i < pool; ++i) show(*m_vItems[static_cast<size_t>(i)], first + i);
    } else if (moved > 0) {
        std::rotate(begin, begin + moved, m_vItems.end());
        for (int32_t i = pool - moved; i < pool; ++i) show(*m_vItems[static_cast<size_t>(i)], first + i);
    } else {
        std::rotate(begin, m_vItems.end() + moved, m_vItems.end());
        for (int32_t i = 0; i < -moved; ++i) show(*m_vItems[static_cast<size_t>(i)], first + i);
    }
}

void RecyclingGrid::show(GridItem& item, int32_t record)
{
    item.m_nIndex = record;
    item.setPosition(m_fStartX + static_cast<float>(record % m_nCols) * m_fCellWidth,
                     -m_fStartY - static_cast<float>(record / m_nCols + 1) * m_fCellHeight);
    bind(item, record);
}

} // namespace varn
