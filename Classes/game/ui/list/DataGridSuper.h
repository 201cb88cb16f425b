// A list for any number of records. It has cells for what is visible and three rows more; while it is scrolled,
// the rows that leave on one side are given the records that come on the other.
//
// All cells have one size. Rows hang below one another from the list's margin, without gaps. makeRecycleGrid() in
// PanelKit.h makes one.
#pragma once

#include "engine/base/Clock.h"
#include "game/core/event/ProcessManager.h"
#include "game/ui/list/DataGrid.h"

namespace engine {
class ScrollView;
}

namespace varn {

class RecyclingGrid : public GridList, public IProcess {
public:
    RecyclingGrid() { m_fDropRate = 1; }
    ~RecyclingGrid() override { ProcessManager::remove(this); }
    // Gives the cells that are out of sight to the records that are in sight.
    void updatePos();
    void process(float) override { updatePos(); }
    void fitScroll() override;
    // Is seen through this view, and follows it as it moves: a fast fling would leave a gap until the next frame.
    void follow(engine::ScrollView* view);
    // Milliseconds since the records were given. What runs down in them has gone on, also while they had no cell.
    int64_t age() const { return engine::now() - m_filledAt; }

    float m_fCellWidth = 0, m_fCellHeight = 0;
    float m_fViewWidth = 0, m_fViewHeight = 0;
    engine::WeakPtr<engine::Node> m_pViewNode; // what the list is seen through
    int32_t m_nFirstIndex = 0;                 // the record of the first cell

protected:
    engine::Size cellSize(const GridItem&) const override { return {m_fCellWidth, m_fCellHeight}; }
    engine::Size extent() const override { return contentSize(); }
    // Starts again with so many records, from the first one.
    void restart(size_t records);
    virtual void bind(GridItem& item, int32_t record) = 0;

private:
    int32_t firstInSight() const;
    void show(GridItem& item, int32_t record);

    int32_t m_records = 0;
    int64_t m_filledAt = 0;
};

template <class Item, class Data>
class DataGridSuper : public RecyclingGrid {
public:
    using ItemType = Item;
    ENGINE_CREATE(DataGridSuper)

    void setDatas(std::vector<Data> records)
    {
        m_vDatas = std::move(records);
        restart(m_vDatas.size());
    }
    Item* item(size_t index) const { return static_cast<Item*>(m_vItems[index]); }

    std::vector<Data> m_vDatas;

protected:
    GridItem* newItem() override { return Item::create(this); }
    void bind(GridItem& item, int32_t record) override { static_cast<Item&>(item).setData(m_vDatas[static_cast<size_t>(record)]); }
};

} // namespace varn
