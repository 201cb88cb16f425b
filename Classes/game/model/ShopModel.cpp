#include "game/model/ShopModel.h"

namespace varn {

const ConfShopItem* ShopModel::getShopItem(int32_t) const { return nullptr; }
std::vector<const ConfShopItem*> ShopModel::getShopItems() const { return {}; }
std::vector<const ConfShopItem*> ShopModel::getShopItemsByIndex(int32_t) const { return {}; }
bool ShopModel::isBuildItem(const ConfShopItem&) const { return {}; }
int32_t ShopModel::getShopItemsBuy(int32_t) const { return {}; }

} // namespace varn
