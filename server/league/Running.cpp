// Founding a league, running it and leaving it. An officer has power only over those below him, and can raise them no
// higher than himself; a leader who gives his place away takes the other's.
#include "server/Calendar.h"
#include "server/Purse.h"
#include "server/Texts.h"
#include "server/league/OwnLeague.h"

#include <league.pb.h>

#include <algorithm>

namespace server {

namespace {

// Carries out what a player asks of his league: founding, settings, notices, roles, removal and
// impeachment. Each handler first settles the right and the conditions, refusing with a reason,
// and only then calls the functions that change the league, since those check no rights. Smaller
// role numbers rank higher, and the comparisons here depend on that. The lookups of members refuse
// by themselves, so after a null a handler just returns.
constexpr int kHighestNeedLevel = 99;
constexpr int64_t kAwayUntilImpeached = 7 * kDay;

// What founding and editing have in common.
template <class Request>
msg::DLeague settingsOf(const Request& request)
{
    // Name and id are left unset on purpose of use: create adds the name, and edit merges the rest
    // over an existing league.
    msg::DLeague settings;
    settings.set_description(request.description());
    settings.set_jointype(request.jointype());
    settings.set_needmedal(request.needmedal());
    settings.set_needlevel(request.needlevel());
    settings.set_flag(request.flag());
    return settings;
}

// Each is empty when all is well.
std::string faultOfSettings(World& world, const msg::DLeague& settings)
{
    if (!fits(world, settings.description(), LeagueConstant::DescriptionLength)) return "The description is too long.";
    if (!world.tables.has("ConfUnionFlag", settings.flag())) return "There is no such flag.";
    if (settings.jointype() != JoinRule::Open && settings.jointype() != JoinRule::ByApplication) return "There is no such way to join.";
    // A level from 0 to 99 passes; medals have no upper bound here.
    if (settings.needmedal() < 0 || settings.needlevel() < 0 || settings.needlevel() > kHighestNeedLevel) return "Nobody could meet this.";
    return {};
}

std::string obstacleTo(Client& client, const std::string& name)
{
    // The form of the name is checked before the search for its like, which covers only the
    // leagues this game server can meet.
    if (std::string fault = faultOfName(name, static_cast<size_t>(constantOf(client.world, LeagueConstant::NameLength))); !fault.empty())
        return fault;
    for (const msg::DLeague* other : leaguesOn(client.world, client.serverId))
        if (isSameName(other->name(), name)) return "This name is taken.";
    return {};
}

void create(Client& client, saved::Player& player, const msg::CSCreateLeague& request)
{
    constexpr const char* kPrice = "ConfCreateGuild";
    World& world = client.world;
    msg::DLeague card = settingsOf(request);
    // Tidied before it is checked, so that the name compared with the others is the one that is
    // kept.
    card.set_name(tidyName(request.name()));
    if (player.human().unionid() != 0) return client.refuse("You are in a league already.");
    // Both are worked out, and the first that is not empty is told: a fault of the name comes
    // before one of the settings.
    for (const std::string& fault : {obstacleTo(client, card.name()), faultOfSettings(world, card)})
        if (!fault.empty()) return client.refuse(fault);
    const Price price{field(world.tables, kPrice, 1, "resourceType"), world.tables.number(kPrice, 1, "resourceNum")};
    // Payment comes after the last check, so a refused request costs nothing, and the league is
    // founded only when it has succeeded.
    if (Purse(client).pay({price}, 0, {})) foundLeague(world, player, card);
}

void edit(Client& client, saved::Player&, const msg::CSEditLeague& request)
{
    World& world = client.world;
    msg::DLeague* league = leagueAsOfficer(client);
    if (!league) return;
    const msg::DLeague settings = settingsOf(request);
    if (const std::string fault = faultOfSettings(world, settings); !fault.empty()) return client.refuse(fault);
    // Merging leaves alone what settingsOf does not set, such as the name; assigning would wipe
    // it.
    league->MergeFrom(settings);
    world.players.changed();
    msg::SCLeagueInfoChange change;
    *change.mutable_leagueinfo() = cardOf(world, *league);
    tellMembers(world, league->id(), change);
}

void sendNotice(Client& client, saved::Player& player, const msg::CSSendNotice& request)
{
    const msg::DLeague* league = leagueAsOfficer(client);
    if (!league) return;
    if (isBlank(request.notice())) return client.refuse("The notice is empty.");
    if (!fits(client.world, request.notice(), LeagueConstant::NoticeLength)) return client.refuse("The notice is too long.");
    // The text is neither kept nor sent here: it goes out as news, to the functions named for it.
    spreadNews(client.world, {LeagueNews::Notice, league->id(), player, request.notice()});
}

void leave(Client& client, saved::Player& player, const msg::CSLeaveOut&)
{
    if (leagueAsMember(client)) leaveLeague(client.world, player);
}

// ---- Members

// Each is null after a refusal.
saved::Player* fellow(Client& client, const saved::Player& player, int64_t id)
{
    saved::Player* other = client.world.players.find(id);
    // He himself is ruled out, so nobody can remove, promote or impeach himself by his own id.
    if (other && other != &player && inSameLeague(player, *other)) return other;
    client.refuse("This is no other member of your league.");
    return nullptr;
}

saved::Player* subordinate(Client& client, const saved::Player& officer, int64_t id)
{
    saved::Player* member = leagueAsOfficer(client) ? fellow(client, officer, id) : nullptr;
    // A larger number is a lower rank: a Marshal (3) reaches roles 4 to 7, but no other Marshal
    // and no Deputy (2). A null passes through, as its refusal has been sent.
    if (!member || member->human().unionrole() > officer.human().unionrole()) return member;
    client.refuse("This member does not rank below you.");
    return nullptr;
}

bool hasSeat(World& world, const saved::Player& member, int role)
{
    // Counts who holds the role now. With two places, one holder leaves room and two do not; plain
    // members are not limited. The member himself is not among the holders, since changeRole has
    // turned away a role he already has.
    const auto holders = std::ranges::count(membersOf(world, member.human().unionid()), role, [](const saved::Player* other) {
        return other->human().unionrole();
    });
    return role == Role::Member || holders < world.tables.number("ConfUnionPost", role, "humanNumber");
}

void changeRole(Client& client, saved::Player& player, const msg::CSChangeRole& request)
{
    saved::Player* member = subordinate(client, player, request.targetid());
    if (!member) return;
    const int role = request.role();
    // He may give his own role or a lower one: a Deputy gives 2 to 7. As an officer's number is at
    // least 1, this also keeps out None.
    if (role < player.human().unionrole() || role > Role::Member) return client.refuse("This role is not yours to give.");
    if (role == member->human().unionrole()) return client.refuse("This member has this role already.");
    // Only a leader gets this far with this role. It must come before the count of places, because
    // his own place is the one being given.
    if (role == Role::Leader) return handOver(client.world, player, *member);
    if (!hasSeat(client.world, *member, role)) return client.refuse("All places of this role are taken.");
    setRole(client.world, *member, role);
}

void kick(Client& client, saved::Player& player, const msg::CSKickMember& request)
{
    saved::Player* member = subordinate(client, player, request.targetid());
    if (!member) return;
    // Passing the remover tells this from leaving by choice. The member is informed afterwards, by
    // notice or by mail.
    leaveLeague(client.world, *member, &player);
    inform(client.world, *member, "You have been removed from your league.");
}

void impeach(Client& client, saved::Player& player, const msg::CSImpeach& request)
{
    // No office is needed: any other member of the league may do it.
    saved::Player* leader = fellow(client, player, request.targetid());
    if (!leader) return;
    if (leader->human().unionrole() != Role::Leader) return client.refuse("Only the leader can be impeached.");
    // Seven full days are enough. A leader who is in the game has been away for 0 and cannot be
    // impeached.
    if (timeAway(client.world, *leader) < kAwayUntilImpeached) return client.refuse("A leader can be impeached after 7 days away.");
    // The one who asks becomes leader and the old leader takes his role: impeached by an Elite, he
    // is an Elite afterwards.
    handOver(client.world, *leader, player);
    msg::SCImpeach answer;
    answer.set_result(true);
    client.send(answer);
}

const Replies running{&create, &edit, &sendNotice, &leave, &changeRole, &kick, &impeach};

} // namespace

} // namespace server
