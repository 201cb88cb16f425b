/*
 * Answers what the build menu offers and how much of it can still be built, from the tables
 * ConfShopItem and ConfBuilding. Each item leads to its building through buildingID. What is left
 * then comes from the free places in the city or, on the item page, from the bag.
 */
#include "game/model/ShopModel.h"

#include "game/config/ConfBuilding.h"
#include "game/config/ConfShopItem.h"
#include "game/model/ItemModel.h"
#include "game/model/city/MainCityModel.h"

#include <algorithm>

namespace varn {

namespace {

// Pages of the build menu: three with buildings, one with what items of the bag place.
constexpr int32_t kAllPages = 0, kFirstBuildingPage = 2, kLastBuildingPage = 4, kItemPage = 8;

// Buildings made from items take no place of the others.
int32_t roomFor(const ConfBuilding& building)
{
    const MainCityModel* city = MainCityModel::Instance();
    const int32_t type = building.buildingType1;
    // With 4 places, 1 extra and 3 built, 2 are left. More built than allowed gives 0 and not a
    // negative number, which would lower the sums.
    return std::max(0, city->getBuildingMaxNum(type) + city->getBuildingExtaNum(type) - city->getBuildingNum(type));
}

int32_t leftOf(const ConfShopItem& item, const ConfBuilding& building)
{
    // Pages 2 to 4 are limited by the city and page 8 by the bag; an item of any other page adds
    // nothing.
    if (item.shopType >= kFirstBuildingPage && item.shopType <= kLastBuildingPage) return roomFor(building);
    if (item.shopType == kItemPage && item.needItemId != 0) return ItemModel::Instance()->getItemNumBySnId(item.needItemId, true);
    return 0;
}

// The page's own number: it counts stacks where the number over all pages counts items.
int32_t leftOnPage(const ConfShopItem& item, const ConfBuilding& building)
{
    if (item.shopType != kItemPage) return roomFor(building);
    return item.needItemId != 0 ? ItemModel::Instance()->getSeparItemnumBySnId(item.needItemId) : 0;
}

} // namespace

const ConfShopItem* ShopModel::getShopItem(int32_t sn) const { return rowOf<ConfShopItem>(sn); }

std::vector<const ConfShopItem*> ShopModel::getShopItems() const
{
    std::vector<const ConfShopItem*> items;
    // The pointers lead into the rows of the table, which keeps owning them.
    for (const auto& [sn, item] : ConfShopItem::m_rows) items.push_back(&item);
    return items;
}

std::vector<const ConfShopItem*> ShopModel::getShopItemsByIndex(int32_t shopType) const
{
    auto items = getShopItems();
    std::erase_if(items, [&](const ConfShopItem* item) { return item->shopType != shopType; });
    return items;
}

bool ShopModel::isBuildItem(const ConfShopItem& item) const
{
    const auto* building = rowOf<ConfBuilding>(item.buildingID);
    // An item whose building has no row cannot be built.
    return building && leftOf(item, *building) > 0;
}

int32_t ShopModel::getShopItemsBuy(int32_t shopType) const
{
    // Summed in 64 bits, because bag counts added over many items could pass the range of the
    // 32-bit result.
    int64_t count = 0;
    for (const auto& [sn, item] : ConfShopItem::m_rows) {
        const auto* building = rowOf<ConfBuilding>(item.buildingID);
        // Walls are left out of the counts, though isBuildItem does not exclude them.
        if (!building || building->buildingType1 == BuildingType::Wall) continue;
        if (shopType == kAllPages) count += leftOf(item, *building);
        else if (shopType == item.shopType) count += leftOnPage(item, *building);
    }
    return saturated(count);
}

} // namespace varn
