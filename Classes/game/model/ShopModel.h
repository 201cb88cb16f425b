// The catalogue of buildings and decorations, and how many of them can still be built.
#pragma once

#include "game/core/base/Singleton.h"

#include <cstdint>
#include <vector>

namespace varn {

class ConfShopItem;

class ShopModel : public Singleton<ShopModel> {
public:
    const ConfShopItem* getShopItem(int32_t sn) const;
    std::vector<const ConfShopItem*> getShopItems() const;
    std::vector<const ConfShopItem*> getShopItemsByIndex(int32_t shopType) const;
    bool isBuildItem(const ConfShopItem& item) const;
    // From one page, or from all with page 0.
    int32_t getShopItemsBuy(int32_t shopType) const;
};

} // namespace varn
