// The gift for staying: a few every day, each after a longer wait.
#include "server/Calendar.h"
#include "server/Purse.h"
#include "server/chat/Mail.h"

#include <activities.pb.h>

#include <algorithm>

namespace server {

namespace {

constexpr int kActivity = 3;

struct Gift {
    int seconds;
    Price content;
};
// clang-format off
constexpr Gift kGifts[] = {
    // wait   content
    {60,      {Gold, 1000}},
    {300,     {Oil, 1000}},
    {600,     {Steel, 500}},
    {1200,    {Diamond, 10}},
    {1800,    {Diamond, 20}},
};
// clang-format on

// Null when those of today are all taken.
const Gift* nextOf(const saved::OnlineGift& gifts) { return gifts.taken() < std::ssize(kGifts) ? &kGifts[gifts.taken()] : nullptr; }

void beginWait(World& world, saved::OnlineGift& gifts)
{
    if (const Gift* next = nextOf(gifts)) gifts.set_readyat(world.now() + next->seconds * 1000);
    world.players.changed();
}

// The game counts the wait down by itself, in whole seconds, so it may be a little ahead.
bool isReady(const World& world, const saved::OnlineGift& gifts)
{
    constexpr int64_t kSlack = 2000;
    return nextOf(gifts) && gifts.readyat() <= world.now() + kSlack;
}

// One that is ready at midnight waits until it is taken.
saved::OnlineGift& giftsOfToday(World& world, saved::Player& player)
{
    saved::OnlineGift& gifts = *player.mutable_onlinegift();
    if (gifts.has_day() && (gifts.day() == dayOf(world) || isReady(world, gifts))) return gifts;
    gifts.set_day(dayOf(world));
    gifts.set_taken(0);
    beginWait(world, gifts);
    return gifts;
}

void send(Client& client, const saved::OnlineGift& gifts)
{
    constexpr int kAllTaken = -1;
    msg::SCOnlineBoxInfo box;
    box.set_activitysn(kActivity);
    box.set_activitygroup(0);
    box.set_lefttime(kAllTaken);
    if (const Gift* next = nextOf(gifts)) {
        box.set_lefttime(static_cast<int>((std::max<int64_t>(0, gifts.readyat() - client.world.now()) + 999) / 1000));
        *box.mutable_bonus() = currencyBonus(next->content.currency, static_cast<int>(next->content.amount));
    }
    client.send(box);
}

void beginDay(Client& client, saved::Player& player) { send(client, giftsOfToday(client.world, player)); }

void describe(Client& client, saved::Player& player, const msg::CSActivityInfo& request)
{
    if (request.activitysn() == kActivity) beginDay(client, player);
}

void hand(Client& client, saved::Player& player, const msg::CSReceiveReward& request)
{
    if (request.activityid() != kActivity) return client.refuse("There is no such gift.");
    saved::OnlineGift& gifts = giftsOfToday(client.world, player);
    if (isReady(client.world, gifts)) {
        const Price content = nextOf(gifts)->content;
        gifts.set_taken(gifts.taken() + 1);
        beginWait(client.world, gifts);
        Purse(client).add(content.currency, content.amount);
        tellGain(client, content);
    } else {
        client.refuse("No gift is ready.");
    }
    beginDay(client, player);
}

const AtMidnight refilling{&beginDay};
const Replies onlineGift{&describe, &hand};

} // namespace

} // namespace server
