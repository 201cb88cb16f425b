// A list with a node for each record. Lists with many records use DataGridSuper.
//
// Its owner sets how it is laid out, puts it into a scroll view, and gives it records; makeFlowGrid() in
// PanelKit.h does the first two.
#pragma once

#include "game/ui/list/IGridItem.h"
#include "game/ui/touch/TapGuard.h"

#include <functional>
#include <memory>
#include <vector>

namespace varn {

// What lists of every kind of cell share.
class GridList : public engine::Layer {
public:
    // Places all cells again and measures them.
    void reLayout();
    // Gives the scroll view around the list the list's size, with the first row at its top. New records do it by
    // themselves.
    virtual void fitScroll();
    // For other records than those that were read.
    void scrollToFirst();

    int32_t m_nCols = 1;
    int32_t m_nRows = 100; // of a page
    float m_fGapX = 0, m_fGapY = 0;
    float m_fStartX = 0, m_fStartY = 0;
    float m_fDropRate = 0; // how much of its height a cell hangs below the line of its row
    bool m_bFlow = true;   // rows below one another, or pages side by side

    // Of the cells that are there, after reLayout().
    float m_fContentWidth = 0;
    float m_fContentHeight = 0;
    std::vector<GridItem*> m_vItems; // children, in the order of their records
    TapGuard m_taps;                 // since its lines have moved

protected:
    virtual GridItem* newItem() = 0;
    virtual engine::Size cellSize(const GridItem& item) const { return {item.getWidth(), item.getHeight()}; }
    virtual engine::Size extent() const { return {m_fContentWidth, m_fContentHeight}; }
    // Brings the list to so many cells. Fewer when one can't be made.
    void setItemCount(size_t count);

private:
    engine::ScrollView* scrollView() const;
    void layOutRows();
    void layOutPages();
};

template <class Item, class Data>
class DataGrid : public GridList {
public:
    using ItemType = Item;
    ENGINE_CREATE(DataGrid)

    void setDatas(const std::vector<Data>& records)
    {
        setItemCount(records.size());
        for (size_t i = 0; i < m_vItems.size(); ++i) item(i)->setData(records[i]);
        reLayout();
        fitScroll();
    }
    Item* item(size_t index) const { return static_cast<Item*>(m_vItems[index]); }

    // For lists whose cells are of several kinds.
    std::function<Item*()> m_createItem;

protected:
    GridItem* newItem() override { return m_createItem ? m_createItem() : Item::create(this); }
};

} // namespace varn
