// The goods of the goods shop and of the arena shop: both share one list, which each new one replaces.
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

    // The list is that of the shop whose state was told last.
    void saveItems(const RecordList<msg::DShopItemInfo>& items);
    bool holdsArenaGoods() const { return m_isArenas; }
    // Marks the goods of that index as sold.
    void updateItem(const msg::DShopItemInfo& item);
    const msg::DShopItemInfo* getItem(int64_t index) const;
    // The place in the list of the goods with the same sn; 0 when there are none.
    int32_t getIdByItem(const msg::DShopItemInfo& item) const;
    Goods getByItemType(int32_t pageType) const;
    Goods getAllItem() const;

    // The goods being bought; bought again after missing currency was exchanged.

private:
    RecordMap<int64_t, msg::DShopItemInfo> m_goods;
    std::shared_ptr<msg::SCShopInfo> m_shopInfo;
    std::shared_ptr<msg::SCArenaShopInfo> m_arenaShopInfo;
    RunningTime m_shopTime, m_arenaShopTime;
    bool m_isArenas = false;
};

} // namespace varn
