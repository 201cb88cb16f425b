// Leagues: who is in which, who may do what, and how their members are told. A league's members are the players with
// its id as their unionId; it has exactly one leader, and ends with its last member.
//
// A feature that follows what happens in leagues names a function in its own file:
//
//     const AtLeagueNews announcing{&writeChatLine};
#pragma once

#include "server/Reply.h"

#include <string>
#include <vector>

namespace varn::msg {
class DLeague;
class DLeagueMember;
} // namespace varn::msg

namespace server {

namespace saved {
class LeagueState;
}

// Keys of ConfUnionPost. Up to Marshal they are the officers.
namespace Role {
enum : int { None = 0, Leader, Deputy, Marshal, Envoy, Veteran, Elite, Member };
} // namespace Role

namespace JoinRule {
enum : int { Open = 0, ByApplication = 1 };
} // namespace JoinRule

// ---- Finding. Null when there is none.
msg::DLeague* findLeague(World& world, int64_t id);
msg::DLeague* leagueOf(World& world, const saved::Player& player);
// Those that a player of that game server can meet, the oldest first. The neighbours' are on every one.
std::vector<msg::DLeague*> leaguesOn(World& world, int serverId);
// The leader first, then by role. Nobody for the id 0.
std::vector<saved::Player*> membersOf(World& world, int64_t leagueId);
saved::LeagueState& stateOf(World& world, const msg::DLeague& league);

bool isFull(World& world, const msg::DLeague& league);

// ---- Rights
bool isOfficer(const saved::Player& player);
// False for two who have none.
bool inSameLeague(const saved::Player& one, const saved::Player& other);
// The league of who asks. When he has none, or is no officer of it, he is refused and the answer is null.
msg::DLeague* leagueAsMember(Client& client);
msg::DLeague* leagueAsOfficer(Client& client);

// ---- As the games see them
// With the number of its members, their power and their medals.
msg::DLeague cardOf(World& world, const msg::DLeague& league);
msg::DLeagueMember memberCardOf(World& world, const saved::Player& player);
// In milliseconds; 0 while he is in the game. Neighbours have their habits.
int64_t timeAway(World& world, const saved::Player& player);
// Those who are in the game.
void tellMembers(World& world, int64_t leagueId, const google::protobuf::Message& message, int64_t exceptPlayer = 0);

// ---- Changing. No right is checked here; all is kept, and told to whom it concerns.
msg::DLeague& foundLeague(World& world, saved::Player& leader, const msg::DLeague& card);
void joinLeague(World& world, saved::Player& player, msg::DLeague& league, int role = Role::Member);
// A leader is followed by the next in rank, people before neighbours.
void leaveLeague(World& world, saved::Player& player, const saved::Player* removedBy = nullptr);
void setRole(World& world, saved::Player& member, int role);
// He takes his heir's place.
void handOver(World& world, saved::Player& leader, saved::Player& heir);
// What waits for an answer to him, or from him.
void dropPetitionsOf(World& world, const saved::Player& player);
// Points for what a member does for the others; nothing without a league.
void contribute(World& world, saved::Player& member, int64_t points);

struct LeagueNews {
    enum Kind { Founded, Joined, Left, Removed, RoleChanged, Notice, Dissolved };
    Kind kind;
    int64_t leagueId;
    saved::Player& player; // whom it happened to, as he is now; who wrote the notice; the last member
    std::string text = {}; // of a notice

    bool hasCome() const { return kind == Founded || kind == Joined; }
    bool hasGone() const { return kind == Left || kind == Removed; }
};

// After the change has been made and told.
struct AtLeagueNews {
    using Function = void (*)(World&, const LeagueNews&);
    explicit AtLeagueNews(Function function) { all().push_back(function); }
    static std::vector<Function>& all();
};
void spreadNews(World& world, const LeagueNews& news);

// His game has ended.
void noteGone(World& world, saved::Player& player);

// Into a world that has no league yet, before every AtStart. Some of the neighbours stay without one.
void foundNeighbourLeagues(World& world);

} // namespace server
