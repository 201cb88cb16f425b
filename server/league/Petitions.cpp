// How a player gets into a league: he walks into an open one, applies to another, or is invited. An application or an
// invitation waits until it is answered, or until he is in some league.
//
// The neighbours take part: one of their leagues invites every new player, two of them apply to every new league, and
// they say yes to whatever they are asked, after a moment.
#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/league/OwnLeague.h"

#include <kept/leagues.pb.h>
#include <league.pb.h>
#include <session.pb.h>

#include <algorithm>

namespace server {

namespace {

using saved::Petition;

// Keeps one list of waiting petitions in the saved world and brings each to a membership or an
// end. A request is checked first; then file adds a petition and tells whoever must answer, while
// grant, turnDown and drop settle it. Joining does not remove the petition on the spot: the news
// of it reaches hear, which drops everything that waits for that player. Neighbours go through the
// same file and grant as people do.
enum MessageType { Invitation = 1, Application = 2 };
// Tells the game which way apply went: the petition now waits, or he is a member at once.
enum ApplyResult { Applied = 1, Joined = 2 };
constexpr size_t kFirstApplicants = 2;
constexpr int64_t kNeighboursThink = 3 * kSecond;

// This is the living list. Erasing moves its entries, so no reference or iterator into it should
// be held across a call that may drop a petition.
auto& petitionsOf(World& world) { return *world.players.world().MutableRepeatedExtension(saved::petitions); }

// Returns copies in the order of the list, which is the oldest first, since file appends. Callers
// can therefore drop petitions while they go through the result.
template <class Fits>
std::vector<Petition> petitionsThat(World& world, Fits fits)
{
    std::vector<Petition> found;
    std::ranges::copy_if(petitionsOf(world), std::back_inserter(found), fits);
    return found;
}

// An invitation and an application between the same two are different petitions, and one does not
// hide the other.
bool isWaiting(World& world, const saved::Player& player, const msg::DLeague& league, bool invitation)
{
    return std::ranges::any_of(petitionsOf(world), [&](const Petition& petition) {
        return petition.playerid() == player.human().id() && petition.leagueid() == league.id() && petition.isinvitation() == invitation;
    });
}

// The id of the player or the league whose answer it waits for.
int64_t answererOf(const Petition& petition) { return petition.isinvitation() ? petition.playerid() : petition.leagueid(); }

// An application concerns each member of the league, not only its officers; the right to answer it
// is checked in answer.
bool concerns(const Petition& petition, const saved::Player& player)
{
    return answererOf(petition) == (petition.isinvitation() ? player.human().id() : player.human().unionid());
}

// The leader stands in for an inviter whose role has been deleted.
const saved::Player* senderOf(World& world, const Petition& petition)
{
    const saved::Player* sender = world.players.find(petition.isinvitation() ? petition.inviterid() : petition.playerid());
    if (sender || !petition.isinvitation()) return sender;
    const std::vector<saved::Player*> members = membersOf(world, petition.leagueid());
    return members.empty() ? nullptr : members.front();
}

// Nothing when there is no sender any more.
std::optional<msg::DLeagueMessage> messageOf(World& world, const Petition& petition)
{
    const saved::Player* sender = senderOf(world, petition);
    const msg::DLeague* league = findLeague(world, petition.leagueid());
    // Such a petition is left out of what the game sees, but stays in the list.
    if (!sender || !league) return {};
    msg::DLeagueMessage message;
    message.set_id(petition.id());
    message.set_type(petition.isinvitation() ? Invitation : Application);
    message.set_createtime(petition.since());
    message.set_humanid(sender->human().id());
    message.set_humanname(sender->human().name());
    message.set_humanlevel(sender->human().level());
    message.set_humanicon(sender->human().imageid());
    message.set_localetype(sender->human().localetype());
    message.set_leagueid(league->id());
    message.set_leaguename(league->name());
    return message;
}

// The game marks its league button by itself only for officers.
void promptInvited(Client& client, const saved::Player& player)
{
    constexpr int kLeague = 7;
    // The mark is the number of open invitations; within a league it is 0, which clears what was
    // shown before.
    client.mark(kLeague, player.human().unionid() == 0 ? std::ssize(petitionsFor(client.world, player)) : 0);
}

void tellConcerned(World& world, const Petition& petition, const msg::SCLeagueInfoChange& change)
{
    // All members in the game hear of an application; of an invitation, only the invited, whose
    // button is then counted anew.
    if (!petition.isinvitation()) return tellMembers(world, petition.leagueid(), change);
    Client* invited = world.clientOf(petition.playerid());
    if (!invited) return;
    invited->send(change);
    promptInvited(*invited, *invited->player());
}

// Each petition must still be in the list, because the result of the search by id is erased
// unchecked. The search is repeated for each one, as an erasure shifts the rest. Telling comes
// after erasing, so that the mark counts what is left: of two invitations, one.
void drop(World& world, const std::vector<Petition>& ended)
{
    for (const Petition& petition : ended) {
        petitionsOf(world).erase(std::ranges::find(petitionsOf(world), petition.id(), &Petition::id));
        world.players.changed();
        msg::SCLeagueInfoChange change;
        change.add_delmsg(petition.id());
        tellConcerned(world, petition, change);
    }
}

// An application, when there is no inviter. When too many wait for the same answer, the oldest makes room.
void file(World& world, saved::Player& player, const msg::DLeague& league, const saved::Player* inviter)
{
    constexpr size_t kMostWaiting = 100;
    // Asking twice adds nothing and is no error: apply and invite answer as they did the first
    // time.
    if (isWaiting(world, player, league, inviter != nullptr)) return;
    const int64_t answerer = inviter ? player.human().id() : league.id();
    const std::vector<Petition> others = petitionsThat(world, [answerer](const Petition& other) { return answererOf(other) == answerer; });
    // With 100 waiting, the first in the list goes and the new one makes 100 again. This must come
    // before Add, since a drop would disturb the reference taken there.
    if (others.size() >= kMostWaiting) drop(world, {others.front()});

    Petition& petition = *petitionsOf(world).Add();
    petition.set_id(world.players.newId());
    petition.set_isinvitation(inviter != nullptr);
    petition.set_leagueid(league.id());
    petition.set_playerid(player.human().id());
    if (inviter) petition.set_inviterid(inviter->human().id());
    petition.set_since(world.now());
    world.players.changed();

    msg::SCLeagueInfoChange change;
    *change.add_addmsg() = *messageOf(world, petition);
    // Sent when the petition is already in the list, so that the invited player's mark includes
    // it.
    tellConcerned(world, petition, change);
}

void turnDown(World& world, const Petition& petition)
{
    // Both are looked up before the petition is dropped. Only a refused applicant gets words; for
    // a declined invitation the applicant stays null and nobody is informed.
    saved::Player* applicant = petition.isinvitation() ? nullptr : world.players.find(petition.playerid());
    const msg::DLeague* league = findLeague(world, petition.leagueid());
    drop(world, {petition});
    if (applicant && league) inform(world, *applicant, league->name() + " has not taken you in.");
}

// False while the league is full.
bool grant(World& world, const Petition& petition)
{
    saved::Player* player = world.players.find(petition.playerid());
    msg::DLeague* league = findLeague(world, petition.leagueid());
    // When the player or the league no longer exists, the petition is dropped and counts as
    // settled, so the result is true. A full league leaves it waiting, to be granted when there is
    // room.
    if (!player || !league) drop(world, {petition});
    else if (isFull(world, *league)) return false;
    else joinLeague(world, *player, *league);
    return true;
}

// ---- Asking

// Empty when he may join or apply. An invitation is worth more than medals and levels.
std::string obstacle(World& world, const saved::Player& player, const msg::DLeague& league)
{
    const msg::DHuman& human = player.human();
    if (human.unionid() != 0) return "Leave your own league first.";
    if (isFull(world, league)) return "This league is full.";
    // The order matters: an invitation does not help against having a league or against a full
    // one, but it passes over what follows. An invited player of level 3 gets into a league that
    // asks for level 15 and 500 medals.
    if (isWaiting(world, player, league, true)) return {};
    if (human.level() < league.needlevel()) return "This league asks for level " + std::to_string(league.needlevel()) + ".";
    if (human.medals() < league.needmedal()) return "This league asks for " + std::to_string(league.needmedal()) + " medals.";
    return {};
}

void apply(Client& client, saved::Player& player, const msg::CSApply& request)
{
    World& world = client.world;
    msg::DLeague* league = leagueInReach(client, request.leagueid());
    if (!league) return;
    if (const std::string reason = obstacle(world, player, *league); !reason.empty()) return client.refuse(reason);
    // Decided before joining, because the news of the joining drops the very invitation that is
    // looked for here. With one, he walks into a league that otherwise takes applications.
    const bool walksIn = league->jointype() == JoinRule::Open || isWaiting(world, player, *league, true);
    if (walksIn) joinLeague(world, player, *league);
    else file(world, player, *league, nullptr);
    msg::SCApply answer;
    answer.set_result(walksIn ? Joined : Applied);
    client.send(answer);
}

void invite(Client& client, saved::Player& player, const msg::CSInviteHuman& request)
{
    World& world = client.world;
    const msg::DLeague* league = leagueAsOfficer(client);
    if (!league) return;
    saved::Player* guest = world.players.find(request.humanid());
    // One refusal serves for an unknown id and for a player whom this game server does not meet.
    if (std::ranges::count(playersOn(world, client.serverId), guest) == 0) return client.refuse("There is no such commander.");
    if (guest->human().unionid() != 0) return client.refuse("This commander is in a league already.");
    if (isFull(world, *league)) return client.refuse("Your league is full.");
    file(world, *guest, *league, &player);
    msg::SCInviteHuman answer;
    answer.set_result(true);
    client.send(answer);
}

// ---- Answering

void answer(Client& client, const saved::Player& player, int64_t id, MessageType type, bool yes)
{
    // leagueAsOfficer has already refused him, so nothing more is said. An invitation needs no
    // right, only to be addressed to him.
    if (type == Application && !leagueAsOfficer(client)) return;
    const std::vector<Petition> found = petitionsThat(client.world, [&](const Petition& petition) {
        // The id alone is not enough: the kind must match the request, and the petition must
        // concern the player, or he could answer for another league or another player.
        return petition.id() == id && petition.isinvitation() == (type == Invitation) && concerns(petition, player);
    });
    if (found.empty()) client.refuse("This has been answered already.");
    else if (!yes) turnDown(client.world, found.front());
    else if (!grant(client.world, found.front())) client.refuse("The league is full.");
}

// Binds kind and verdict at compile time, so that four kinds of request share one answer.
template <class Request, MessageType type, bool yes>
void answerWith(Client& client, saved::Player& player, const Request& request)
{
    answer(client, player, request.id(), type, yes);
}

// ---- The neighbours

// They leave the applications to a player who is an officer of theirs.
bool isForNeighbours(World& world, const Petition& petition)
{
    // Of an invitation, this is the invited. For an application the officers count instead: one
    // player among them, say a Marshal under a neighbour as leader, is enough for it to wait for
    // him.
    const saved::Player* asked = world.players.find(petition.playerid());
    if (petition.isinvitation()) return asked && isNeighbour(*asked);
    return std::ranges::none_of(membersOf(world, petition.leagueid()), [](const saved::Player* member) {
        return isOfficer(*member) && !isNeighbour(*member);
    });
}

// One at a time, since an answer may end other petitions.
void letNeighboursAnswer(Client& client, saved::Player& player)
{
    World& world = client.world;
    const std::vector<Petition> due = petitionsThat(world, [&](const Petition& petition) {
        // Only what this player himself has asked, as inviter or as applicant, and only once it
        // has waited three seconds.
        return (petition.isinvitation() ? petition.inviterid() : petition.playerid()) == player.human().id() &&
               world.now() - petition.since() >= kNeighboursThink && isForNeighbours(world, petition);
    });
    // A neighbour's league that is full turns him down instead of letting him wait; otherwise the
    // same petition would be first again each time and hold up those behind it.
    if (!due.empty() && !grant(world, due.front())) turnDown(world, due.front());
}

void court(World& world, saved::Player& player)
{
    // Marked before the search, so he is courted once at most, even if no league is found to do
    // it.
    player.MutableExtension(saved::membership)->set_wascourted(true);
    world.players.changed();
    // The first that fits is the oldest. Open leagues are passed over, as he can walk into those
    // uninvited, and so are leagues led by a player.
    for (const msg::DLeague* league : leaguesOn(world, player.serverid())) {
        const std::vector<saved::Player*> members = membersOf(world, league->id());
        if (league->jointype() == JoinRule::ByApplication && !members.empty() && isNeighbour(*members.front()))
            return file(world, player, *league, members.front());
    }
}

void greet(Client& client, saved::Player& player)
{
    promptInvited(client, player);
    // Whoever is in a league at login is not marked as courted, so his turn can still come at a
    // later login without one.
    if (player.human().unionid() == 0 && !player.GetExtension(saved::membership).wascourted()) court(client.world, player);
}

void sendApplicants(World& world, const msg::DLeague& league)
{
    std::vector<saved::Player*> free = neighbours(world);
    // The same conditions as for players: a neighbour with a league, or below the level or the
    // medals asked for, does not apply. Of five who remain, the first two do; if none remains,
    // nobody does. They file an application even to an open league.
    std::erase_if(free, [&](const saved::Player* neighbour) { return !obstacle(world, *neighbour, league).empty(); });
    free.resize(std::min(free.size(), kFirstApplicants));
    for (saved::Player* neighbour : free) file(world, *neighbour, league, nullptr);
}

void hear(World& world, const LeagueNews& news)
{
    const bool ended = news.kind == LeagueNews::Dissolved;
    // Coming into a league ends the player's invitations and applications everywhere; the end of a
    // league ends all that name it. For other news nothing matches and the drop is empty.
    drop(world, petitionsThat(world, [&](const Petition& petition) {
             return (news.hasCome() && petition.playerid() == news.player.human().id()) || (ended && petition.leagueid() == news.leagueId);
         }));
    // After the drop, so that the new applications are not touched by it. Leagues founded by
    // neighbours get no applicants.
    if (news.kind == LeagueNews::Founded && !isNeighbour(news.player)) sendApplicants(world, *findLeague(world, news.leagueId));
}

const AtLogin greeting{&greet};
const AtLeagueNews hearing{&hear};
const Replies petitions{
    &apply,
    &invite,
    &answerWith<msg::CSAgreeApply, Application, true>,
    &answerWith<msg::CSRefuseApply, Application, false>,
    &answerWith<msg::CSAgreeInvite, Invitation, true>,
    &answerWith<msg::CSRefuseInvite, Invitation, false>,
    &letNeighboursAnswer};

} // namespace

// Goes by the player who would join. Invitations that he sent to others stay, and the leader then
// speaks for him.
void dropPetitionsOf(World& world, const saved::Player& player)
{
    drop(world, petitionsThat(world, [&](const Petition& petition) { return petition.playerid() == player.human().id(); }));
}

// Keeps the order of the list, and passes over petitions that have no sender or league any more.
std::vector<msg::DLeagueMessage> petitionsFor(World& world, const saved::Player& player)
{
    std::vector<msg::DLeagueMessage> messages;
    for (const Petition& petition : petitionsOf(world))
        if (auto message = concerns(petition, player) ? messageOf(world, petition) : std::nullopt) messages.push_back(std::move(*message));
    return messages;
}

} // namespace server
