// The cells of lists. A cell shows one record after another: the list hands it the next one while it scrolls.
//
//     class BagItem : public IGridItem<DataGridSuper<BagItem, msg::DItem>, msg::DItem> {
//     public:
//         using IGridItem::IGridItem;
//         bool init() override;                       // loads the layout
//         void setData(const msg::DItem& item) override;
//     };
#pragma once

#include "engine/node/Layer.h"
#include "game/ui/PanelPart.h"

#include <cstdint>
#include <string>

namespace varn {

class GridItem : public engine::Layer {
public:
    virtual float getWidth() const { return m_fWidth; }
    virtual float getHeight() const { return m_fHeight; }
    // For owners that give their cells another size; no list calls it.
    virtual void resize() {}

    int32_t m_nIndex = -1; // of the record; -1 before the first
    float m_fWidth = 100;
    float m_fHeight = 100;

protected:
    // Hangs the layout into the cell, in place of an earlier one. The cell gets the size of the first of these nodes that
    // the layout has, else it keeps its own. False without the file.
    bool loadLayout(const std::string& path, std::initializer_list<const char*> sizeNodes = {"size", "bg_0", "btn_produce"});
    // Where the paths of that layout start.
    PanelPart root() { return {*this, m_pCSBNode}; }

    engine::WeakPtr<engine::Node> m_pCSBNode;
};

// Null when its init refuses.
template <class Item, class List>
Item* makeGridItem(List* list)
{
    const auto item = engine::RefPtr<Item>::adopt(new Item(list));
    if (!item->init()) return nullptr;
    item->keepForFrame();
    return item;
}

template <class List, class Data>
class IGridItem : public GridItem {
public:
    explicit IGridItem(List* list) : m_pGrid(list) {}
    // A cell of the class that the list names. Kinds derived from that one are made with makeGridItem().
    static auto* create(List* list) { return makeGridItem<typename List::ItemType>(list); }
    virtual void setData(const Data& data) = 0;

    List* m_pGrid; // holds the cell
    Data m_data{}; // for the cell's own use
};

} // namespace varn
