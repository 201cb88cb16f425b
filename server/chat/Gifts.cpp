// Gifts of resources between the members of a league. The sender pays a tax, and may give each member only so much a day.
// A gift is free for a day, then costs diamonds for two more, and then goes back to who sent it.
#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/Purse.h"
#include "server/chat/Mail.h"
#include "server/league/Leagues.h"

#include <gifts.pb.h>
#include <kept/chats.pb.h>

#include <algorithm>

namespace server {

namespace {

// What the game is told. The saved gift itself has just the flag `taken`.
enum Status { Waiting = 1, Taken = 3 };
// Both run from the moment of sending, so the three days include the free one.
constexpr int64_t kFreeFor = kDay, kKeptFor = 3 * kDay;

// The daily limit holds for one receiver and one currency, and leaves out the tax, which comes on
// top: a gift of 200 crystals costs the sender 220.
struct Ware {
    int currency;
    int mostADay;
    int taxPercent;
};
// clang-format off
constexpr Ware kWares[] = {
    {Oil,     5000, 10},
    {Gold,    5000, 10},
    {Steel,   2000, 10},
    {Crystal,  200, 10},
    {Diamond,  100, 20},
};
// clang-format on

int64_t percentRoundedUp(int64_t amount, int64_t percent) { return (amount * percent + 99) / 100; }
// Stops at 0, which the callers read as "over". A gift sent 30 hours ago has 0 left of its free
// day and 42 hours until it goes back.
int64_t timeLeft(const World& world, const saved::Gift& gift, int64_t of) { return std::max<int64_t>(0, gift.sentat() + of - world.now()); }

// The creation time is a point in time, the other two are spans that count from now.
msg::DPresent describe(const World& world, const saved::Gift& gift)
{
    msg::DPresent present;
    present.set_id(gift.id());
    present.set_type(1);
    present.set_status(gift.taken() ? Taken : Waiting);
    present.set_resourcetype(gift.currency());
    present.set_resourceamount(gift.amount());
    present.set_createtime(gift.sentat());
    present.set_expireremaintime(timeLeft(world, gift, kFreeFor));
    present.set_deleteremaintime(timeLeft(world, gift, kKeptFor));
    present.set_sendername(gift.sendername());
    present.set_senderid(gift.senderid());
    return present;
}

// ---- Receiving

void giveBack(World& world, const saved::Player& receiver, const saved::Gift& gift)
{
    // The sender gets the amount of the gift without the tax he paid. If he can't be found, the
    // gift lapses.
    if (saved::Player* sender = world.players.find(gift.senderid()))
        sendSystemMail(world, *sender, "Your gift is back", receiver.human().name() + " has not opened it in time.",
                       {currencyBonus(gift.currency(), gift.amount())});
}

// Without those that are taken or gone.
auto& waitingGifts(World& world, saved::Player& player)
{
    // Tidies the list and returns it, so whoever goes through this function sees neither taken
    // gifts nor ones past their three days.
    auto& gifts = *player.MutableRepeatedExtension(saved::gifts);
    // Moves the gifts that stay to the front in their old order, and yields the rest as a range at
    // the end.
    const auto over =
        std::ranges::stable_partition(gifts, [&](const saved::Gift& gift) { return !gift.taken() && timeLeft(world, gift, kKeptFor) > 0; });
    // Has to come before the erase, which destroys the gifts that are read here. Taken ones go
    // without a mail.
    for (const saved::Gift& gift : over)
        if (!gift.taken()) giveBack(world, player, gift);
    if (!over.empty()) world.players.changed();
    gifts.erase(over.begin(), over.end());
    return gifts;
}

// Once an hour, also of those who don't come any more.
void clearGifts(Client& client, saved::Player&)
{
    saved::World& kept = client.world.players.world();
    // The number of the current hour, rounded down: a sweep at 10:59 can be followed by the next
    // at 11:00. After hours without a request there is one sweep, not one for each hour missed.
    const int64_t hour = client.world.now() / kHour;
    if (kept.GetExtension(saved::giftsCleared) == hour) return;
    kept.SetExtension(saved::giftsCleared, hour);
    // Otherwise the gift to a player who stays away would go back to its sender only when somebody
    // else sends him one.
    for (saved::Player& player : *kept.mutable_players()) waitingGifts(client.world, player);
}

void sendGifts(Client& client, saved::Player& player)
{
    msg::SCPresentInfo all;
    for (const saved::Gift& gift : waitingGifts(client.world, player)) *all.add_presents() = describe(client.world, gift);
    client.send(all);
}

// Nothing is left to do for the request itself, as taken gifts drop out while the list is made.
void clear(Client& client, saved::Player& player, const msg::CSClearPresent&) { sendGifts(client, player); }

// The game forgets a late gift as it asks for it, so it is told again of one that it cannot pay.
void obtain(Client& client, saved::Player& player, const msg::CSObtainPresent& request)
{
    constexpr int kLatePercent = 98; // row of ConfConstants
    World& world = client.world;
    // This is the list as stored, without the tidying of waitingGifts, so a gift that is taken or
    // past its time can still be in it. The check below turns both away.
    auto& gifts = *player.MutableRepeatedExtension(saved::gifts);
    const auto gift = std::ranges::find(gifts, request.id(), &saved::Gift::id);
    if (gift == gifts.end() || gift->taken() || timeLeft(world, *gift, kKeptFor) == 0) return client.refuse("This gift is gone.");
    Purse purse(client);
    // Only a store with no room at all stops him. This is asked before he pays, so a refusal costs
    // no diamonds.
    if (purse.room(gift->currency()) == 0) return client.refuse("Your stores are full."), sendGifts(client, player);
    const bool late = timeLeft(world, *gift, kFreeFor) == 0;
    const int64_t worth = diamondsFor(world.tables, gift->currency(), gift->amount());
    // The price is a part of what the gift is worth in diamonds, rounded up: at a worth of 50 and
    // a rate of 25 percent it would be 13. Nothing has changed on the gift yet if he can't pay.
    if (late && !purse.payDiamonds(percentRoundedUp(worth, constantOf(world.tables, kLatePercent)))) return sendGifts(client, player);
    // The gift stays in the list until the next tidying, and this mark keeps it from being taken a
    // second time.
    gift->set_taken(true);
    purse.add(gift->currency(), gift->amount());
    msg::SCPresentInfoChange change;
    // A late gift leaves the game's list, a free one stays there and shows as taken.
    if (late) change.add_del(gift->id());
    else *change.add_mod() = describe(world, *gift);
    client.send(change);
}

// ---- Giving

void handOver(World& world, const saved::Player& sender, saved::Player& receiver, const Price& what, int64_t sentAt)
{
    // Nothing is stored for a neighbour, where it would wait three days and then go back. The
    // sender has paid by now, and the gift counts towards his limit.
    if (isNeighbour(receiver)) return;
    saved::Gift& gift = *receiver.AddExtension(saved::gifts);
    gift.set_id(world.players.newId());
    gift.set_currency(what.currency);
    gift.set_amount(static_cast<int>(what.amount));
    // Handed in and not read from the clock, because giftOfNeighbours dates one of its gifts back.
    gift.set_sentat(sentAt);
    gift.set_senderid(sender.human().id());
    gift.set_sendername(sender.human().name());
    msg::SCPresentInfoChange change;
    *change.add_add() = describe(world, gift);
    if (Client* client = world.clientOf(receiver.human().id())) client->send(change);
}

// Refuses by itself, so a caller who gets null has nothing more to say. The player himself does
// not count as a fellow.
saved::Player* fellowOf(Client& client, const saved::Player& player, int64_t id)
{
    saved::Player* other = client.world.players.find(id);
    if (other && other != &player && inSameLeague(player, *other)) return other;
    client.refuse("Gifts go to other members of your league.");
    return nullptr;
}

// Finds today's sum for one receiver and one currency, or starts it at 0. The caller raises the
// amount through the reference.
saved::Given& givenToday(World& world, saved::Player& player, int64_t receiverId, int currency)
{
    auto& all = *player.MutableRepeatedExtension(saved::given);
    // All entries are of the same day, since the list is emptied before the first of a new day is
    // added. So the first one speaks for the rest.
    if (!all.empty() && all[0].day() != dayOf(world)) all.Clear();
    for (saved::Given& given : all)
        if (given.receiverid() == receiverId && given.currency() == currency) return given;
    saved::Given& given = *all.Add();
    given.set_day(dayOf(world));
    given.set_receiverid(receiverId);
    given.set_currency(currency);
    return given;
}

void listReceivers(Client& client, saved::Player& player, const msg::CSGetPresentHumanList&)
{
    msg::SCGetPresentHumanList list;
    for (const saved::Player* member : membersOf(client.world, player.human().unionid())) {
        // Copied field by field, so nothing else from a member's record goes out.
        const msg::DHuman& human = member->human();
        msg::DHuman& told = *list.add_humans();
        told.set_id(human.id());
        told.set_name(human.name());
        told.set_level(human.level());
        told.set_medals(human.medals());
        told.set_localetype(human.localetype());
        told.set_imageid(human.imageid());
        told.set_unionrole(human.unionrole());
        told.set_unionpoint(human.unionpoint());
    }
    client.send(list);
}

void tellLimits(Client& client, saved::Player& player, const msg::CSGetPresentLimit& request)
{
    if (!fellowOf(client, player, request.humanid())) return;
    msg::SCGetPresentLimit limits;
    for (const Ware& ware : kWares) {
        msg::DPresentResourceInfo& limit = *limits.add_resources();
        limit.set_type(ware.currency);
        // Before tax: after 1200 oil for this member, 3800 are left.
        limit.set_remainamount(ware.mostADay - givenToday(client.world, player, request.humanid(), ware.currency).amount());
    }
    client.send(limits);
}

// Nobody is buried in gifts, least of all in those of one member.
bool hasRoom(Client& client, const saved::Player& player, saved::Player& receiver)
{
    constexpr int kMostWaiting = 200, kMostOfOne = 10;
    // The receiver's list is tidied first, so gifts that are over don't take up room.
    const auto& waiting = waitingGifts(client.world, receiver);
    if (waiting.size() < kMostWaiting && std::ranges::count(waiting, player.human().id(), &saved::Gift::senderid) < kMostOfOne) return true;
    client.refuse("This member has to open the last gifts first.");
    return false;
}

bool payFor(Client& client, saved::Player& player, const msg::CSSendPresent& request)
{
    // An unknown currency yields the end of the table. It is turned away before givenToday, which
    // would start an entry for it.
    const Ware* ware = std::ranges::find(kWares, request.resourcetype(), &Ware::currency);
    const int amount = request.resourceamount();
    if (ware == std::end(kWares) || amount <= 0) return client.refuse("This is no gift."), false;
    saved::Given& given = givenToday(client.world, player, request.humanid(), ware->currency);
    // Compared by subtraction, because adding a huge amount to the day's sum could overflow.
    if (amount > ware->mostADay - given.amount()) return client.refuse("That is more than you may give today."), false;
    Purse purse(client);
    // Parts of a unit count as a whole one: 15 steel bear a tax of 2, so 17 are due.
    const int64_t total = amount + percentRoundedUp(amount, ware->taxPercent);
    // Has to come before the day's sum is raised, or a gift he can't afford would use up his
    // limit.
    if (purse.stock(ware->currency) < total) return client.refuse("You have too little for this gift and its tax."), false;
    given.set_amount(given.amount() + amount);
    return purse.pay({{ware->currency, total}}, 0, {});
}

void give(Client& client, saved::Player& player, const msg::CSSendPresent& request)
{
    saved::Player* receiver = fellowOf(client, player, request.humanid());
    msg::SCSendPresent answer;
    // The order matters: payment comes last, when the receiver is known to be a fellow with room
    // for the gift. The answer goes out either way.
    answer.set_result(receiver && hasRoom(client, player, *receiver) && payFor(client, player, request));
    answer.set_resourcetype(request.resourcetype());
    answer.set_resourceamount(request.resourceamount());
    answer.set_targetname(receiver ? receiver->human().name() : "");
    client.send(answer);
    if (answer.result()) handOver(client.world, player, *receiver, {request.resourcetype(), request.resourceamount()}, client.world.now());
}

// One a day from the neighbours in his league. With the first comes one that has waited for him too long.
void giftOfNeighbours(Client& client, saved::Player& player)
{
    World& world = client.world;
    // The day is marked at the very end, so a player without neighbours in his league is looked at
    // again later the same day.
    if (player.human().unionid() == 0 || player.GetExtension(saved::lastNeighbourGift) == dayOf(world)) return;
    std::vector<saved::Player*> givers = membersOf(world, player.human().unionid());
    std::erase_if(givers, [](const saved::Player* member) { return !isNeighbour(*member); });
    if (givers.empty()) return;
    // Dated back by the free day, so it is late on arrival: it costs diamonds at once and has two
    // days left. The missing extension tells that he has never had a gift of this kind. With a
    // single neighbour, both gifts come from him.
    if (!player.HasExtension(saved::lastNeighbourGift)) handOver(world, *givers.back(), player, {Gold, 800}, world.now() - kFreeFor);
    handOver(world, *givers.front(), player, {Oil, 300}, world.now());
    player.SetExtension(saved::lastNeighbourGift, dayOf(world));
}

const AtLogin waiting{&sendGifts};
const Replies gifts{&clear, &obtain, &listReceivers, &tellLimits, &give, &giftOfNeighbours, &clearGifts};

} // namespace

} // namespace server
