#include "server/league/Leagues.h"

#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/league/OwnLeague.h"

#include <kept/leagues.pb.h>
#include <league.pb.h>
#include <session.pb.h>

#include <algorithm>

namespace server {

namespace {

constexpr int kMostMembers = 30;
constexpr int64_t kWeek = 7 * kDay;

// The game takes its league's id, name and the player's role from his own record.
void setLeague(World& world, saved::Player& player, const msg::DLeague* league, int role)
{
    msg::SCHumanInfoChange told;
    if (const int64_t id = league ? league->id() : 0; id != player.human().unionid()) {
        told.mutable_human()->set_unionid(id);
        told.mutable_human()->set_unionname(league ? league->name() : "");
    }
    told.mutable_human()->set_unionrole(role);
    player.mutable_human()->MergeFrom(told.human());
    world.players.changed();
    if (Client* client = world.clientOf(player.human().id())) client->send(told);
}

template <class Record>
void eraseById(google::protobuf::RepeatedPtrField<Record>& records, int64_t id)
{
    records.erase(std::ranges::find(records, id, &Record::id));
}

void dissolve(World& world, int64_t leagueId, saved::Player& last)
{
    eraseById(*world.players.world().MutableRepeatedExtension(saved::leagueStates), leagueId);
    eraseById(*world.players.world().mutable_leagues(), leagueId);
    spreadNews(world, {LeagueNews::Dissolved, leagueId, last});
}

void tellChanged(World& world, const saved::Player& member)
{
    msg::SCLeagueInfoChange change;
    *change.add_modmembers() = memberCardOf(world, member);
    tellMembers(world, member.human().unionid(), change);
}

} // namespace

// ---- Finding

msg::DLeague* findLeague(World& world, int64_t id)
{
    auto& leagues = *world.players.world().mutable_leagues();
    const auto it = std::ranges::find(leagues, id, &msg::DLeague::id);
    return it == leagues.end() ? nullptr : &*it;
}

msg::DLeague* leagueOf(World& world, const saved::Player& player) { return findLeague(world, player.human().unionid()); }

std::vector<msg::DLeague*> leaguesOn(World& world, int serverId)
{
    std::vector<msg::DLeague*> found;
    for (msg::DLeague& league : *world.players.world().mutable_leagues())
        if (const int home = stateOf(world, league).serverid(); home == 0 || home == serverId) found.push_back(&league);
    return found;
}

std::vector<saved::Player*> membersOf(World& world, int64_t leagueId)
{
    std::vector<saved::Player*> members;
    for (saved::Player& player : *world.players.world().mutable_players())
        if (leagueId != 0 && player.human().unionid() == leagueId) members.push_back(&player);
    std::ranges::stable_sort(members, {}, [](const saved::Player* member) { return member->human().unionrole(); });
    return members;
}

saved::LeagueState& stateOf(World& world, const msg::DLeague& league)
{
    auto& states = *world.players.world().MutableRepeatedExtension(saved::leagueStates);
    const auto it = std::ranges::find(states, league.id(), &saved::LeagueState::id);
    if (it != states.end()) return *it;
    saved::LeagueState& state = *states.Add();
    state.set_id(league.id());
    return state;
}

bool isFull(World& world, const msg::DLeague& league) { return std::ssize(membersOf(world, league.id())) >= league.membertotalamount(); }

// ---- Rights

bool isOfficer(const saved::Player& player)
{
    const msg::DHuman& human = player.human();
    return human.unionid() != 0 && human.unionrole() >= Role::Leader && human.unionrole() <= Role::Marshal;
}

bool inSameLeague(const saved::Player& one, const saved::Player& other)
{
    return one.human().unionid() != 0 && one.human().unionid() == other.human().unionid();
}

msg::DLeague* leagueAsMember(Client& client)
{
    msg::DLeague* league = leagueOf(client.world, *client.player());
    if (!league) client.refuse("You are in no league.");
    return league;
}

msg::DLeague* leagueAsOfficer(Client& client)
{
    msg::DLeague* league = leagueAsMember(client);
    if (!league || isOfficer(*client.player())) return league;
    client.refuse("Only the league's officers may do this.");
    return nullptr;
}

// ---- As the games see them

msg::DLeague cardOf(World& world, const msg::DLeague& league)
{
    msg::DLeague card = league;
    const std::vector<saved::Player*> members = membersOf(world, league.id());
    int64_t power = 0, medals = 0;
    for (const saved::Player* member : members) {
        power += member->human().combatpower();
        medals += member->human().medals();
    }
    card.set_memberamount(static_cast<int>(members.size()));
    card.set_powervalue(static_cast<int32_t>(std::min<int64_t>(power, INT32_MAX)));
    card.set_medal(medals);
    return card;
}

msg::DLeagueMember memberCardOf(World& world, const saved::Player& player)
{
    const msg::DHuman& human = player.human();
    const saved::Membership& membership = player.GetExtension(saved::membership);
    const bool thisWeek = isNeighbour(player) || membership.week() == world.now() / kWeek;
    const int64_t away = timeAway(world, player);
    msg::DLeagueMember card;
    card.set_id(human.id());
    card.set_name(human.name());
    card.set_level(human.level());
    card.set_medal(human.medals());
    card.set_imageid(human.imageid());
    card.set_localetype(human.localetype());
    card.set_role(human.unionrole());
    card.set_online(away == 0);
    card.set_lastlogintime(away);
    card.set_contribution(membership.contribution());
    card.set_weekcontribution(thisWeek ? membership.weekcontribution() : 0);
    return card;
}

int64_t timeAway(World& world, const saved::Player& player)
{
    constexpr int64_t kHabits[] = {0, 25 * kMinute, 3 * kHour, 0, 14 * kHour, 2 * kDay, 50 * kMinute};
    const saved::Membership& membership = player.GetExtension(saved::membership);
    if (world.clientOf(player.human().id())) return 0;
    if (isNeighbour(player) && !membership.has_lastseen()) return kHabits[player.human().id() % std::ssize(kHabits)];
    return std::max<int64_t>(1000, world.now() - (membership.has_lastseen() ? membership.lastseen() : player.human().createtime()));
}

void tellMembers(World& world, int64_t leagueId, const google::protobuf::Message& message, int64_t exceptPlayer)
{
    for (Client& client : world.clients)
        if (const saved::Player* player = client.player())
            if (leagueId != 0 && player->human().unionid() == leagueId && client.playerId != exceptPlayer) client.send(message);
}

// ---- Changing

msg::DLeague& foundLeague(World& world, saved::Player& leader, const msg::DLeague& card)
{
    msg::DLeague& league = *world.players.world().add_leagues();
    league = card;
    league.set_id(world.players.newId());
    league.set_localetype(leader.human().localetype());
    league.set_membertotalamount(kMostMembers);
    stateOf(world, league).set_serverid(leader.serverid());
    setLeague(world, leader, &league, Role::Leader);
    spreadNews(world, {LeagueNews::Founded, league.id(), leader});
    return league;
}

void joinLeague(World& world, saved::Player& player, msg::DLeague& league, int role)
{
    setLeague(world, player, &league, role);
    spreadNews(world, {LeagueNews::Joined, league.id(), player});
    // What people have founded a neighbour leads only until one of them comes.
    const std::vector<saved::Player*> members = membersOf(world, league.id());
    const auto isOtherPerson = [&](const saved::Player* member) { return member != &player && !isNeighbour(*member); };
    if (!isNeighbour(player) && stateOf(world, league).serverid() != 0 && std::ranges::none_of(members, isOtherPerson))
        handOver(world, *members.front(), player);
}

void leaveLeague(World& world, saved::Player& player, const saved::Player* removedBy)
{
    const msg::DLeague* league = leagueOf(world, player);
    if (!league) return;
    const int64_t leagueId = league->id();
    const bool led = player.human().unionrole() == Role::Leader;
    player.MutableExtension(saved::membership)->clear_contribution();
    player.MutableExtension(saved::membership)->clear_weekcontribution();
    setLeague(world, player, nullptr, Role::None);
    spreadNews(world, {removedBy ? LeagueNews::Removed : LeagueNews::Left, leagueId, player});

    const std::vector<saved::Player*> others = membersOf(world, leagueId);
    if (others.empty()) dissolve(world, leagueId, player);
    else if (led) setRole(world, **std::ranges::min_element(others, {}, [](auto* other) { return isNeighbour(*other); }), Role::Leader);
}

void setRole(World& world, saved::Player& member, int role)
{
    setLeague(world, member, leagueOf(world, member), role);
    tellChanged(world, member);
    spreadNews(world, {LeagueNews::RoleChanged, member.human().unionid(), member});
}

void handOver(World& world, saved::Player& leader, saved::Player& heir)
{
    const int role = heir.human().unionrole();
    setRole(world, heir, Role::Leader);
    setRole(world, leader, role);
}

void contribute(World& world, saved::Player& member, int64_t points)
{
    msg::DLeague* league = leagueOf(world, member);
    if (!league) return;
    saved::Membership& membership = *member.MutableExtension(saved::membership);
    membership.set_weekcontribution(memberCardOf(world, member).weekcontribution() + points);
    membership.set_week(world.now() / kWeek);
    membership.set_contribution(membership.contribution() + points);
    league->set_exploit(league->exploit() + points);
    world.players.changed();
    sendLeagueToMembers(world, league->id());
}

std::vector<AtLeagueNews::Function>& AtLeagueNews::all()
{
    static std::vector<Function> functions;
    return functions;
}

void spreadNews(World& world, const LeagueNews& news)
{
    for (const AtLeagueNews::Function hear : AtLeagueNews::all()) hear(world, news);
}

} // namespace server
