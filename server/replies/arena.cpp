// The classic arena. The server picks the opponent; a victory brings cups and a defeat costs some, and the cups say in
// which tier a player stands. Who has fought in a season gets the boxes of his rank in that tier when the arena closes.
#include "server/Achievements.h"
#include "server/Bag.h"
#include "server/Calendar.h"
#include "server/Functions.h"
#include "server/Purse.h"
#include "server/arena/Bouts.h"
#include "server/chat/Chat.h"

#include <arena.pb.h>
#include <session.pb.h>

namespace server {

namespace {

constexpr const char* kTiers = "ConfArenaList";
constexpr const char* kBoxes = "ConfArenaBox";
constexpr int kFreeTries = 5, kMostBought = 3;
constexpr int64_t kRest = 5 * kMinute;
constexpr int kRestPrice = 10;
constexpr int kFirstCups = 150; // and one for each of his medals
constexpr int kCupsPerStar = 10, kCupsOfDefeat = 15, kCupsOfDefence = 5;
constexpr size_t kListed = 100, kCandidates = 4;

struct Box {
    int diamonds, item, count;
};
// By "boxSn", from 1.
// clang-format off
constexpr Box kContents[] = {
    // diamonds, item, count
    {10,         10001, 2},
    {20,         10003, 3},
    {35,         20002, 2},
    {55,         40001, 4},
    {80,         20003, 1},
    {120,        40002, 2},
};
// clang-format on

// The neighbours are always in it.
bool takesPart(const saved::Player& player) { return isNeighbour(player) || player.HasExtension(saved::classicArena); }

int cupsOf(const saved::Player& player)
{
    const saved::ClassicArena& record = player.GetExtension(saved::classicArena);
    return record.has_cups() ? record.cups() : kFirstCups + player.human().medals();
}

// Answers the change that was made: nobody has less than none.
int addCups(saved::Player& player, int change)
{
    const int before = cupsOf(player);
    saved::ClassicArena& record = *player.MutableExtension(saved::classicArena);
    record.set_cups(std::max(0, before + change));
    record.set_mostcups(std::max(record.mostcups(), record.cups()));
    return record.cups() - before;
}

// 0 below the first.
int tierOf(World& world, const saved::Player& player)
{
    int tier = 0;
    for (const auto& [sn, place] : world.tables.rows(kTiers))
        if (cupsOf(player) >= world.tables.number(kTiers, sn, "cupMin")) tier = sn;
    return tier;
}

// Those of his tier, the best first.
std::vector<saved::Player*> rivalsOf(World& world, const saved::Player& player)
{
    std::vector<saved::Player*> rivals = playersOn(world, player.serverid());
    const int tier = tierOf(world, player);
    std::erase_if(rivals, [&](const saved::Player* other) { return !takesPart(*other) || tierOf(world, *other) != tier; });
    std::ranges::stable_sort(rivals, std::greater{}, [](const saved::Player* rival) { return cupsOf(*rival); });
    return rivals;
}

// Who may fight nobody has nothing to pay for.
bool hasTier(Client& client, const saved::Player& player)
{
    if (tierOf(client.world, player) > 0) return true;
    client.refuse("You have too few cups.");
    return false;
}

int rankOf(World& world, const saved::Player& player)
{
    const std::vector<saved::Player*> rivals = rivalsOf(world, player);
    return static_cast<int>(std::ranges::find(rivals, &player) - rivals.begin()) + 1;
}

// ---- Seasons

// Of the last season, for who has fought in it.
void awardBoxes(World& world, saved::Player& player)
{
    const saved::ClassicArena& record = player.GetExtension(saved::classicArena);
    if (!record.fought() || record.season() == seasonOf(world)) return;
    player.MutableExtension(saved::classicArena)->clear_fought();
    const int tier = tierOf(world, player), rank = rankOf(world, player);
    for (const auto& [sn, place] : world.tables.rows(kBoxes)) {
        const auto of = [&, row = sn](const char* name) { return field(world.tables, kBoxes, row, name); };
        if (of("ArenaSn") != tier || rank < of("rankMin") || rank > of("rankMax")) continue;
        for (int i = 0; i < of("boxNum"); ++i) player.MutableExtension(saved::classicArena)->add_boxes(of("boxSn"));
    }
}

// As of now. A newcomer is welcomed with the smallest box; a new season lifts who has fallen below the first tier.
saved::ClassicArena& recordOf(World& world, saved::Player& player)
{
    saved::ClassicArena& record = *player.MutableExtension(saved::classicArena);
    ofToday(world, *record.mutable_tries());
    if (record.has_season() && record.season() == seasonOf(world)) return record;
    if (!record.has_season()) record.add_boxes(1);
    // The first who looks in after the closing ends the season for all: nobody's cups have changed since.
    for (saved::Player& each : *world.players.world().mutable_players()) awardBoxes(world, each);
    addCups(player, std::max(0, field(world.tables, kTiers, 1, "cupMin") - cupsOf(player)));
    record.set_season(seasonOf(world));
    world.players.changed();
    return record;
}

// ---- The panel

int restSeconds(World& world, const saved::ClassicArena& record)
{
    return static_cast<int>((std::max<int64_t>(0, record.restsuntil() - world.now()) + kSecond - 1) / kSecond);
}

// The mark on the war room's button.
void sendMark(Client& client, const saved::ClassicArena& record)
{
    constexpr int kArena = 6;
    client.mark(kArena, record.boxes_size());
}

void sendPanel(Client& client, saved::Player& player)
{
    World& world = client.world;
    saved::ClassicArena& record = recordOf(world, player);
    record.set_toldinhour(world.now() / kHour);
    msg::SCOpenArenaPanel panel;
    panel.set_rank(rankOf(world, player));
    panel.set_score(record.cups());
    panel.set_arenasn(tierOf(world, player));
    panel.set_boxid(record.boxes().empty() ? 0 : record.boxes(0));
    panel.set_boxnum(record.boxes_size());
    panel.set_challengetimes(record.tries().used());
    panel.set_leftchallengetimes(triesLeft(record.tries(), kFreeTries));
    panel.set_freechallengetimes(kFreeTries);
    panel.set_buychallengetimes(record.tries().bought());
    panel.set_buychallengetimesmax(kMostBought);
    panel.set_buychallengetimescost(static_cast<int>(priceOfTry(world, record.tries())));
    panel.set_challengecdlefttime(restSeconds(world, record));
    panel.set_challengecdclearcost(kRestPrice);
    panel.set_seasonstate(areArenasOpen(world));
    client.send(panel);
    sendMark(client, record);
}

void open(Client& client, saved::Player& player, const msg::CSOpenArenaPanel&)
{
    World& world = client.world;
    if (!mayUse(client, GameFunction::ClassicArena)) return;
    sendPanel(client, player);
    saved::ClassicArena& record = recordOf(world, player);
    const int tier = tierOf(world, player), known = record.knowntier();
    if (tier <= known) return;
    record.set_knowntier(tier);
    world.players.changed();
    if (known > 0) proclaim(world, player, "has risen to the " + world.tables.text(kTiers, tier, "arenaName") + " tier of the arena.");
}

void greet(Client& client, saved::Player& player)
{
    if (player.HasExtension(saved::classicArena)) sendPanel(client, player);
}

// Days, seasons and opening hours all begin on the hour, also for a panel that stays open.
void followClock(Client& client, saved::Player& player)
{
    if (player.GetExtension(saved::classicArena).toldinhour() != client.world.now() / kHour) greet(client, player);
}

// The game asks also when it knows that there is none, and has said so itself.
void openBox(Client& client, saved::Player& player, const msg::CSGetBoxReward&)
{
    if (!mayUse(client, GameFunction::ClassicArena)) return;
    auto& boxes = *recordOf(client.world, player).mutable_boxes();
    if (!boxes.empty()) {
        const Box& box = kContents[std::clamp<int64_t>(boxes[0], 1, std::ssize(kContents)) - 1];
        boxes.erase(boxes.begin());
        Purse(client).add(Diamond, box.diamonds);
        giveItems(client, player, box.item, box.count);
        tellItems(client, box.item, box.count, box.diamonds);
    }
    sendPanel(client, player);
}

void buyTry(Client& client, saved::Player& player, const msg::CSBuyChallengeTimes&)
{
    if (!mayUse(client, GameFunction::ClassicArena) || !hasTier(client, player)) return;
    saved::Tries& tries = *recordOf(client.world, player).mutable_tries();
    if (tries.bought() >= kMostBought) return client.refuse("You can't buy any more challenges today.");
    if (!Purse(client).payDiamonds(priceOfTry(client.world, tries))) return;
    tries.set_bought(tries.bought() + 1);
    msg::SCBuyChallengeTimes bought;
    bought.set_leftchallengetimes(triesLeft(tries, kFreeTries));
    bought.set_buychallengetimes(tries.bought());
    bought.set_buychallengetimescost(static_cast<int>(priceOfTry(client.world, tries)));
    client.send(bought);
}

// A rest that is over costs nothing.
void endRest(Client& client, saved::Player& player, const msg::CSClearChallengeCd&)
{
    if (!mayUse(client, GameFunction::ClassicArena)) return;
    saved::ClassicArena& record = recordOf(client.world, player);
    if (restSeconds(client.world, record) > 0 && !(hasTier(client, player) && Purse(client).payDiamonds(kRestPrice))) return;
    record.clear_restsuntil();
    msg::SCClearChallengeCd cleared;
    cleared.set_challengecdlefttime(0);
    client.send(cleared);
}

// ---- Fights

// The few who are nearest to him take turns: in headquarters, a higher one only when there is no other, and then in cups.
saved::Player* opponentOf(World& world, const saved::Player& player, int turn)
{
    std::vector<saved::Player*> others = playersOn(world, player.serverid());
    std::erase_if(others, [&](const saved::Player* other) { return other == &player || !takesPart(*other); });
    if (others.empty()) return nullptr;
    const int own = headquartersOf(world, player);
    std::ranges::stable_sort(others, std::less{}, [&](const saved::Player* other) {
        const int lead = own - headquartersOf(world, *other);
        return std::tuple(lead < 0, std::max(std::abs(lead), 1), std::abs(cupsOf(*other) - cupsOf(player)));
    });
    return others[static_cast<size_t>(turn) % std::min(others.size(), kCandidates)];
}

// The defender loses half of what the attacker wins.
void settle(Client& client, saved::Player& attacker, saved::Player& defender, saved::Bout bout, msg::SCBattleResult& result)
{
    saved::ClassicArena& record = recordOf(client.world, attacker);
    bout.set_gain(addCups(attacker, bout.won() ? kCupsPerStar * bout.stars() : -kCupsOfDefeat));
    remember(*record.mutable_bouts(), bout);
    record.set_fought(true);
    record.set_restsuntil(client.world.now() + kRest);
    result.set_battlepoint(bout.gain());
    countFeat(client, attacker, Feat::ArenaFights, 1);

    const int change = addCups(defender, bout.won() ? -bout.gain() / 2 : kCupsOfDefence);
    if (!isNeighbour(defender))
        remember(*defender.MutableExtension(saved::classicArena)->mutable_bouts(), asDefended(bout, attacker.human().id(), change));
    sendPanel(client, attacker);
    if (Client* other = client.world.clientOf(defender.human().id())) sendPanel(*other, defender);
}

// Try and rest are taken at once: who leaves the battle does not get them back.
void match(Client& client, saved::Player& player, const msg::CSArenaMatchPlayer&)
{
    World& world = client.world;
    if (!mayUse(client, GameFunction::ClassicArena)) return;
    saved::ClassicArena& record = recordOf(world, player);
    if (!mayChallenge(client, record.tries(), kFreeTries)) return;
    if (restSeconds(world, record) > 0) return client.refuse("Your troops are still resting.");
    if (!hasTier(client, player)) return;
    saved::Player* opponent = opponentOf(world, player, record.matches());
    if (!opponent) return client.refuse("Nobody is there to fight.");
    if (!beginBout(client, *opponent, &settle)) return;
    record.set_matches(record.matches() + 1);
    record.mutable_tries()->set_used(record.tries().used() + 1);
    record.set_restsuntil(world.now() + kRest);
    sendPanel(client, player);
}

// ---- Lists

void sendRanking(Client& client, saved::Player& player, const msg::CSArenaRankList&)
{
    if (!mayUse(client, GameFunction::ClassicArena)) return;
    msg::SCArenaRankList list;
    list.set_bestscore(recordOf(client.world, player).mostcups());
    list.set_arenasn(tierOf(client.world, player));
    std::vector<saved::Player*> rivals = rivalsOf(client.world, player);
    rivals.resize(std::min(rivals.size(), kListed));
    for (const saved::Player* rival : rivals) {
        const msg::DHuman& human = rival->human();
        msg::DArenaRankPlayer& line = *list.add_players();
        line.set_id(human.id());
        line.set_name(human.name());
        line.set_unionname(human.unionname());
        line.set_level(human.level());
        line.set_icon(human.imageid());
        line.set_medals(human.medals());
        line.set_score(cupsOf(*rival));
        line.set_locale(human.localetype());
        line.set_titlesn(human.titlesn());
    }
    client.send(list);
}

void sendReports(Client& client, saved::Player& player, const msg::CSArenaLogList&)
{
    msg::SCArenaLogList list;
    report(client.world, player.GetExtension(saved::classicArena).bouts(), *list.mutable_logs());
    client.send(list);
}

const AtLogin greeting{&greet};
const Replies arena{&open, &followClock, &openBox, &buyTry, &endRest, &match, &sendRanking, &sendReports};

} // namespace

} // namespace server
