// The player's bag, and which of its stacks are new.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

#include <string>

namespace varn::msg {
class DItem;
class SCItemChange;
} // namespace varn::msg

namespace varn {

class ItemModel : public Singleton<ItemModel> {
public:
    using Items = std::vector<const msg::DItem*>;

    ItemModel();
    ~ItemModel() override;
    void init() {}
    void reset() {}

    void saveItems(const RecordList<msg::DItem>& items);
    void itemChange(const msg::SCItemChange& change);

    const RecordMap<int64_t, msg::DItem>& getItems() const { return m_items; }
    const msg::DItem* getItem(int64_t itemId) const { return recordOf(m_items, itemId); }
    const msg::DItem* getItemByStrId(const std::string& id) const;
    // The first stack of an item, or null.
    const msg::DItem* getItemBySnId(int32_t sn) const;
    // How many of the item its first stack holds, or all of them.
    int32_t getItemNumBySnId(int32_t sn, bool first) const;
    int32_t getSeparItemnumBySnId(int32_t sn) const;

    // "label" of an item's row is its tab in the bag.
    Items getByItemType(int32_t label) const;
    Items getCatalyzers() const;
    Items getSpeedBuildItems() const;
    Items getHeartencItems() const;
    // In the order of their own table.
    Items getSparItems() const;

    int32_t getNewItemNumByType(int32_t label) const;
    void clearNewItemByType(int32_t label, bool notify);
    void forgetPlayer() { m_newItems.clear(); }
    void updateNewItemInfo(int64_t itemId, int32_t num, int32_t sn);

    // Picked in the bag panel.
    PROPERTY(int64_t, SelectedSn, 0)

private:
    struct SNewItemInfo {
        int32_t num;
        int32_t sn;
    };
    template <class Wanted>
    Items itemsWith(Wanted wanted) const;

    RecordMap<int64_t, msg::DItem> m_items;
    std::map<int64_t, SNewItemInfo> m_newItems; // by stack
};

} // namespace varn
