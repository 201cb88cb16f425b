#include "game/model/ShopmallModel.h"

#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"

#include <monument_shop.pb.h>

#include <algorithm>

namespace varn {

ShopmallModel::ShopmallModel() = default;
ShopmallModel::~ShopmallModel() = default;

void ShopmallModel::saveShopInfo(const msg::SCShopInfo& info)
{
    keep(m_shopInfo, info);
    m_shopTime = RunningTime(info.refreshremaintime());
    m_isArenas = false;
}

void ShopmallModel::saveShopArenaInfo(const msg::SCArenaShopInfo& info)
{
    keep(m_arenaShopInfo, info);
    m_arenaShopTime = RunningTime(info.refreshremaintime());
    m_isArenas = true;
}

std::optional<int64_t> ShopmallModel::shopTimeLeft() const { return m_shopInfo ? std::optional(m_shopTime.left()) : std::nullopt; }
std::optional<int64_t> ShopmallModel::arenaShopTimeLeft() const
{
    return m_arenaShopInfo ? std::optional(m_arenaShopTime.left()) : std::nullopt;
}

void ShopmallModel::setRefreshAmount(int32_t amount)
{
    m_isArenas = false;
    if (m_shopInfo) m_shopInfo->set_refreshamount(amount);
}

void ShopmallModel::setRefreshArenaAmount(int32_t amount)
{
    m_isArenas = true;
    if (m_arenaShopInfo) m_arenaShopInfo->set_refreshamount(amount);
}

bool ShopmallModel::isOpen() const { return m_shopInfo && m_shopInfo->isfunctionopen(); }

void ShopmallModel::saveItems(const RecordList<msg::DShopItemInfo>& items)
{
    for (int place = 0; place < items.size(); ++place) put(m_goods, place, items[place]);
    m_goods.erase(m_goods.lower_bound(items.size()), m_goods.end());
    ResponderManager::dispatch(Event::ShopGoodsChanged);
}

void ShopmallModel::updateItem(const msg::DShopItemInfo& item)
{
    const auto sold =
        std::find_if(m_goods.begin(), m_goods.end(), [&](const auto& entry) { return entry.second->index() == item.index(); });
    if (sold != m_goods.end()) sold->second->set_buyed(true);
    ResponderManager::dispatch(Event::ShopGoodsChanged);
}

const msg::DShopItemInfo* ShopmallModel::getItem(int64_t index) const
{
    const auto it = std::find_if(m_goods.begin(), m_goods.end(), [&](const auto& entry) { return entry.second->index() == index; });
    return it == m_goods.end() ? nullptr : it->second.get();
}

int32_t ShopmallModel::getIdByItem(const msg::DShopItemInfo& item) const
{
    const auto it = std::find_if(m_goods.begin(), m_goods.end(), [&](const auto& entry) { return entry.second->sn() == item.sn(); });
    return it == m_goods.end() ? 0 : static_cast<int32_t>(it->first);
}

ShopmallModel::Goods ShopmallModel::getByItemType(int32_t pageType) const
{
    Goods goods = getAllItem();
    std::erase_if(goods, [&](const msg::DShopItemInfo* item) { return item->pagetype() != pageType; });
    return goods;
}

ShopmallModel::Goods ShopmallModel::getAllItem() const
{
    const auto goods = listOf(m_goods);
    return Goods(goods.begin(), goods.end());
}

} // namespace varn
