/*
 * Applies the rules that both arenas share on top of ordinary battles. A caller first passes a
 * player's tries through ofToday(), then asks mayChallenge(), then starts the fight with
 * beginBout(). Tries are only counted here; spending or buying one is left to the caller. Once the
 * battle has an outcome, the callback given to beginBattle() completes the bout, pays the gold and
 * hands over to `decided`.
 */
#include "server/arena/Bouts.h"

#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/Purse.h"

namespace server {

namespace {

constexpr int kOpeningHour = 1701, kClosingHour = 1702; // rows of the constants
constexpr int kHours = 24;
constexpr int kGoldPerStar = 400;

} // namespace

// The same hour twice means all day.
bool areArenasOpen(World& world)
{
    const int64_t opening = constantOf(world.tables, kOpeningHour);
    // Adding kHours keeps the remainder from going below zero: opening at 20 and closing at 2
    // gives (2 - 20 + 24) % 24 = 6 hours.
    const auto sinceOpening = [opening](int64_t hour) { return (hour - opening + kHours) % kHours; };
    const int64_t hours = sinceOpening(constantOf(world.tables, kClosingHour));
    return hours == 0 || sinceOpening(world.now() / kHour) < hours;
}

// Taking the closing hour off first makes the number step up at closing time instead of at
// midnight.
int64_t seasonOf(World& world) { return (world.now() - constantOf(world.tables, kClosingHour) * kHour) / kDay; }

saved::Tries& ofToday(World& world, saved::Tries& tries)
{
    if (tries.day() == dayOf(world)) return tries;
    // Bought tries are wiped along with the used ones, so they do not carry over.
    tries.Clear();
    tries.set_day(dayOf(world));
    world.players.changed();
    return tries;
}

int triesLeft(const saved::Tries& tries, int free) { return free + tries.bought() - tries.used(); }

int64_t priceOfTry(World& world, const saved::Tries& tries)
{
    // Rows count the purchases of a day from 1; from the thirtieth on the price stays that of row
    // 30.
    constexpr int kDearest = 30;
    return world.tables.number("ConfArenaCombatCost", std::min(tries.bought() + 1, kDearest), "needDiamond");
}

bool mayChallenge(Client& client, const saved::Tries& tries, int free)
{
    const char* reason = !areArenasOpen(client.world)  ? "The arena is closed now."
                         : triesLeft(tries, free) <= 0 ? "You have no challenges left today."
                                                       : nullptr;
    if (reason) client.refuse(reason);
    return !reason;
}

bool beginBout(Client& client, saved::Player& defender, Decided decided)
{
    msg::SCBattleInfo battle = newBattle(client.world, ArenaBattle);
    addAttacker(client.world, battle, *client.player());
    addDefender(client.world, battle, withBase(client.world, defender), Spoils::None);
    saved::Bout begun;
    begun.set_battleid(battle.battleid());
    begun.set_opponent(defender.human().id());
    begun.set_attacked(true);
    // Works on a copy of `begun`, and finds the opponent anew by id, because the locals and
    // references of this call may be gone by then.
    return beginBattle(client, battle, [=](Client& owner, saved::Player& attacker, const Outcome& outcome, msg::SCBattleResult& result) {
        saved::Bout bout = begun;
        bout.set_endedat(owner.world.now());
        bout.set_won(outcome.won);
        bout.set_stars(outcome.stars);
        bout.set_percent(outcome.percent);
        result.clear_actorresult();
        result.clear_superweaponresult();
        payReward(owner, Gold, kGoldPerStar * outcome.stars, result);
        if (saved::Player* opponent = owner.world.players.find(bout.opponent())) decided(owner, attacker, *opponent, bout, result);
    });
}

void remember(Bouts& bouts, const saved::Bout& bout)
{
    constexpr int kKept = 30;
    *bouts.Add() = bout;
    if (bouts.size() > kKept) bouts.erase(bouts.begin());
}

saved::Bout asDefended(saved::Bout bout, int64_t attacker, int gain)
{
    // Stars and percent stay those that the attacker reached.
    bout.set_opponent(attacker);
    bout.set_attacked(false);
    bout.set_won(!bout.won());
    bout.set_gain(gain);
    return bout;
}

} // namespace server
