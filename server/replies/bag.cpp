// The bag. The game gets it with the player's record at every login.
#include "server/Bag.h"

#include "server/Achievements.h"
#include "server/Purse.h"

#include <bag.pb.h>

#include <algorithm>

namespace server {

namespace {

// A few of everything that a beginner may use.
void fillBag(World& world, saved::Player& player)
{
    constexpr int64_t kFew = 3;
    for (const auto& [sn, row] : world.tables.rows(kItems)) {
        if (world.tables.number(kItems, sn, "needHumanLevel") > player.human().level()) continue;
        msg::DItem& item = *player.add_items();
        item.set_itemid(world.players.newId());
        item.set_sn(sn);
        // An overlap of 99 gives 3 pieces, one of 2 gives 2, and one of 0 still gives 1, so no
        // stack starts out empty.
        item.set_num(static_cast<int>(std::clamp<int64_t>(world.tables.number(kItems, sn, "overlap"), 1, kFew)));
        item.set_type(static_cast<int>(world.tables.number(kItems, sn, "type")));
        // The new item is already counted, so positions run from 0 without gaps in a bag that was
        // empty.
        item.set_position(player.items_size() - 1);
    }
}

// The rows of items have numbers of their own for the sea's currencies.
int currencyOf(int64_t resourceKind)
{
    constexpr int kSeaGold = 119, kSeaOil = 120;
    return resourceKind == kSeaGold ? SeaGold : resourceKind == kSeaOil ? SeaOil : static_cast<int>(resourceKind);
}

// What the stores cannot take is lost. Answers how much they took.
int64_t store(Client& client, int currency, int64_t amount)
{
    Purse purse(client);
    // With 500 to store and room for 200, 200 are kept and 300 are gone.
    const int64_t kept = std::min(amount, purse.room(currency));
    purse.add(currency, kept);
    return kept;
}

void openSupplies(Client& client, saved::Player& player, const msg::DItem& stack, const msg::CSItemUse& request)
{
    constexpr const char* kGifts = "ConfGiftResource";
    Tables& tables = client.world.tables;
    if (!tables.has(kGifts, stack.sn())) return client.refuse("This can't be opened.");
    const int currency = currencyOf(tables.number(kGifts, stack.sn(), "resourceType"));
    // This is asked before the items are taken, so a refusal costs nothing. Any room at all is
    // enough to go on, even if part of the contents won't fit.
    if (Purse(client).room(currency) == 0) return client.refuse("Your stores are full.");
    takeItems(client, player, stack.sn(), request.num());
    // store runs while this argument is built, so the player is told what was really kept, not
    // what the items held.
    tellGain(client, {currency, store(client, currency, tables.number(kGifts, stack.sn(), "count") * request.num())});
    countFeat(client, player, Feat::SuppliesOpened, request.num());
}

void sell(Client& client, saved::Player& player, const msg::CSItemBagSell& request)
{
    Tables& tables = client.world.tables;
    const auto held = std::ranges::find(player.items(), request.id(), &msg::DItem::itemid);
    if (held == player.items().end() || request.num() < 1 || request.num() > held->num()) return client.refuse("You don't have this.");
    // The number is copied because takeItems changes the bag, and held may not point to this stack
    // afterwards.
    const int sn = held->sn();
    if (!tables.flag(kItems, sn, "sell")) return client.refuse("This can't be sold.");
    takeItems(client, player, sn, request.num());
    // Full stores don't stop a sale, unlike the opening of supplies: the items go, and what
    // doesn't fit is lost.
    store(client, currencyOf(tables.number(kItems, sn, "resourceType")), tables.number(kItems, sn, "amount") * request.num());
    countFeat(client, player, Feat::ItemsSold, request.num());
}

const ItemUse supplies{ItemFunction::Supplies, &openSupplies};
const Replies bag{&fillBag, &sell};

} // namespace

} // namespace server
