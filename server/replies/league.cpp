// Leagues: founding one, the player's own, and the list of all.
#include "server/Purse.h"

#include <account.pb.h>
#include <league.pb.h>

#include <algorithm>

namespace server {

namespace {

constexpr int kHead = 1, kMostMembers = 30;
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

    msg::DLeague& league = *world.players.world().add_leagues();
    league.set_id(world.players.newId());
    league.set_name(request.name());
    league.set_description(request.description());
    league.set_jointype(request.jointype());
    league.set_needmedal(request.needmedal());
    league.set_needlevel(request.needlevel());
    league.set_flag(request.flag());
    league.set_membertotalamount(kMostMembers);

    msg::SCHumanInfoChange told;
    told.mutable_human()->set_unionid(league.id());
    told.mutable_human()->set_unionname(league.name());
    told.mutable_human()->set_unionrole(kHead);
    player.mutable_human()->MergeFrom(told.human());
    world.players.changed();
    client.send(told);
}

std::vector<const msg::DHuman*> membersOf(World& world, const msg::DLeague& league)
{
    std::vector<const msg::DHuman*> members;
    for (const saved::Player& player : world.players.world().players())
        if (player.human().unionid() == league.id()) members.push_back(&player.human());
    return members;
}

msg::DLeague counted(World& world, msg::DLeague league)
{
    league.set_memberamount(static_cast<int>(membersOf(world, league).size()));
    return league;
}

// Without a league the answer is empty.
void sendOwn(Client& client, saved::Player& player, const msg::CSInitLeagueInfo&)
{
    msg::SCInitLeagueInfo info;
    for (const msg::DLeague& league : client.world.players.world().leagues()) {
        if (league.id() != player.human().unionid()) continue;
        *info.mutable_leagueinfo() = counted(client.world, league);
        for (const msg::DHuman* human : membersOf(client.world, league)) {
            msg::DLeagueMember& member = *info.add_leaguemembersinfo();
            member.set_id(human->id());
            member.set_name(human->name());
            member.set_level(human->level());
            member.set_medal(human->medals());
            member.set_imageid(human->imageid());
            member.set_role(human->unionrole());
            member.set_online(human->id() == client.playerId);
        }
    }
    client.send(info);
}

void recommend(Client& client, saved::Player&, const msg::CSPushLeague&)
{
    msg::SCPushLeague list;
    for (const msg::DLeague& league : client.world.players.world().leagues()) *list.add_leagueinfo() = counted(client.world, league);
    client.send(list);
}

const Replies league{&create, &sendOwn, &recommend};

} // namespace

} // namespace server
