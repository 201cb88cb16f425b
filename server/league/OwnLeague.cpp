// A member's game is told his league when he enters and whenever somebody joins or leaves it; the others, when he comes and goes.
#include "server/league/OwnLeague.h"

#include "server/Calendar.h"
#include "server/Texts.h"
#include "server/chat/Mail.h"

#include <kept/leagues.pb.h>
#include <league.pb.h>

#include <algorithm>
#include <cstdlib>

namespace server {

namespace {

// Gives a member's game the whole picture of his league, and the other members word of his coming
// and going. A login, a request or the news of a move leads to sendOwnLeague, which builds the
// message anew from the state of the world instead of sending differences. Presence travels apart,
// as a small update. The time he was last seen is kept while he plays and once more when he goes.
void tellPresence(World& world, const saved::Player& member)
{
    msg::SCLeagueMemberOnlineUpdate update;
    update.set_id(member.human().id());
    // The field carries a span, how long he has been away, and not a moment; the next line relies
    // on 0 meaning that he is in the game.
    update.set_lastlogintime(timeAway(world, member));
    update.set_online(update.lastlogintime() == 0);
    tellMembers(world, member.human().unionid(), update, member.human().id());
}

void noteSeen(World& world, saved::Player& player)
{
    player.MutableExtension(saved::membership)->set_lastseen(world.now());
    world.players.changed();
}

// A server that is stopped sees nobody go.
void keepSeen(Client& client, saved::Player& player)
{
    // Writes at most once an hour, so after a sudden stop the kept time can lag by about that
    // much: seen at 10:00, it is next written at 11:00.
    if (client.world.now() - player.GetExtension(saved::membership).lastseen() >= kHour) noteSeen(client.world, player);
}

void greet(Client& client, saved::Player& player)
{
    // Without a league nothing is sent at login; his game can still ask, and answer then sends
    // whatever invitations there are.
    if (!leagueOf(client.world, player)) return;
    sendOwnLeague(client, player);
    tellPresence(client.world, player);
}

void followMove(World& world, const LeagueNews& news)
{
    // A new role, a notice or the end of a league brings no full message from here.
    if (!news.hasCome() && !news.hasGone()) return;
    sendLeagueToMembers(world, news.leagueId);
    // He who has gone is no longer among the members, so the line above does not reach him and he
    // is told separately.
    if (Client* client = news.hasGone() ? world.clientOf(news.player.human().id()) : nullptr) sendOwnLeague(*client, news.player);
}

void answer(Client& client, saved::Player& player, const msg::CSInitLeagueInfo&) { sendOwnLeague(client, player); }

const AtLogin greeting{&greet};
const AtLeagueNews moving{&followMove};
const Replies ownLeague{&answer, &keepSeen};

} // namespace

void sendOwnLeague(Client& client, saved::Player& player)
{
    World& world = client.world;
    msg::SCInitLeagueInfo info;
    // Petitions go out with or without a league; the card, the members and the calendar stay unset
    // for a player who has none.
    for (msg::DLeagueMessage& message : petitionsFor(world, player)) *info.add_messages() = std::move(message);
    if (const msg::DLeague* league = leagueOf(world, player)) {
        *info.mutable_leagueinfo() = cardOf(world, *league);
        for (const saved::Player* member : membersOf(world, league->id())) *info.add_leaguemembersinfo() = memberCardOf(world, *member);
        *info.mutable_sign() = calendarOf(world, player, *league);
    }
    client.send(info);
}

void sendLeagueToMembers(World& world, int64_t leagueId)
{
    for (saved::Player* member : membersOf(world, leagueId))
        if (Client* client = world.clientOf(member->human().id())) sendOwnLeague(*client, *member);
}

void inform(World& world, saved::Player& player, const std::string& words)
{
    if (Client* client = world.clientOf(player.human().id())) client->notify(words);
    else sendSystemMail(world, player, "League", words);
}

void noteGone(World& world, saved::Player& player)
{
    // Stamped before the others are told, so that the update is worked out with the new time
    // already kept.
    noteSeen(world, player);
    tellPresence(world, player);
}

msg::DLeague* leagueInReach(Client& client, int64_t id)
{
    // Searches only what his server can meet, so a league elsewhere is refused in the same words
    // as one that does not exist.
    for (msg::DLeague* league : leaguesOn(client.world, client.serverId))
        if (league->id() == id) return league;
    client.refuse(id == 0 ? "This commander is in no league." : "There is no such league.");
    return nullptr;
}

// The enumerator's value is the row itself: NameLength reads row 70.
int64_t constantOf(World& world, LeagueConstant row) { return constantOf(world.tables, static_cast<int>(row)); }

bool fits(World& world, std::string_view text, LeagueConstant length)
{
    return isText(text, static_cast<size_t>(constantOf(world, length)));
}

} // namespace server
