#include "game/model/BlackListModel.h"

namespace varn {

BlackItem::BlackItem(int64_t, std::string, std::string, int32_t, int32_t, int32_t) {}
bool BlackItem::equal(const BlackItem&) const { return {}; }
bool BlackItem::equal(int64_t, const std::string&, const std::string&, int32_t, int32_t, int32_t) const { return {}; }
void BlackListModel::init(bool) {}
void BlackListModel::save() {}
void BlackListModel::add(int64_t, const std::string&, const std::string&, int32_t, int32_t, int32_t) {}
void BlackListModel::update(int64_t, const BlackItem&) {}
void BlackListModel::update(int64_t, const std::string&, const std::string&, int32_t, int32_t, int32_t) {}
void BlackListModel::remove(int64_t) {}
BlackItem* BlackListModel::getBlackItem(int64_t) const { return nullptr; }
bool BlackListModel::isMaxBlacklist() const { return {}; }
void BlackListModel::clean() {}

} // namespace varn
