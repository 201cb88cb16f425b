// The calendar. A member takes the next reward of ConfSignReward once a day, and begins again after the last; on a day on
// which enough members have, everybody may take the boxes of ConfTotalSignReward. Changing the league earns nothing twice.
#include "server/Bag.h"
#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/Purse.h"
#include "server/league/OwnLeague.h"

#include <kept/leagues.pb.h>
#include <league.pb.h>

#include <algorithm>

namespace server {

namespace {

// Keeps the daily sign-in of a league. signIn moves on a member's own count and the league's count
// of signers, takeBox hands out the boxes that the second count opens, and both show the result
// through calendarOf, which works the calendar out anew from what is saved. Days are stored beside
// the counts instead of anything being reset at midnight: signers and boxes noted on another day
// count as none. A player's progress is in his Membership, the league's count in its LeagueState.
constexpr const char *kDays = "ConfSignReward", *kBoxes = "ConfTotalSignReward";
constexpr int64_t kContribution = 10;

// Asks for the presence of the field too, so that the default value of someone who has never
// signed in isn't taken for a day.
bool hasSigned(World& world, const saved::Membership& membership)
{
    return membership.has_signday() && membership.signday() == dayOf(world);
}

// Neighbours sign in whenever they are there.
int signersOf(World& world, const msg::DLeague& league)
{
    // A count left from an earlier day is read as 0 here and replaced by 1 at the next signIn.
    const saved::LeagueState& state = stateOf(world, league);
    const auto came = [&world](const saved::Player* member) { return isNeighbour(*member) && timeAway(world, *member) < kDay; };
    return (state.signday() == dayOf(world) ? state.signers() : 0) +
           static_cast<int>(std::ranges::count_if(membersOf(world, league.id()), came));
}

void give(Client& client, saved::Player& player, const char* table, int sn)
{
    constexpr int kCurrency = 1;
    // These tables count the currencies in their own way.
    static const std::map<int, int> kCodes{
        {1, Diamond}, {2, Diamond}, {3, Gold}, {4, Oil}, {5, Crystal}, {6, Power}, {119, SeaGold}, {120, SeaOil}};
    Tables& tables = client.world.tables;
    const int what = field(tables, table, sn, "rewardType"), count = field(tables, table, sn, "count");
    // Any other type is an item, and "rewardType" is then its number. A currency that kCodes
    // doesn't list is passed over, so nothing is paid.
    if (field(tables, table, sn, "type") != kCurrency) giveItems(client, player, what, count);
    else if (kCodes.contains(what)) Purse(client).add(kCodes.at(what), count);
}

void tellCalendar(Client& client, const saved::Player& player, const msg::DLeague& league)
{
    msg::SCLeagueInfoChange change;
    *change.mutable_sign() = calendarOf(client.world, player, league);
    client.send(change);
}

void signIn(Client& client, saved::Player& player, const msg::CSLeagueSign&)
{
    World& world = client.world;
    const msg::DLeague* league = leagueAsMember(client);
    const auto& days = world.tables.rows(kDays);
    // With an empty table there would be no row for the reward below.
    if (!league || days.empty()) return;
    // Read before anything is written: while he hasn't signed, selfsignamount is already the day
    // that he is about to take, so it can be stored as it is.
    const msg::DLeagueSign before = calendarOf(world, player, *league);
    if (before.hassign()) return client.refuse("You have signed in today.");

    saved::Membership& membership = *player.MutableExtension(saved::membership);
    membership.set_dayssigned(before.selfsignamount());
    membership.set_signday(dayOf(world));
    saved::LeagueState& state = stateOf(world, *league);
    // The old day has to be compared before set_signday overwrites it; otherwise the first signer
    // would add to yesterday's count.
    state.set_signers(state.signday() == dayOf(world) ? state.signers() + 1 : 1);
    state.set_signday(dayOf(world));
    contribute(world, player, kContribution);
    // The day is a position in the table and not a key: day 1 takes the first row, whatever its
    // number.
    give(client, player, kDays, std::next(days.begin(), before.selfsignamount() - 1)->first);

    // The league's count is in everybody's calendar, so each member who is connected is told. The
    // signer gets no separate answer.
    for (const saved::Player* member : membersOf(world, league->id()))
        if (Client* game = world.clientOf(member->human().id())) tellCalendar(*game, *member, *league);
}

void takeBox(Client& client, saved::Player& player, const msg::CSObatainLeagueSign& request)
{
    World& world = client.world;
    const msg::DLeague* league = leagueAsMember(client);
    if (!league) return;
    if (!world.tables.has(kBoxes, request.sn())) return client.refuse("There is no such box.");
    const msg::DLeagueSign sign = calendarOf(world, player, *league);
    if (std::ranges::count(sign.signrewardrecord(), request.sn())) return client.refuse("You have taken this box today.");
    if (sign.leaguesignamount() < field(world.tables, kBoxes, request.sn(), "needPeople"))
        return client.refuse("Too few members have signed in today.");

    // The calendar's list replaces the saved one before the new box is added. On a new day it is
    // empty, which drops the old boxes before set_boxday makes the list count for today.
    saved::Membership& membership = *player.MutableExtension(saved::membership);
    *membership.mutable_boxes() = sign.signrewardrecord();
    membership.add_boxes(request.sn());
    membership.set_boxday(dayOf(world));
    world.players.changed();
    give(client, player, kBoxes, request.sn());
    tellCalendar(client, player, *league);
}

void sendCalendar(Client& client, saved::Player& player, const msg::CSGetLeagueSign&)
{
    const msg::DLeague* league = leagueAsMember(client);
    if (!league) return;
    msg::SCGetLeagueSign answer;
    *answer.mutable_sign() = calendarOf(client.world, player, *league);
    client.send(answer);
}

void beginDay(Client& client, saved::Player& player)
{
    if (const msg::DLeague* league = leagueOf(client.world, player)) tellCalendar(client, player, *league);
}

const AtMidnight nextDay{&beginDay};
const Replies signing{&signIn, &takeBox, &sendCalendar};

} // namespace

msg::DLeagueSign calendarOf(World& world, const saved::Player& member, const msg::DLeague& league)
{
    const saved::Membership& membership = member.GetExtension(saved::membership);
    const auto days = static_cast<int>(world.tables.rows(kDays).size());
    msg::DLeagueSign sign;
    sign.set_hassign(hasSigned(world, membership));
    // After signing it is the stored count, before it the day that is open now. With 7 rows a
    // stored 3 gives 4, and a stored 7 gives 7 % 7 + 1 = 1. std::max avoids a division by zero
    // when the table is empty.
    sign.set_selfsignamount(sign.hassign() ? membership.dayssigned() : membership.dayssigned() % std::max(days, 1) + 1);
    sign.set_selfsigntotalamount(days);
    sign.set_leaguesignamount(signersOf(world, league));
    if (membership.boxday() == dayOf(world)) *sign.mutable_signrewardrecord() = membership.boxes();
    sign.set_needrefreshrecord(true);
    return sign;
}

} // namespace server
