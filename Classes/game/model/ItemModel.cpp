/*
 * Holds the bag as copies of the server's stacks by item id, and beside it a mark for each stack
 * that counts as new. A full list replaces the stacks and leaves the marks alone; a change message
 * edits both, then tells the listeners and hands the scripts the sns it touched. The queries walk
 * the stacks in order of id and choose by sn, directly or through a row of the configuration. The
 * pointers they return point into the bag and last only as long as it keeps that id.
 */
#include "game/model/ItemModel.h"

#include "engine/script/Binder.h"
#include "game/config/ConfBagDraworder.h"
#include "game/config/ConfCatalyzer.h"
#include "game/config/ConfItem.h"
#include "game/core/base/StringUtil.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/script/Cpp2LuaManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/ScriptRecords.h"

#include <bag.pb.h>
#include <shared.pb.h>

#include <algorithm>

namespace varn {

namespace {

// An sn without a row has no label at all, so it matches no tab, not even 0.
bool hasLabel(int32_t sn, int32_t label)
{
    const auto* row = rowOf<ConfItem>(sn);
    return row && row->label == label;
}

} // namespace

ItemModel::ItemModel() = default;
ItemModel::~ItemModel() = default;

// If the list names an id twice, the first record stays. A stack that was held before keeps its
// address and takes the new contents.
void ItemModel::saveItems(const RecordList<msg::DItem>& items) { replaceAll(m_items, items, &msg::DItem::itemid, Keep::First); }

void ItemModel::itemChange(const msg::SCItemChange& change)
{
    std::map<std::string, std::string> changed; // the scripts read the keys, which are the items' sns
    for (const msg::DItem& item : change.add()) {
        // An id that is already held keeps its old record; add never overwrites.
        add(m_items, item.itemid(), item);
        updateNewItemInfo(item.itemid(), item.num(), item.sn());
        changed[std::to_string(item.sn())];
    }
    for (const msg::DItem& item : change.mod()) {
        // Indexing alone makes the entry, and its value stays empty. The sn is reported even if
        // the stack turns out not to be held.
        changed[std::to_string(item.sn())];
        msg::DItem* held = recordOf(m_items, item.itemid());
        if (!held) continue;
        // Taken before the new count is written, and in 64 bits so that the difference cannot
        // overflow. From 5 to 8 the stack is marked with 3; a drop leaves its mark as it was.
        const int64_t gained = int64_t{item.num()} - held->num();
        held->set_num(item.num());
        if (gained > 0) updateNewItemInfo(item.itemid(), saturated(gained), item.sn());
    }
    for (const int64_t id : change.del()) {
        // The sn has to be read before the erase, which may free the record.
        if (const msg::DItem* held = getItem(id)) changed[std::to_string(held->sn())];
        m_items.erase(id);
        // A count of 0 takes the mark away, also for a stack that was not held.
        updateNewItemInfo(id, 0, 0);
    }
    // Sent once, after all three lists are applied, so that listeners find the finished bag.
    ResponderManager::dispatch(Event::BagChanged);
    if (!changed.empty()) Cpp2LuaManager::Instance()->send2Lua(ItemsChanged, changed);
}

// ---- Stacks

template <class Wanted>
ItemModel::Items ItemModel::itemsWith(Wanted wanted) const
{
    Items items;
    for (const auto& [id, item] : m_items)
        if (wanted(item->sn())) items.push_back(item.get());
    return items;
}

const msg::DItem* ItemModel::getItemByStrId(const std::string& id) const
{
    return StringUtil::BeginsWithNumber(id) ? getItem(StringUtil::ParseI64(id)) : nullptr;
}

const msg::DItem* ItemModel::getItemBySnId(int32_t sn) const
{
    // With several stacks of one sn, the lowest item id wins, as the map is sorted by it.
    const auto it = std::find_if(m_items.begin(), m_items.end(), [&](const auto& entry) { return entry.second->sn() == sn; });
    return it == m_items.end() ? nullptr : it->second.get();
}

int32_t ItemModel::getItemNumBySnId(int32_t sn, bool first) const
{
    // Stacks of 30 and 12 give 42, or 30 with `first` if that one has the lower id. Without a
    // stack it is 0.
    int64_t count = 0;
    for (const auto& [id, item] : m_items) {
        if (item->sn() != sn) continue;
        count += item->num();
        if (first) break;
    }
    return saturated(count);
}

int32_t ItemModel::getSeparItemnumBySnId(int32_t sn) const
{
    // Counts stacks and not pieces: 30 and 12 of one item give 2.
    return static_cast<int32_t>(itemsWith([&](int32_t each) { return each == sn; }).size());
}

ItemModel::Items ItemModel::getByItemType(int32_t label) const
{
    return itemsWith([&](int32_t sn) { return hasLabel(sn, label); });
}

ItemModel::Items ItemModel::getCatalyzers() const
{
    return itemsWith([](int32_t sn) { return rowOf<ConfCatalyzer>(sn) != nullptr; });
}

ItemModel::Items ItemModel::getSpeedBuildItems() const
{
    return itemsWith([](int32_t sn) { return sn >= 20001 && sn <= 20007; });
}

ItemModel::Items ItemModel::getHeartencItems() const
{
    constexpr int32_t kHearten = 4;
    return itemsWith([](int32_t sn) {
        const auto* row = rowOf<ConfItem>(sn);
        return row && row->type2 == kHearten;
    });
}

ItemModel::Items ItemModel::getSparItems() const
{
    Items items = itemsWith([](int32_t sn) { return rowOf<ConfBagDraworder>(sn) != nullptr; });
    // The filter above has let through only items with a row here, so the pointer needs no check.
    const auto placeOf = [](const msg::DItem* item) { return rowOf<ConfBagDraworder>(item->sn())->draworder; };
    // Stable, so items with the same place stay in order of id.
    std::stable_sort(items.begin(), items.end(), [&](const msg::DItem* a, const msg::DItem* b) { return placeOf(a) < placeOf(b); });
    return items;
}

// ---- What the player has not seen yet

int32_t ItemModel::getNewItemNumByType(int32_t label) const
{
    int64_t count = 0;
    for (const auto& [itemId, mark] : m_newItems)
        if (hasLabel(mark.sn, label)) count += mark.num;
    return saturated(count);
}

void ItemModel::clearNewItemByType(int32_t label, bool notify)
{
    // Label 0 does nothing, and sends no event even when `notify` is set.
    if (label == 0) return;
    std::erase_if(m_newItems, [&](const auto& entry) { return hasLabel(entry.second.sn, label); });
    if (notify) ResponderManager::dispatch(Event::BagChanged);
}

void ItemModel::updateNewItemInfo(int64_t itemId, int32_t num, int32_t sn)
{
    // The count is replaced and not summed: 3 and then 2 leave 2. The sn stays the one the mark
    // was made with.
    if (num <= 0) m_newItems.erase(itemId);
    else m_newItems.try_emplace(itemId, SNewItemInfo{num, sn}).first->second.num = num;
}

// ---- Scripts

// The scripts know the two ids of a stack in lower case here.
static engine::ScriptArray itemTables(const ItemModel& self)
{
    // Both ids go over as decimal text, which loses no digits where a Lua number is a double.
    engine::ScriptArray tables;
    for (const auto& [id, item] : self.getItems())
        tables.push_back(engine::ScriptDict{
            {"sn", item->sn()},
            {"num", item->num()},
            {"bind", item->bind()},
            {"type", item->type()},
            {"itemid", std::to_string(id)},
            {"param", item->param()},
            {"position", item->position()},
            {"combat", item->combat()},
            {"unitid", std::to_string(item->unitid())}});
    return tables;
}

static const auto binding =
    engine::ScriptClass<ItemModel>("varnmodel", "varn.ItemModel")
        .constructor()
        .fn<&ItemModel::Instance>("Instance")
        .fn<&ItemModel::init>("init")
        .fn<&ItemModel::reset>("reset")
        .fn<[](ItemModel& self, int64_t id) { return MessageTable{self.getItem(id)}; }>("getItem")
        .fn<[](ItemModel& self, const std::string& id) { return MessageTable{self.getItemByStrId(id)}; }>("getItemByStrId")
        .fn<&itemTables>("getItems")
        .fn<[](ItemModel& self, int32_t sn, std::optional<bool> first) { return self.getItemNumBySnId(sn, first.value_or(false)); }>(
            "getItemNumBySnId")
        .fn<&ItemModel::getSeparItemnumBySnId>("getSeparItemnumBySnId")
        .fn<&ItemModel::getNewItemNumByType>("getNewItemNumByType")
        .fn<&ItemModel::clearNewItemByType>("clearNewItemByType");

} // namespace varn
