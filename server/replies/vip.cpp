// VIP: points raise the level, and time keeps most of its privileges going. Both are bought, or come from items; every day
// on which he plays brings points. And the day's gift pack, which is only shown: this server takes no payments.
#include "server/Bag.h"
#include "server/Bonuses.h"
#include "server/Calendar.h"
#include "server/Profile.h"
#include "server/Purse.h"
#include "server/Statues.h"
#include "server/chat/Mail.h"

#include <bag.pb.h>
#include <kept/player.pb.h>
#include <payment.pb.h>
#include <session.pb.h>
#include <shared.pb.h>
#include <vip.pb.h>

#include <algorithm>

namespace server {

namespace {

// Keeps a player's VIP points, level and time, and sells a gift for his level. Packs and cards,
// bought with diamonds or used from the bag, meet in grantPacks and grantCards, which change the
// record and then call tell to renew the bonuses and send the new figures. The saved::vip
// extension holds the moment at which the time ends, the levels whose gifts are bought and the
// last day that was counted. The time left in the human's record is derived from that end, so
// welcomeVip has to set it before runDown can do anything.
constexpr const char *kLevels = "ConfPayVIPLevel", *kPacks = "ConfPayVIPGrade", *kCards = "ConfPayVIPCard", *kGifts = "ConfPayVIPGiftBag";

// Adds points and takes as many levels as they reach at once. If levels 1 and 2 begin at 100 and
// 300, then 250 points on top of 80 make 330 and pass both.
void addPoints(Tables& tables, msg::DHuman& human, int64_t points)
{
    constexpr int64_t kMostPoints = 1'000'000'000;
    // A level that was given without its points counts as if he held the points it begins with.
    // The sum is capped so that it fits the record's int.
    const int64_t held = std::max<int64_t>(human.vipgrade(), tables.number(kLevels, human.viplevel(), "grade"));
    human.set_vipgrade(static_cast<int>(std::min(held + points, kMostPoints)));
    while (tables.has(kLevels, human.viplevel() + 1) && human.vipgrade() >= tables.number(kLevels, human.viplevel() + 1, "grade"))
        human.set_viplevel(human.viplevel() + 1);
}

// His record has the time that is left, for whoever reads it while he plays.
void countTime(const World& world, saved::Player& player)
{
    // The end is a moment and the record holds a duration, so this has to be reckoned again
    // whenever the record is to be right. A moment in the past gives 0.
    player.mutable_human()->set_timevipoverdue(std::max<int64_t>(0, player.GetExtension(saved::vip).ends() - world.now()));
}

// Call it after the record has changed: it counts the time afresh before it copies the four VIP
// figures into the message.
void tell(Client& client, saved::Player& player)
{
    countTime(client.world, player);
    renewBonuses(client, player);
    msg::SCHumanInfoChange told;
    told.mutable_human()->set_viplevel(player.human().viplevel());
    told.mutable_human()->set_vipgrade(player.human().vipgrade());
    told.mutable_human()->set_timevipoverdue(player.human().timevipoverdue());
    told.mutable_human()->set_clogindays(player.human().clogindays());
    client.send(told);
}

// Tells him once, when his time has just run out. The 0 that countTime leaves behind stops the
// next call at the first test. Without a stored end the time would drop to 0 at once, hence the
// test for it.
void runDown(Client& client, saved::Player& player)
{
    if (player.human().timevipoverdue() == 0 || !player.GetExtension(saved::vip).has_ends()) return;
    countTime(client.world, player);
    if (player.human().timevipoverdue() == 0) tell(client, player);
}

// ---- Points and time

void grantPacks(Client& client, saved::Player& player, int sn, int count)
{
    addPoints(client.world.tables, *player.mutable_human(), client.world.tables.number(kPacks, sn, "grade") * count);
    tell(client, player);
}

// Time is worth nothing without a level, so it comes with the first.
void grantCards(Client& client, saved::Player& player, int sn, int count)
{
    msg::DHuman& human = *player.mutable_human();
    // Adds just what is missing to the first level: with 100 needed and 40 held, 60.
    if (human.viplevel() == 0) addPoints(client.world.tables, human, client.world.tables.number(kLevels, 1, "grade") - human.vipgrade());
    saved::Vip& vip = *player.MutableExtension(saved::vip);
    // Time that still runs is extended, and time that is over starts from now. With 2 days left,
    // two cards of 7 days make 16.
    vip.set_ends(std::max(vip.ends(), client.world.now()) + client.world.tables.number(kCards, sn, "days") * count * kDay);
    tell(client, player);
}

bool canRise(Client& client, const saved::Player& player)
{
    if (client.world.tables.has(kLevels, player.human().viplevel() + 1)) return true;
    client.refuse("You have the highest VIP level.");
    return false;
}

// The number comes from the game, so its row is looked up before a price is read from it.
bool payFor(Client& client, const char* table, int sn)
{
    if (client.world.tables.has(table, sn)) return Purse(client).payDiamonds(client.world.tables.number(table, sn, "price"));
    client.refuse("This is not on sale.");
    return false;
}

void buyPack(Client& client, saved::Player& player, const msg::CSBuyVipGrade& request)
{
    // The order matters: at the highest level he is refused before any diamonds are taken.
    if (canRise(client, player) && payFor(client, kPacks, request.sn())) grantPacks(client, player, request.sn(), 1);
}

void buyCard(Client& client, saved::Player& player, const msg::CSBuyVipCard& request)
{
    if (payFor(client, kCards, request.sn())) grantCards(client, player, request.sn(), 1);
}

void usePack(Client& client, saved::Player& player, const msg::DItem& stack, const msg::CSItemUse& request)
{
    // The item's number is also its row in the table of packs, as it is for cards.
    if (canRise(client, player) && takeItems(client, player, stack.sn(), request.num()))
        grantPacks(client, player, stack.sn(), request.num());
}

void useCard(Client& client, saved::Player& player, const msg::DItem& stack, const msg::CSItemUse& request)
{
    if (takeItems(client, player, stack.sn(), request.num())) grantCards(client, player, stack.sn(), request.num());
}

// ---- Gifts

bool hasGift(const saved::Player& player, int level) { return std::ranges::count(player.GetExtension(saved::vip).gifts(), level) > 0; }

void offerGift(Client& client, saved::Player& player)
{
    msg::SCCanBuyVipGift offer;
    offer.set_canbuy(!hasGift(player, player.human().viplevel()));
    client.send(offer);
}

void buyGift(Client& client, saved::Player& player, const msg::CSBuyVipGift& request)
{
    // The columns of a gift are numbered from 1 to this.
    constexpr int kSlots = 8;
    Tables& tables = client.world.tables;
    // The request names a VIP level, not a gift; the level's row tells which gift belongs to it.
    const int level = request.sn(), gift = field(tables, kLevels, level, "vipShopItemSn");
    if (level != player.human().viplevel()) return client.refuse("This gift is for another VIP level.");
    if (hasGift(player, level)) return client.refuse("You have bought this gift already.");
    if (!payFor(client, kGifts, gift)) return;
    // Noted only after the payment, and before offerGift, which then reports that there is nothing
    // more to buy at this level.
    player.MutableExtension(saved::vip)->add_gifts(level);
    offerGift(client, player);
    for (int slot = 1; slot <= kSlots; ++slot) {
        // Slot 3 reads the columns itemID3 and Num3.
        const auto of = [&](const char* name) { return field(tables, kGifts, gift, (name + std::to_string(slot)).c_str()); };
        giveItems(client, player, of("itemID"), of("Num"));
    }
    client.notify("The gift is in your bag.");
}

// It holds until midnight.
void offerPack(Client& client, saved::Player&)
{
    constexpr const char* kNames[] = {"Sculptor's pack", "Founder's pack", "Victor's pack"};
    constexpr int kDiamonds = 500;
    const int64_t today = dayOf(client.world);
    // The three packs take turns by the day. Day 20,000 leaves 2 when divided by 3, so the size is
    // 3: the last name, 1500 diamonds and 12 of each statue item.
    const int size = static_cast<int>(today % std::ssize(kNames)) + 1;

    msg::SCPaymentGiftList list;
    msg::DPaymentGift& pack = *list.add_gifts();
    pack.set_sn(size);
    pack.set_name(kNames[size - 1]);
    pack.set_lefttime((today + 1) * kDay - client.world.now());
    pack.set_diamond(kDiamonds * size);
    for (const int item : {StatueItem::Bronze, StatueItem::Silver, StatueItem::Polish}) *pack.add_giftbonus() = itemBonus(item, 4 * size);
    pack.set_moneynum(0);
    pack.set_originalprice(0);
    pack.set_chargesn(0);
    for (std::string* text : {pack.mutable_icon(), pack.mutable_bgimg(), pack.mutable_txtimg(), pack.mutable_discountrate()}) text->clear();
    client.send(list);
}

// Each day on which he plays brings points, and more of them the more such days there are in a row.
void countDay(World& world, saved::Player& player)
{
    constexpr const char* kLogins = "ConfPayVIPLoginGrowUp";
    msg::DHuman& human = *player.mutable_human();
    saved::Vip& vip = *player.MutableExtension(saved::vip);
    // Both welcomeVip and beginDay come here, and this keeps a day from bringing its points twice.
    if (vip.loginday() == dayOf(world)) return;
    // A day missed starts the row again at 1.
    const int days = vip.loginday() + 1 == dayOf(world) ? human.clogindays() + 1 : 1;
    // Past the end of the table the count stays at its last row. With seven rows, the eighth day
    // in a row is paid like the seventh.
    if (world.tables.has(kLogins, days)) human.set_clogindays(days);
    vip.set_loginday(dayOf(world));
    addPoints(world.tables, human, world.tables.number(kLogins, human.clogindays(), "grade"));
}

// The day is counted first, so that the message has the new points and the new row of days.
void beginDay(Client& client, saved::Player& player)
{
    countDay(client.world, player);
    tell(client, player);
    offerPack(client, player);
}

const ItemUse packs{ItemFunction::VipPoints, &usePack}, cards{ItemFunction::VipTime, &useCard};
const AtLogin offering{&offerPack}, offeringGift{&offerGift};
const AtMidnight nextDay{&beginDay};
const Replies privileges{&buyPack, &buyCard, &buyGift, &runDown, &takeNote<msg::CSMonthCardPanel>};

} // namespace

// Prepares the record without sending anything. A player without a stored end gets one from the
// time left in his record, once. The day is counted before the bonuses are reckoned, because its
// points may raise his level.
void welcomeVip(World& world, saved::Player& player)
{
    saved::Vip& vip = *player.MutableExtension(saved::vip);
    if (!vip.has_ends()) vip.set_ends(world.now() + player.human().timevipoverdue());
    countDay(world, player);
    countTime(world, player);
    reckonBonuses(world, player);
}

} // namespace server
