// The goods of the goods shop and of the arena shop, each with its own delivery.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/RunningTime.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

#include <optional>

namespace varn::msg {
class DShopItemInfo;
class SCArenaShopInfo;
class SCShopInfo;
} // namespace varn::msg

namespace varn {

enum class Shop { Goods, Arena };

class ShopmallModel : public Singleton<ShopmallModel> {
public:
    using Goods = std::vector<const msg::DShopItemInfo*>;

    ShopmallModel();
    ~ShopmallModel() override;

    void saveShopInfo(const msg::SCShopInfo& info);
    void saveShopArenaInfo(const msg::SCArenaShopInfo& info);
    // Null before the first. The goods in them are not kept current: ask getAllItem.
    msg::SCShopInfo* getShopInfo() const { return m_shopInfo.get(); }
    msg::SCArenaShopInfo* getShopArenaInfo() const { return m_arenaShopInfo.get(); }
    // Milliseconds until other goods come, by the clock: it also runs while the game is paused. Nothing before the first.
    std::optional<int64_t> shopTimeLeft() const;
    std::optional<int64_t> arenaShopTimeLeft() const;
    void setRefreshAmount(int32_t amount);
    void setRefreshArenaAmount(int32_t amount);
    bool isOpen() const;
    // The VIP level whose gift the player has, or 0.
    PROPERTY(int32_t, BoughtVipGift, 0)

    void saveItems(Shop shop, const RecordList<msg::DShopItemInfo>& items);
    // Marks the goods of that index as sold.
    void updateItem(Shop shop, const msg::DShopItemInfo& item);
    const msg::DShopItemInfo* getItem(Shop shop, int64_t index) const;
    // The place in the list of the goods with the same sn; 0 when there are none.
    int32_t getIdByItem(Shop shop, const msg::DShopItemInfo& item) const;
    Goods getByItemType(Shop shop, int32_t pageType) const;
    Goods getAllItem(Shop shop) const;

private:
    using Offer = RecordMap<int64_t, msg::DShopItemInfo>;

    std::map<Shop, Offer> m_offers{{Shop::Goods, {}}, {Shop::Arena, {}}};
    std::shared_ptr<msg::SCShopInfo> m_shopInfo;
    std::shared_ptr<msg::SCArenaShopInfo> m_arenaShopInfo;
    RunningTime m_shopTime, m_arenaShopTime;
};

} // namespace varn
