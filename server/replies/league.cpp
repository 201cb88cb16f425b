// Leagues: founding one, the player's own, and the list of all.
#include "server/Purse.h"
#include "server/league/Leagues.h"

#include <account.pb.h>
#include <league.pb.h>

#include <algorithm>

namespace server {

namespace {

constexpr size_t kLongestName = 24, kLongestDescription = 400;

// Why the league cannot be founded; empty when it can.
std::string obstacle(World& world, const saved::Player& player, const msg::CSCreateLeague& request)
{
    const auto& leagues = world.players.world().leagues();
    if (player.human().unionid() != 0) return "You are in a league already.";
    if (request.name().empty() || request.name().size() > kLongestName ||
        std::any_of(leagues.begin(), leagues.end(), [&](const msg::DLeague& other) { return other.name() == request.name(); }))
        return "This name is not free.";
    if (request.description().size() > kLongestDescription) return "The description is too long.";
    if (!world.tables.has("ConfUnionFlag", request.flag())) return "There is no such flag.";
    return {};
}

void create(Client& client, saved::Player& player, const msg::CSCreateLeague& request)
{
    constexpr const char* kPrice = "ConfCreateGuild";
    World& world = client.world;
    if (const std::string reason = obstacle(world, player, request); !reason.empty()) return client.refuse(reason);
    const Price price{static_cast<int>(world.tables.number(kPrice, 1, "resourceType")), world.tables.number(kPrice, 1, "resourceNum")};
    if (!Purse(client).pay({price}, 0, {})) return;

    msg::DLeague league;
    league.set_name(request.name());
    league.set_description(request.description());
    league.set_jointype(request.jointype());
    league.set_needmedal(request.needmedal());
    league.set_needlevel(request.needlevel());
    league.set_flag(request.flag());
    foundLeague(world, player, league);
}

// Without a league the answer is empty.
void sendOwn(Client& client, saved::Player& player, const msg::CSInitLeagueInfo&)
{
    msg::SCInitLeagueInfo info;
    if (const msg::DLeague* league = leagueOf(client.world, player)) {
        *info.mutable_leagueinfo() = cardOf(client.world, *league);
        for (const saved::Player* member : membersOf(client.world, league->id()))
            *info.add_leaguemembersinfo() = memberCardOf(client.world, *member);
    }
    client.send(info);
}

void recommend(Client& client, saved::Player&, const msg::CSPushLeague&)
{
    msg::SCPushLeague list;
    for (const msg::DLeague& league : client.world.players.world().leagues()) *list.add_leagueinfo() = cardOf(client.world, league);
    client.send(list);
}

const Replies league{&create, &sendOwn, &recommend};

} // namespace

} // namespace server
