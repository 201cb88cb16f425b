// The rankings of a game server, made when they are asked for, of its players and the neighbours.
#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/Profile.h"
#include "server/league/Leagues.h"

#include <kept/rankings.pb.h>
#include <rank.pb.h>
#include <session.pb.h>

#include <algorithm>
#include <numeric>

namespace server {

namespace {

enum RankType { Honour = 1, Leagues = 2, Levels = 3, Charm = 4 };
enum Trend { Stayed = 1, Rose = 2, Fell = 3 };
constexpr size_t kListed = 100;

using Ranked = std::vector<saved::Player*>;

int charmOf(const saved::Player& player)
{
    const auto& stars = player.forces().stars();
    return 10 * player.human().threestaramount() + 5 * player.human().defencewinamount() +
           3 * std::accumulate(stars.begin(), stars.end(), 0);
}

// Of two equals the older player comes first.
Ranked ranked(Client& client, RankType type)
{
    Ranked players = playersOn(client.world, client.serverId);
    std::ranges::stable_sort(players, std::greater{}, [type](const saved::Player* player) -> std::pair<int64_t, int64_t> {
        if (type == Levels) return {player->human().level(), player->human().expcur()};
        return {type == Honour ? player->human().medals() : charmOf(*player), 0};
    });
    return players;
}

saved::Standing& standingOf(Client& client, RankType type)
{
    saved::World& world = client.world.players.world();
    for (saved::Standing& standing : *world.MutableRepeatedExtension(saved::standings))
        if (standing.serverid() == client.serverId && standing.ranktype() == type) return standing;
    saved::Standing& standing = *world.AddExtension(saved::standings);
    standing.set_serverid(client.serverId);
    standing.set_ranktype(type);
    return standing;
}

void bringUpToDate(World& world, saved::Standing& standing, const Ranked& players)
{
    const int64_t today = dayOf(world);
    if (!players.empty() && standing.leader() != players.front()->human().id()) {
        standing.set_leader(players.front()->human().id());
        standing.set_ledsince(today);
        world.players.changed();
    }
    if (standing.has_day() && standing.day() == today) return;
    standing.set_day(today);
    standing.mutable_orderbefore()->Swap(standing.mutable_order());
    standing.clear_order();
    for (const saved::Player* player : players) standing.add_order(player->human().id());
    world.players.changed();
}

template <class Line>
void name(Line& line, const saved::Player& player)
{
    const msg::DHuman& human = player.human();
    line.set_id(human.id());
    line.set_name(human.name());
    line.set_icon(human.imageid());
    line.set_locale(human.localetype());
    line.set_viplevel(human.viplevel());
    line.set_unionid(human.unionid());
    line.set_unionname(human.unionname());
    line.set_titlesn(human.titlesn());
    line.set_glamour(charmOf(player));
}

template <class Message>
void sendPlayers(Client& client, RankType type, const Ranked& players)
{
    saved::Standing& standing = standingOf(client, type);
    bringUpToDate(client.world, standing, players);
    Message list;
    list.set_ranktype(type);
    list.set_refreshtime(client.world.now());
    for (size_t index = 0; index < std::min(players.size(), kListed); ++index) {
        const msg::DHuman& human = players[index]->human();
        const auto& order = standing.orderbefore().empty() ? standing.order() : standing.orderbefore();
        const auto before = std::ranges::find(order, human.id());
        const int risen = before == order.end() ? 0 : static_cast<int>(before - order.begin()) - static_cast<int>(index);
        msg::DRankPlayer& line = *list.add_players();
        name(line, *players[index]);
        line.set_level(human.level());
        line.set_expcur(human.expcur());
        line.set_medals(human.medals());
        line.set_upordown(risen == 0 ? Stayed : risen > 0 ? Rose : Fell);
        line.set_upordownrank(std::abs(risen));
        line.set_top1keeptime(index == 0 ? static_cast<int>(standing.day() - standing.ledsince()) + 1 : 0);
    }
    client.send(list);
}

// The game reads its own place in the ranking of honour from the player's record. It also changes when others fight.
void followPlace(Client& client, saved::Player& player)
{
    const int place = medalRankOf(client.world, player);
    if (place == player.human().medalrank()) return;
    player.mutable_human()->set_medalrank(place);
    client.world.players.changed();
    msg::SCHumanInfoChange told;
    told.mutable_human()->set_medalrank(place);
    client.send(told);
}

void sendCharm(Client& client)
{
    Ranked players = ranked(client, Charm);
    players.resize(std::min(players.size(), kListed));
    msg::SCPlayerGlamourRank list;
    for (const saved::Player* player : players) name(*list.add_leaguemembers(), *player);
    client.send(list);
}

// By the combat power of their members.
void sendLeagues(Client& client)
{
    std::vector<msg::DLeague> leagues;
    for (const msg::DLeague* league : leaguesOn(client.world, client.serverId)) leagues.push_back(cardOf(client.world, *league));
    std::ranges::stable_sort(leagues, std::greater{}, &msg::DLeague::powervalue);
    leagues.resize(std::min(leagues.size(), kListed));
    msg::SCLeagueRank list;
    for (const msg::DLeague& league : leagues) *list.add_leagues() = league;
    client.send(list);
}

void sendRanking(Client& client, saved::Player&, const msg::CSRank& request)
{
    switch (request.ranktype()) {
    case Honour: return sendPlayers<msg::SCPlayerRank>(client, Honour, ranked(client, Honour));
    case Leagues: return sendLeagues(client);
    case Levels: return sendPlayers<msg::SCPlayerLevelRank>(client, Levels, ranked(client, Levels));
    case Charm: return sendCharm(client);
    default: client.refuse("There is no such ranking.");
    }
}

const Replies rankings{&followPlace, &sendRanking};

} // namespace

} // namespace server
