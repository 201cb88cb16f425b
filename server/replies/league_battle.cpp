// League battles. A league fights one a day, against the league that is nearest to it in strength; it is joined half-way,
// when a member wants it to begin. Every battle that a member wins counts, and neighbours win theirs at a steady pace.
// The winners share the prize.
#include "server/Achievements.h"
#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/Purse.h"
#include "server/chat/Mail.h"
#include "server/league/Leagues.h"

#include <kept/league_life.pb.h>
#include <league_battle.pb.h>

#include <algorithm>

namespace server {

namespace {

using Battle = saved::LeagueBattle;

enum Constant { BattleHours = 104, LeastHours = 110, AttackersLead = 111, DefendersLead = 112 };
constexpr const char* kTargets = "ConfBattleTarget";
constexpr int kRunning = 1, kExploitsOfAVictory = 10, kPrizeGold = 60'000, kPrizeCrystal = 1'200, kParade = 30002;

auto& battles(World& world) { return *world.players.world().MutableRepeatedExtension(saved::leagueBattles); }
int64_t lengthOf(World& world) { return constantOf(world.tables, BattleHours) * kHour; }
int64_t timeLeft(World& world, const Battle& battle) { return std::max<int64_t>(0, battle.began() + lengthOf(world) - world.now()); }

bool isPast(World& world, const Battle& battle) { return battle.has_report() && world.now() - battle.began() >= kDay; }

Battle* todaysBattle(World& world, int64_t league)
{
    for (Battle& battle : battles(world))
        if ((battle.attacker() == league || battle.defender() == league) && !isPast(world, battle)) return &battle;
    return nullptr;
}

int countedFor(const Battle& battle, int64_t id) { return battle.victories().contains(id) ? battle.victories().at(id) : 0; }

// A neighbour needs from twenty minutes to two hours for one.
int victoriesOf(World& world, const Battle& battle, const saved::Player& member)
{
    const int64_t id = member.human().id(), each = (1 + (id + battle.id()) % 6) * 20 * kMinute;
    const int64_t fought = isNeighbour(member) ? lengthOf(world) - timeLeft(world, battle) : 0;
    return countedFor(battle, id) + static_cast<int>(fought / each);
}

msg::DLeagueBattle sideOf(World& world, const Battle& battle, int64_t leagueId)
{
    const msg::DLeague* league = findLeague(world, leagueId);
    msg::DLeagueBattle side;
    side.set_id(leagueId);
    side.set_name(league ? league->name() : "Dissolved league");
    side.set_flag(league ? league->flag() : 0);
    int victories = countedFor(battle, leagueId);
    for (const saved::Player* player : membersOf(world, leagueId)) {
        msg::DLeagueBattleParticipateMember& member = *side.add_members();
        member.set_id(player->human().id());
        member.set_leagueid(leagueId);
        member.set_name(player->human().name());
        member.set_role(player->human().unionrole());
        member.set_occupyamount(victoriesOf(world, battle, *player));
        member.set_exploits(member.occupyamount() * kExploitsOfAVictory);
        victories += member.occupyamount();
    }
    side.set_exploits(victories * kExploitsOfAVictory);
    for (const auto& [sn, row] : world.tables.rows(kTargets)) {
        if (victories < field(world.tables, kTargets, sn, "targetSn")) continue;
        side.add_completetasks(sn);
        side.set_exploits(side.exploits() + field(world.tables, kTargets, sn, "targetPoint"));
    }
    return side;
}

// For the running battle and for its report.
template <class Message>
Message standing(World& world, const Battle& battle)
{
    Message message;
    message.set_id(battle.id());
    message.set_gold(kPrizeGold);
    message.set_crystal(kPrizeCrystal);
    message.set_restype(Gold);
    *message.mutable_attacker() = sideOf(world, battle, battle.attacker());
    *message.mutable_defender() = sideOf(world, battle, battle.defender());
    return message;
}

msg::SCLeagueBattleBattleReport reportFor(const Battle& battle, int64_t league)
{
    msg::SCLeagueBattleBattleReport report;
    report.ParseFromString(battle.report());
    if (league == battle.defender()) report.set_win(!report.win());
    return report;
}

msg::SCLeagueBattleEnd endOf(const msg::SCLeagueBattleBattleReport& report)
{
    msg::SCLeagueBattleEnd end;
    end.set_id(report.id());
    end.set_win(report.win());
    end.set_honor(report.honor());
    end.set_attackerid(report.attacker().id());
    end.set_attackername(report.attacker().name());
    end.set_attackerflag(report.attacker().flag());
    end.set_attackerexploits(report.attacker().exploits());
    end.set_defenderid(report.defender().id());
    end.set_defendername(report.defender().name());
    end.set_defenderflag(report.defender().flag());
    end.set_defenderexploits(report.defender().exploits());
    return end;
}

void tellOutcome(World& world, int64_t league, bool won)
{
    const std::vector<saved::Player*> members = membersOf(world, league);
    const auto share = [&](int prize) { return prize / static_cast<int>(members.size()); };
    for (saved::Player* member : members) {
        if (won)
            sendSystemMail(world, *member, "League battle won", "Your league has won its battle. This is your share of the prize.",
                           {currencyBonus(Gold, share(kPrizeGold)), currencyBonus(Crystal, share(kPrizeCrystal)), itemBonus(kParade, 1)});
        else sendSystemMail(world, *member, "League battle lost", "Your league has lost its battle. It can fight again tomorrow.");
    }
}

// A draw is the defender's.
void finish(World& world, Battle& battle)
{
    auto report = standing<msg::SCLeagueBattleBattleReport>(world, battle);
    report.set_win(report.attacker().exploits() > report.defender().exploits());
    report.set_honor(0);
    report.set_reporttime(world.now());
    battle.set_report(report.SerializeAsString());
    for (const int64_t id : {battle.attacker(), battle.defender()}) {
        const msg::SCLeagueBattleBattleReport own = reportFor(battle, id);
        tellMembers(world, id, endOf(own));
        tellOutcome(world, id, own.win());
    }
    world.players.changed();
}

// The main screen counts it down, and nobody leaves a league that fights.
msg::SCLeagueBattleStatus statusOf(World& world, const Battle& battle)
{
    msg::SCLeagueBattleStatus status;
    status.set_state(kRunning);
    status.set_statelefttime(timeLeft(world, battle));
    return status;
}

void greet(Client& client, saved::Player& player)
{
    const Battle* battle = todaysBattle(client.world, player.human().unionid());
    if (battle && !battle->has_report()) client.send(statusOf(client.world, *battle));
}

// What a member has won stays with the league that he won it for; in the next he begins anew.
void followMembers(World& world, const LeagueNews& news)
{
    Battle* battle = news.hasCome() || news.hasGone() ? todaysBattle(world, news.leagueId) : nullptr;
    if (!battle || battle->has_report()) return;
    const int won = victoriesOf(world, *battle, news.player);
    auto& victories = *battle->mutable_victories();
    if (news.hasGone()) victories[news.leagueId] += won;
    victories[news.player.human().id()] -= won;
    world.players.changed();
    if (Client* client = news.hasCome() ? world.clientOf(news.player.human().id()) : nullptr) greet(*client, news.player);
}

// Null when every other league has had its battle today.
Battle* begin(World& world, const saved::Player& member, const msg::DLeague& league)
{
    std::vector<msg::DLeague*> rivals = leaguesOn(world, member.serverid());
    std::erase_if(rivals, [&](const msg::DLeague* other) { return other == &league || todaysBattle(world, other->id()); });
    if (rivals.empty()) return nullptr;
    const int64_t medals = cardOf(world, league).medal();
    const auto distance = [&](const msg::DLeague* other) { return std::abs(cardOf(world, *other).medal() - medals); };
    const auto past = std::ranges::remove_if(battles(world), [&](const Battle& old) { return isPast(world, old); });
    battles(world).erase(past.begin(), past.end());

    Battle& battle = *battles(world).Add();
    battle.set_id(world.players.newId());
    battle.set_attacker(league.id());
    battle.set_defender(std::ranges::min(rivals, {}, distance)->id());
    battle.set_began(world.now() - lengthOf(world) / 2);
    world.players.changed();
    for (const int64_t id : {battle.attacker(), battle.defender()}) tellMembers(world, id, statusOf(world, battle));
    return &battle;
}

void enter(Client& client, saved::Player&, const msg::CSEnterLeagueBattle&)
{
    World& world = client.world;
    const msg::DLeague* league = leagueAsMember(client);
    if (!league) return;
    const Battle* battle = todaysBattle(world, league->id());
    if (!battle) {
        msg::SCLeagueBattleNotOpened none;
        none.set_lefttime(0);
        return client.send(none);
    }
    if (battle->has_report()) return client.send(reportFor(*battle, league->id()));
    auto running = standing<msg::SCLeagueBattle>(world, *battle);
    running.set_state(kRunning);
    running.set_lefttime(timeLeft(world, *battle));
    client.send(running);
}

void start(Client& client, saved::Player& player, const msg::CSStartLeagueBattle&)
{
    const msg::DLeague* league = leagueAsMember(client);
    if (!league) return;
    if (!todaysBattle(client.world, league->id()) && !begin(client.world, player, *league))
        return client.refuse("No league is free to fight yours today.");
    enter(client, player, {});
}

// Who has won is the server's to say: an officer only asks for the end.
void announce(Client& client, saved::Player&, const msg::CSLeagueBattleDirectAnnounced& request)
{
    World& world = client.world;
    const msg::DLeague* league = leagueAsOfficer(client);
    if (!league) return;
    Battle* battle = todaysBattle(world, league->id());
    if (!battle || battle->has_report()) return client.refuse("Your league is in no battle.");
    const int lead = sideOf(world, *battle, battle->attacker()).exploits() - sideOf(world, *battle, battle->defender()).exploits();
    const int64_t hoursGone = constantOf(world.tables, BattleHours) - timeLeft(world, *battle) / kHour;
    const bool clear = lead > 0 ? lead >= constantOf(world.tables, AttackersLead) && hoursGone >= constantOf(world.tables, LeastHours)
                                : -lead >= constantOf(world.tables, DefendersLead);
    if (!clear || request.win() != ((lead > 0) == (league->id() == battle->attacker())))
        return client.refuse("The battle is not decided yet.");
    finish(world, *battle);
    client.send(reportFor(*battle, league->id()));
}

void countVictory(Client& client, saved::Player& player, Feat feat, int64_t times)
{
    Battle* battle = feat == Feat::BattlesWon ? todaysBattle(client.world, player.human().unionid()) : nullptr;
    if (!battle || battle->has_report()) return;
    (*battle->mutable_victories())[player.human().id()] += static_cast<int>(times);
    client.world.players.changed();
}

void endWhenDue(Client& client, saved::Player&)
{
    for (Battle& battle : battles(client.world))
        if (!battle.has_report() && timeLeft(client.world, battle) == 0) finish(client.world, battle);
}

const AtFeat counting{&countVictory};
const AtLogin greeting{&greet};
const AtLeagueNews following{&followMembers};
const Replies leagueBattles{&enter, &start, &announce, &endWhenDue};

} // namespace

} // namespace server
