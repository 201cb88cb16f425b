#include "game/model/ItemModel.h"

#include <chat_items.pb.h>
#include <shared.pb.h>

namespace varn {

ItemModel::ItemModel() = default;
ItemModel::~ItemModel() = default;
void ItemModel::saveItems(const RecordList<msg::DItem>&) {}
void ItemModel::itemChange(const msg::SCItemChange&) {}
const msg::DItem* ItemModel::getItemByStrId(const std::string&) const { return nullptr; }
const msg::DItem* ItemModel::getItemBySnId(int32_t) const { return nullptr; }
int32_t ItemModel::getItemNumBySnId(int32_t, bool) const { return {}; }
int32_t ItemModel::getSeparItemnumBySnId(int32_t) const { return {}; }
ItemModel::Items ItemModel::getByItemType(int32_t) const { return {}; }
ItemModel::Items ItemModel::getCatalyzers() const { return {}; }
ItemModel::Items ItemModel::getSpeedBuildItems() const { return {}; }
ItemModel::Items ItemModel::getHeartencItems() const { return {}; }
ItemModel::Items ItemModel::getSparItems() const { return {}; }
int32_t ItemModel::getNewItemNumByType(int32_t) const { return {}; }
void ItemModel::clearNewItemByType(int32_t, bool) {}
void ItemModel::updateNewItemInfo(int64_t, int32_t, int32_t) {}

} // namespace varn
