// The shop and the arena shop. Each shows a player a part of its range, one batch of each, and another part when its
// period is over or he asks for it. No index is used twice, so that an order for goods that have gone buys nothing else.
#include "server/Achievements.h"
#include "server/Bag.h"
#include "server/Calendar.h"
#include "server/Exchange.h"
#include "server/Functions.h"
#include "server/Purse.h"

#include <activities.pb.h>
#include <kept/shops.pb.h>
#include <shop.pb.h>

#include <span>

namespace server {

namespace {

// Sells goods from two fixed ranges through one set of functions, to which a Shop says what
// differs. shelfOf first brings the player's kept shelf up to the current period, and offersOf
// then works out the offers from the shelf's round, so the offers themselves are not kept.
// Selling, refreshing and showing all take this path, and an order is thus checked against what is
// on offer now. followGoods alone reads the shelf without renewing it, as an outdated period is
// its sign of new goods.
struct Goods {
    int item, count;
    Price price;
};
// clang-format off
constexpr Goods kShopRange[] = {
    // item, count, price
    {20001,  5,     {Gold, 1500}},
    {10003,  2,     {Oil, 3000}},
    {20002,  1,     {Diamond, 15}},
    {20021,  1,     {Steel, 800}},
    {40001,  3,     {Diamond, 60}},
    {20003,  1,     {Diamond, 90}},
    {10001,  3,     {Diamond, 20}},
    {20011,  1,     {Gold, 6000}},
    {10002,  2,     {Gold, 5000}},
    {40002,  1,     {Diamond, 120}},
    {10004,  1,     {Steel, 2000}},
    {30001,  1,     {Diamond, 200}},
    {20002,  2,     {Crystal, 150}},
    {70002,  2,     {Oil, 4000}},
    {40003,  1,     {Diamond, 150}},
};
// The order matters here as in the shop's range: neighbours are shown together, and a batch's
// position plus one is sent as its sn.
constexpr Goods kArenaRange[] = {
    {10001,  3,     {Challenge, 60}},
    {10002,  3,     {Challenge, 60}},
    {20002,  2,     {Challenge, 90}},
    {40001,  5,     {Challenge, 150}},
    {10004,  2,     {Challenge, 180}},
    {20003,  1,     {Challenge, 260}},
    {40002,  1,     {Challenge, 340}},
    {20011,  2,     {Challenge, 110}},
    {10003,  4,     {Challenge, 100}},
    {20021,  2,     {Challenge, 80}},
    {30001,  1,     {Challenge, 500}},
    {70003,  1,     {Challenge, 120}},
};
// clang-format on

struct Shop {
    // Must be unique and below kShops, or the indexes of two shops would overlap.
    int number; // in its indexes
    GameFunction function;
    std::span<const Goods> range;
    // At most kSlots, or indexes would run into those of the next shop, and at most the size of
    // the range, or a batch would be shown twice.
    int shown;
    int64_t period;
    // The extension of the player in which this shop's shelf is kept.
    const decltype(saved::shopShelf)& shelf;
};
const Shop kShop{0, GameFunction::Shop, kShopRange, 6, 6 * kHour, saved::shopShelf};
const Shop kArenaShop{1, GameFunction::Ladder, kArenaRange, 8, kDay, saved::arenaShelf};
// Both are factors in the index of an offer, see offersOf.
constexpr int kShops = 2, kSlots = 10;
constexpr int kArenaRefreshes = 5;

int freeRefreshesOf(const saved::Player& player)
{
    constexpr int kPrivileged = 3;
    return player.human().viplevel() >= kPrivileged ? 3 : 1;
}

// ---- Shelves

void refill(World& world, saved::Shelf& shelf)
{
    // The round only rises, also across periods, and this keeps indexes from coming back. The sold
    // list can be emptied for the same reason: its old indexes match no new offer.
    shelf.set_round(shelf.round() + 1);
    shelf.clear_sold();
    world.players.changed();
}

// As of now.
saved::Shelf& shelfOf(Client& client, const Shop& shop)
{
    saved::Shelf& shelf = *client.player()->MutableExtension(shop.shelf);
    // Periods are counted from the zero of the clock, not from a player's first visit, so they
    // change for all players at the same moment.
    const int64_t period = client.world.now() / shop.period;
    // A new shelf has period 0 and falls through to refill, so a returned shelf has at least round
    // 1, on which offersOf relies.
    if (shelf.period() == period) return shelf;
    shelf.set_period(period);
    shelf.clear_refreshes();
    refill(client.world, shelf);
    return shelf;
}

using Offers = google::protobuf::RepeatedPtrField<msg::DShopItemInfo>;

Offers offersOf(const Shop& shop, const saved::Shelf& shelf)
{
    Offers offers;
    for (int slot = 0; slot < shop.shown; ++slot) {
        // Each round goes on where the last one ended and wraps around. The shop, with 6 of 15,
        // starts at 0, 6, 12, 3, 9 and then at 0 again; the arena, with 8 of 12, at 0, 8, 4 and
        // then 0.
        const size_t place = static_cast<size_t>((shelf.round() - 1) * shop.shown + slot) % shop.range.size();
        const Goods& goods = shop.range[place];
        msg::DShopItemInfo& offer = *offers.Add();
        // Round 4 of the shop gives slot 2 the index (4 * 2 + 0) * 10 + 2 = 82, and the arena
        // shop's same slot gets 92.
        offer.set_index((shelf.round() * kShops + shop.number) * kSlots + slot);
        offer.set_sn(static_cast<int>(place) + 1);
        offer.set_pagetype(1);
        offer.set_itemsn(goods.item);
        offer.set_itemnum(goods.count);
        offer.set_buyresource(goods.price.currency);
        offer.set_buycost(static_cast<int>(goods.price.amount));
        offer.set_buycostfact(offer.buycost());
        offer.set_discount(0);
        offer.set_buyed(std::ranges::count(shelf.sold(), offer.index()) > 0);
    }
    return offers;
}

template <class Info>
Info infoOf(Client& client, const Shop& shop, int mostRefreshes)
{
    const saved::Shelf& shelf = shelfOf(client, shop);
    Info info;
    info.set_isfunctionopen(isOpen(client.world, *client.player(), shop.function));
    if (info.isfunctionopen()) *info.mutable_items() = offersOf(shop, shelf);
    info.set_refreshremaintime(shop.period - client.world.now() % shop.period);
    info.set_refreshamount(shelf.refreshes());
    // Keeps the maximum from falling below what is already used: 3 refreshes used with an
    // allowance of 1 are shown as 3 of 3.
    info.set_maxrefreshamount(std::max(mostRefreshes, shelf.refreshes()));
    return info;
}

void lightButton(Client& client, saved::Player& player)
{
    constexpr int kShopLight = 6;
    msg::SCActivityGroupTypes lit;
    // An empty list is sent too, which is how the game learns that the light is out.
    if (player.GetExtension(kShop.shelf).shines()) lit.add_groups(kShopLight);
    client.send(lit);
}

// The button shines from when there are new goods until he has seen them.
void followGoods(Client& client, saved::Player& player)
{
    saved::Shelf& shelf = *player.MutableExtension(kShop.shelf);
    // shelfOf brings the period up to date when he opens the shop, buys or refreshes, so the next
    // call here finds it current and puts the light out.
    const bool shines = shelf.period() != client.world.now() / kShop.period && isOpen(client.world, player, kShop.function);
    if (shelf.shines() == shines) return;
    shelf.set_shines(shines);
    client.world.players.changed();
    lightButton(client, player);
}

void sendShop(Client& client, saved::Player& player, const msg::CSShopInfo&)
{
    auto info = infoOf<msg::SCShopInfo>(client, kShop, freeRefreshesOf(player));
    info.set_refreshinterval(kShop.period);
    client.send(info);
}

void sendArenaShop(Client& client, saved::Player&, const msg::CSArenaShopInfo&)
{
    client.send(infoOf<msg::SCArenaShopInfo>(client, kArenaShop, kArenaRefreshes));
}

// ---- Buying

// Diamonds buy no arena coins, so the game is not offered any.
bool pay(Client& client, const msg::DShopItemInfo& offer, Paying paying)
{
    Purse purse(client);
    // A purchase for anything but diamonds passes BuyGoods and the index along, the same action
    // under which buyAgain is registered below. A diamond purchase passes 0 instead.
    if (offer.buyresource() != Challenge || purse.stock(Challenge) >= offer.buycost())
        return purse.pay(paying, {{offer.buyresource(), offer.buycost()}}, offer.buyresource() == Diamond ? 0 : BuyGoods, {offer.index()});
    client.refuse("You have too few arena coins.");
    return false;
}

template <class Receipt>
void sell(Client& client, const Shop& shop, int64_t index, Paying paying)
{
    if (!mayUse(client, shop.function)) return;
    saved::Shelf& shelf = shelfOf(client, shop);
    const Offers offers = offersOf(shop, shelf);
    const auto offer = std::ranges::find(offers, index, &msg::DShopItemInfo::index);
    // An index from an earlier round or from the other shop is not found, and ends here before
    // anything is paid.
    if (offer == offers.end()) return client.refuse("This is no longer on offer.");
    if (offer->buyed()) return client.refuse("This is sold out.");
    Receipt receipt;
    *receipt.mutable_item() = *offer;
    receipt.set_result(pay(client, *offer, paying));
    if (receipt.result()) {
        shelf.add_sold(offer->index());
        giveItems(client, *client.player(), offer->itemsn(), offer->itemnum());
        tellItems(client, offer->itemsn(), offer->itemnum());
        countFeat(client, *client.player(), Feat::GoodsBought, 1);
    }
    // Sent after a failed payment too, then with a false result and without goods, sold mark or
    // feat.
    client.send(receipt);
}

void buy(Client& client, saved::Player&, const msg::CSBuyShopItem& request)
{
    sell<msg::SCBuyShopItem>(client, kShop, request.index(), Paying::FromStock);
}

void buyAgain(Client& client, saved::Player&, const Parameters& index, Paying paying)
{
    // Always the shop: arena goods cost only arena coins, and pay refuses a shortage of those
    // before the purse is asked.
    sell<msg::SCBuyShopItem>(client, kShop, index[0], paying);
}

void buyInArena(Client& client, saved::Player&, const msg::CSBuyArenaShopItem& request)
{
    sell<msg::SCBuyArenaShopItem>(client, kArenaShop, request.index(), Paying::FromStock);
}

// ---- Other goods

template <class Reply>
void renew(Client& client, const Shop& shop, int most, const char* prices = nullptr)
{
    if (!mayUse(client, shop.function)) return;
    saved::Shelf& shelf = shelfOf(client, shop);
    // Checked before the price, so that a refresh that is refused costs nothing.
    if (shelf.refreshes() >= most) return client.refuse("No refresh is left until the next delivery.");
    // Price rows count from 1: the first refresh of a period reads row 1, the second row 2.
    // Without a price table the refresh is free.
    if (prices && !Purse(client).payDiamonds(client.world.tables.number(prices, shelf.refreshes() + 1, "needDiamond"))) return;
    shelf.set_refreshes(shelf.refreshes() + 1);
    refill(client.world, shelf);
    Reply reply;
    *reply.mutable_items() = offersOf(shop, shelf);
    reply.set_refreshamount(shelf.refreshes());
    client.send(reply);
}

void refresh(Client& client, saved::Player& player, const msg::CSRefreshShop&)
{
    renew<msg::SCRefreshShop>(client, kShop, freeRefreshesOf(player));
}

void refreshArena(Client& client, saved::Player&, const msg::CSRefreshArenaShop&)
{
    renew<msg::SCRefreshArenaShop>(client, kArenaShop, kArenaRefreshes, "ConfRefreshCost");
}

const Exchange buying{BuyGoods, 1, &buyAgain};
const AtLogin lighting{&lightButton};
const Replies shops{&followGoods, &sendShop, &sendArenaShop, &buy, &buyInArena, &refresh, &refreshArena};

} // namespace

} // namespace server
