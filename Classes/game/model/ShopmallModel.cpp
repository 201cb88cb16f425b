/*
 * Keeps the goods of two shops apart, along with the message and the refresh countdown of each.
 * Goods arrive through saveItems, stored by their place in the list, and updateItem marks single
 * ones as sold. The copies of goods inside the shop messages are not touched by that, so queries
 * read the offers.
 */
#include "game/model/ShopmallModel.h"

#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"

#include <shared.pb.h>
#include <shop.pb.h>

#include <algorithm>

namespace varn {

// Defined here because the header only declares the message types.
ShopmallModel::ShopmallModel() = default;
ShopmallModel::~ShopmallModel() = default;

void ShopmallModel::saveShopInfo(const msg::SCShopInfo& info)
{
    keep(m_shopInfo, info);
    // Passed on as it is: the countdown is in milliseconds, so this time needs no factor.
    m_shopTime = RunningTime(info.refreshremaintime());
}

void ShopmallModel::saveShopArenaInfo(const msg::SCArenaShopInfo& info)
{
    keep(m_arenaShopInfo, info);
    m_arenaShopTime = RunningTime(info.refreshremaintime());
}

// An empty result means that no message has come, which differs from a time that has run out.
std::optional<int64_t> ShopmallModel::shopTimeLeft() const { return m_shopInfo ? std::optional(m_shopTime.left()) : std::nullopt; }
std::optional<int64_t> ShopmallModel::arenaShopTimeLeft() const
{
    return m_arenaShopInfo ? std::optional(m_arenaShopTime.left()) : std::nullopt;
}

void ShopmallModel::setRefreshAmount(int32_t amount)
{
    // Changes the kept message in place, and does nothing before the first one.
    if (m_shopInfo) m_shopInfo->set_refreshamount(amount);
}

void ShopmallModel::setRefreshArenaAmount(int32_t amount)
{
    if (m_arenaShopInfo) m_arenaShopInfo->set_refreshamount(amount);
}

bool ShopmallModel::isOpen() const { return m_shopInfo && m_shopInfo->isfunctionopen(); }

void ShopmallModel::saveItems(Shop shop, const RecordList<msg::DShopItemInfo>& items)
{
    Offer& offer = m_offers.at(shop);
    // Places are list positions from 0, written over one by one.
    for (int place = 0; place < items.size(); ++place) put(offer, place, items[place]);
    // Drops what a longer former list left behind: after 6 goods, a list of 4 erases places 4 and
    // 5.
    offer.erase(offer.lower_bound(items.size()), offer.end());
    ResponderManager::dispatch(Event::ShopGoodsChanged);
}

void ShopmallModel::updateItem(Shop shop, const msg::DShopItemInfo& item)
{
    // Only the index is read from the item given; its other fields are not copied. The event goes
    // out even when no goods match.
    for (const auto& [place, goods] : m_offers.at(shop))
        if (goods->index() == item.index()) goods->set_buyed(true);
    ResponderManager::dispatch(Event::ShopGoodsChanged);
}

const msg::DShopItemInfo* ShopmallModel::getItem(Shop shop, int64_t index) const
{
    // The map starts with an offer for both shops, so at() finds one for either.
    const Offer& offer = m_offers.at(shop);
    const auto it = std::ranges::find_if(offer, [&](const auto& entry) { return entry.second->index() == index; });
    return it == offer.end() ? nullptr : it->second.get();
}

int32_t ShopmallModel::getIdByItem(Shop shop, const msg::DShopItemInfo& item) const
{
    const Offer& offer = m_offers.at(shop);
    const auto it = std::ranges::find_if(offer, [&](const auto& entry) { return entry.second->sn() == item.sn(); });
    // The result is a list position and not an index or sn, so 0 is also what the first goods
    // give.
    return it == offer.end() ? 0 : static_cast<int32_t>(it->first);
}

ShopmallModel::Goods ShopmallModel::getByItemType(Shop shop, int32_t pageType) const
{
    Goods goods = getAllItem(shop);
    std::erase_if(goods, [&](const msg::DShopItemInfo* item) { return item->pagetype() != pageType; });
    return goods;
}

ShopmallModel::Goods ShopmallModel::getAllItem(Shop shop) const
{
    const auto goods = listOf(m_offers.at(shop));
    // Copies the pointers into a list of const ones; the goods stay with the model.
    return Goods(goods.begin(), goods.end());
}

} // namespace varn
