// Lists lay their cells out, and the recycling one shows the right records wherever it is scrolled to.
#include "game/ui/PanelKit.h"
#include "game/ui/list/DataGridSuper.h"
#include "tests/support/EngineTest.h"

#include <numeric>

namespace varn {

namespace {

// Declared ahead because the grid type names its cell and the cell's base names the grid.
class Row;
using List = DataGrid<Row, int>;

class Row : public IGridItem<List, int> {
public:
    using IGridItem::IGridItem;
    // The record is its height.
    void setData(const int& height) override { m_fHeight = static_cast<float>(height); }
};

class Cell;
using LongList = DataGridSuper<Cell, int>;

class Cell : public IGridItem<LongList, int> {
public:
    using IGridItem::IGridItem;
    void setData(const int& record) override
    {
        // Kept so that a check can tell which record a reused cell is showing at the moment.
        m_data = record;
        ++binds;
    }
    // Shared by the cells of every list, so a test sets it to 0 before the part it measures.
    static inline int binds = 0;
};

class ListTest : public test::EngineTest {
protected:
    void SetUp() override
    {
        EngineTest::SetUp();
        scroll = engine::ScrollView::create();
        scroll->setContentSize({300, 200});
        scene->addChild(scroll);
    }
    void TearDown() override
    {
        EngineTest::TearDown();
        delete processes;
    }

    LongList* longList(int columns, int records)
    {
        LongList* list = makeRecycleGrid<LongList>(scroll, {60, 50}, columns);
        list->m_fStartX = margin.x;
        list->m_fStartY = margin.y;
        std::vector<int> datas(static_cast<size_t>(records));
        // Each record is its own index, which lets a cell's expected place be worked out from what
        // it shows.
        std::iota(datas.begin(), datas.end(), 0);
        list->setDatas(datas);
        return list;
    }
    // Every record whose place is in sight has its cell there, and no cell is at another's place.
    testing::AssertionResult showsAllInSight(const LongList* list, int columns)
    {
        const int records = static_cast<int>(list->m_vDatas.size());
        const float top = list->toNode(scroll->toWorld({0, 200})).y;
        for (const GridItem* item : list->m_vItems) {
            const int record = static_cast<const Cell*>(item)->m_data;
            // A cell is placed by its lower left corner, and rows grow downwards. With 2 columns
            // record 5 is in column 1 of row 2: x = 60, y = -(2 + 1) * 50 = -150, before the
            // margins.
            const engine::Vec2 place(static_cast<float>(record % columns * 60), static_cast<float>(-(record / columns + 1) * 50));
            if (item->position() != place + engine::Vec2(margin.x, -margin.y) || item->m_nIndex != record)
                return testing::AssertionFailure() << "record " << record << " lies at " << testing::PrintToString(item->position());
        }
        for (int record = 0; record < records; ++record) {
            const float lower = -margin.y - static_cast<float>((record / columns + 1) * 50);
            // Rows that merely touch an edge need no cell. With top at -100 and no margin, the
            // rows with lower edges from -150 to -300 must be there, and those at -100 and -350
            // need not.
            if (lower >= top || lower + 50 <= top - 200) continue;
            // The cells hold consecutive records from m_nFirstIndex on: if that is 10 and there
            // are 7 cells, records 10 to 16 have one.
            const int place = record - list->m_nFirstIndex;
            if (place < 0 || place >= static_cast<int>(list->m_vItems.size()))
                return testing::AssertionFailure() << "record " << record << " is in sight and has no cell";
        }
        return testing::AssertionSuccess();
    }

    engine::ScrollView* scroll = nullptr;
    engine::Vec2 margin;
    ProcessManager* processes = new ProcessManager();
};

std::vector<engine::Vec2> places(const GridList& list)
{
    std::vector<engine::Vec2> all;
    for (const GridItem* item : list.m_vItems) all.push_back(item->position());
    return all;
}

} // namespace

TEST_F(ListTest, CellsFlowInRowsOrStandInPages)
{
    List* list = makeFlowGrid<List>(scroll, 2, {10, 5});
    list->setDatas({40, 60, 50});
    // Cells hang from the top of their row, which is as high as its tallest cell. The second row
    // starts after 60 and a gap of 5, so its cell lies at -(60 + 5 + 50) = -115.
    EXPECT_EQ(places(*list), (std::vector<engine::Vec2>{{0, -40}, {110, -60}, {0, -115}}));
    EXPECT_EQ(scroll->innerSize(), engine::Size(210, 115));
    EXPECT_EQ(list->position().y, 200) << "a short list starts at the top of the view";

    engine::Node* first = list->m_vItems[0];
    list->setDatas({300});
    EXPECT_EQ(list->m_vItems, (std::vector<GridItem*>{list->item(0)}));
    EXPECT_EQ(list->m_vItems[0], first);
    EXPECT_EQ(list->position().y, 300);

    // Without flow, 2 columns by 1 row make a page and the pages stand side by side: the third
    // cell starts at 2 * 110 = 220 and ends at 320.
    list->m_bFlow = false;
    list->m_nCols = 2;
    list->m_nRows = 1;
    list->setDatas({50, 50, 50});
    EXPECT_EQ(places(*list), (std::vector<engine::Vec2>{{0, 0}, {110, 0}, {220, 0}})) << "the third one starts a page";
    EXPECT_EQ(scroll->innerSize(), engine::Size(320, 50));

    list->setDatas({});
    EXPECT_EQ(list->childCount(), 0u);
    EXPECT_EQ(scroll->innerSize(), engine::Size(0, 0));
}

TEST_F(ListTest, TheOwnerMayMakeTheCells)
{
    List* list = makeFlowGrid<List>(scroll);
    int left = 2;
    list->m_createItem = [&] { return left-- > 0 ? Row::create(list) : nullptr; };
    list->setDatas({10, 20, 30});
    ASSERT_EQ(list->childCount(), 2u) << "one that can't be made ends the list";
    EXPECT_EQ(list->childByName("TItem_2"), list->item(1));
    // 10 + 20: the record without a cell takes no room.
    EXPECT_EQ(list->m_fContentHeight, 30);
}

TEST_F(ListTest, LongListsShowTheRightRecordsEverywhere)
{
    for (const int columns : {1, 2, 4}) {
        margin = engine::Vec2(10, 25) * static_cast<float>(columns - 1);
        // 1003 divides by neither 2 nor 4, so the last row is partly empty there.
        LongList* list = longList(columns, 1003);
        const auto pool = static_cast<int>(list->m_vItems.size());
        // The view of 200 shows at most 5 rows of 50, the outer two cut; the pool has 7.
        EXPECT_EQ(pool, 7 * columns);
        // Small steps, jumps, both ends and back.
        for (const float percent : {0.f, 0.3f, 0.7f, 5.f, 5.2f, 50.f, 49.9f, 99.f, 100.f, 98.f, 20.f, 0.2f, 0.f}) {
            scroll->jumpToPercentVertical(percent);
            // The list follows the scroll position in process(), so a jump shows after this call.
            processes->process(0.016f);
            EXPECT_TRUE(showsAllInSight(list, columns)) << columns << " columns at " << percent << " %";
            EXPECT_EQ(list->m_vItems.size(), static_cast<size_t>(pool));
        }
        EXPECT_EQ(list->m_nFirstIndex, 0);

        Cell::binds = 0;
        processes->process(0.016f);
        EXPECT_EQ(Cell::binds, 0) << "a list at rest costs nothing";
        scroll->jumpToBottom();
        processes->process(0.016f);
        EXPECT_LE(Cell::binds, pool) << "nor does a jump fill what it passes";
        list->removeFromParent();
        step();
    }
}

TEST_F(ListTest, LongListsTakeNewRecords)
{
    LongList* list = longList(1, 500);
    scroll->jumpToBottom();
    processes->process(0.016f);
    std::vector<int> records(400);
    std::iota(records.begin(), records.end(), 0);
    list->setDatas(records);
    // The old position at the end of 500 records lies beyond 400, and no process() runs before the
    // check.
    EXPECT_TRUE(showsAllInSight(list, 1)) << "at once, not a frame later";

    list->setDatas({0, 1, 2});
    EXPECT_EQ(list->m_vItems.size(), 3u);
    EXPECT_EQ(list->contentSize(), engine::Size(60, 150));
    list->setDatas({});
    EXPECT_EQ(list->m_vItems.size(), 0u);

    list->m_fCellHeight = 0;
    list->setDatas(records);
    EXPECT_EQ(list->m_vItems.size(), 0u) << "a layout without a height";
}

} // namespace varn
