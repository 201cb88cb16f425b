/*
 * Takes the lines that players say, brings them to whoever should hear them, and keeps the newest.
 * A request passes the checks of say, becomes a line in lineOf, and goes on to sayInWorld,
 * sayInLeague or whisper, which set its channel, store it and send it. Lines of the world and of
 * leagues lie in rooms of the saved world, private ones with each of the two players. News of a
 * league takes the same way through postLeagueLine, with a LeagueLine number where the sender's id
 * would be.
 */
#include "server/chat/Chat.h"

#include "server/Neighbours.h"
#include "server/Texts.h"
#include "server/league/Leagues.h"

#include <kept/chats.pb.h>

#include <algorithm>

namespace server {

namespace {

using Lines = google::protobuf::RepeatedPtrField<msg::SCInformMsg>;

// The three backlogs together stay below the 200 lines that a game holds.
constexpr int kKeptLines = 50;
constexpr size_t kLongestLine = 100;

// Rooms are told apart by channel and id together, so a server and a league may have the same
// number. A room is made when it is first asked for, even if the caller just wants to read it.
saved::ChatRoom& roomOf(World& world, int channel, int64_t id)
{
    auto& rooms = *world.players.world().MutableRepeatedExtension(saved::chatRooms);
    for (saved::ChatRoom& room : rooms)
        if (room.channel() == channel && room.id() == id) return room;
    saved::ChatRoom& room = *rooms.Add();
    room.set_channel(channel);
    room.set_id(id);
    return room;
}

void keep(World& world, Lines& lines, const msg::SCInformMsg& line)
{
    // One line goes for one that comes, so the fifty-first pushes out the oldest.
    if (lines.size() >= kKeptLines) lines.erase(lines.begin());
    *lines.Add() = line;
    world.players.changed();
}

void tellServer(World& world, int serverId, const msg::SCInformMsg& line)
{
    for (Client& client : world.clients)
        if (client.playerId && client.serverId == serverId) client.send(line);
}

// ---- Backlogs

// A line leads to who said it under the name that he has now.
void renewNames(World& world, Lines& lines)
{
    // Both callers pass the copy that is about to be sent, so the stored lines keep their old
    // names. Where no player has the id, the name in the line stays.
    for (msg::SCInformMsg& line : lines) {
        if (const saved::Player* speaker = world.players.find(line.sendhumanid())) line.set_sendhumanname(speaker->human().name());
        if (const saved::Player* listener = world.players.find(line.receivehumanid())) line.set_receivehumanname(listener->human().name());
    }
}

void tellBacklog(Client& client, saved::Player& player, const msg::CSInformAllBuff&)
{
    msg::SCInformMsgAll all;
    *all.mutable_informmsg() = roomOf(client.world, Channel::World, client.serverId).lines();
    // Appended behind the world's lines, not sorted in by date.
    all.mutable_informmsg()->MergeFrom(player.GetRepeatedExtension(saved::privateLines));
    renewNames(client.world, *all.mutable_informmsg());
    client.send(all);
}

void tellLeagueBacklog(Client& client, saved::Player& player, const msg::CSInformLeagueAllBuff&)
{
    msg::SCInformLeagueMsgAll all;
    // Without a league the answer is this flag alone, and no room is made for id 0.
    all.set_hasleague(player.human().unionid() > 0);
    if (all.hasleague()) {
        const saved::ChatRoom& room = roomOf(client.world, Channel::League, player.human().unionid());
        *all.mutable_informmsg() = room.lines();
        // The notice is stored apart from the lines, where newer ones can't push it out. Here it
        // comes last.
        if (room.has_notice()) *all.add_informmsg() = room.notice();
        renewNames(client.world, *all.mutable_informmsg());
    }
    client.send(all);
}

// ---- Speaking

void sayPrivately(Client& client, saved::Player& player, const msg::CSInformChat& request)
{
    const std::string name = tidyName(request.name());
    if (name.empty()) return client.refuse("Whom is this for? Please enter a name.");
    saved::Player* listener = playerCalled(client.world, client.serverId, name);
    // Talking to himself is ruled out here, since whisper would then store and send the line
    // twice.
    if (!listener || listener == &player) return client.refuse("There is no other player of this name.");
    whisper(client.world, player, *listener, request.content());
    // The answer goes straight through whisper, which does not answer in turn.
    if (isNeighbour(*listener)) whisper(client.world, *listener, player, "I am at the front just now. Good hunting!");
}

void say(Client& client, saved::Player& player, const msg::CSInformChat& request)
{
    World& world = client.world;
    // These checks stand before the switch, so they hold for each channel.
    if (player.human().name().empty()) return client.refuse("Please take a name first.");
    if (isBlank(request.content()) || !isText(request.content(), kLongestLine)) return client.refuse("This line is empty or too long.");
    switch (request.channel()) {
    case Channel::World: return sayInWorld(world, client.serverId, lineOf(world, player, request.content()));
    case Channel::Private: return sayPrivately(client, player, request);
    // Both channels end in the same room: sayInLeague marks the line as League, whichever of the
    // two was asked for.
    case Channel::League:
    case Channel::LeagueHelp:
        if (const msg::DLeague* league = leagueAsMember(client)) sayInLeague(world, league->id(), lineOf(world, player, request.content()));
        return;
    default: client.refuse("There is no such channel.");
    }
}

// ---- What happens in a league

void announce(World& world, const LeagueNews& news)
{
    const std::string& name = news.player.human().name();
    const auto post = [&](LeagueLine kind, const std::string& text) { postLeagueLine(world, news.leagueId, kind, text); };
    switch (news.kind) {
    case LeagueNews::Founded: return post(LeagueLine::News, name + " has founded the league.");
    case LeagueNews::Joined: return post(LeagueLine::News, name + " has joined the league.");
    case LeagueNews::Left: return post(LeagueLine::Alert, name + " has left the league.");
    case LeagueNews::Removed: return post(LeagueLine::Alert, name + " was removed from the league.");
    // The role is read as it stands now, so the new one has to be set before the news goes out.
    case LeagueNews::RoleChanged:
        return post(LeagueLine::News,
                    name + (news.player.human().unionrole() == Role::Leader ? " leads the league now." : " has a new post."));
    case LeagueNews::Notice: return post(LeagueLine::Notice, news.text);
    // The room goes with its lines and its notice, and nothing is posted, as that would make the
    // room anew. It is searched by hand because roomOf would create one just to be erased.
    case LeagueNews::Dissolved: {
        auto& rooms = *world.players.world().MutableRepeatedExtension(saved::chatRooms);
        const auto own = std::ranges::find_if(rooms, [&](const saved::ChatRoom& room) {
            return room.channel() == Channel::League && room.id() == news.leagueId;
        });
        if (own != rooms.end()) rooms.erase(own);
    }
    }
}

// The functions above are reached through these objects, not by name.
const AtLeagueNews announcing{&announce};
const Replies chat{&tellBacklog, &tellLeagueBacklog, &say};

} // namespace

// The channel is left open for the caller to set. The level has to be set even if it is 0, for
// isSilent knows a player's line by the presence of this field. Name, level and marks are those of
// this moment; of them, just the names are renewed when a backlog is sent.
msg::SCInformMsg lineOf(World& world, const saved::Player& speaker, const std::string& text)
{
    const msg::DHuman& human = speaker.human();
    msg::SCInformMsg line;
    line.set_content(text);
    line.set_date(world.now());
    line.set_sendhumanid(human.id());
    line.set_sendhumanname(human.name());
    line.set_sendhumanlevel(human.level());
    line.set_sendhumanviplevel(human.viplevel());
    line.set_sendhumanimageid(human.imageid());
    line.set_sendhumanlocaletype(human.localetype());
    line.set_unionid(human.unionid());
    line.set_unionname(human.unionname());
    line.set_unionrole(human.unionrole());
    return line;
}

void sayInWorld(World& world, int serverId, msg::SCInformMsg line)
{
    // Set before the line is stored, so that the backlog and the live line carry the same channel.
    line.set_channel(Channel::World);
    keep(world, *roomOf(world, Channel::World, serverId).mutable_lines(), line);
    tellServer(world, serverId, line);
}

void sayInLeague(World& world, int64_t leagueId, msg::SCInformMsg line)
{
    line.set_channel(Channel::League);
    saved::ChatRoom& room = roomOf(world, Channel::League, leagueId);
    // A notice replaces the one before it instead of joining the lines.
    if (line.sendhumanid() == static_cast<int>(LeagueLine::Notice)) *room.mutable_notice() = line;
    else keep(world, *room.mutable_lines(), line);
    // keep reports its own change, but a notice does not pass through keep.
    world.players.changed();
    tellMembers(world, leagueId, line);
}

void postLeagueLine(World& world, int64_t leagueId, LeagueLine kind, const std::string& text)
{
    msg::SCInformMsg line;
    line.set_sendhumanid(static_cast<int>(kind));
    // The league speaks under its own name. If it can't be found, the name stays unset and the
    // line goes out all the same.
    if (const msg::DLeague* league = findLeague(world, leagueId)) line.set_sendhumanname(league->name());
    line.set_unionid(leagueId);
    line.set_content(text);
    line.set_date(world.now());
    sayInLeague(world, leagueId, line);
}

void whisper(World& world, saved::Player& speaker, saved::Player& receiver, const std::string& text)
{
    msg::SCInformMsg line = lineOf(world, speaker, text);
    line.set_channel(Channel::Private);
    line.set_receivehumanid(receiver.human().id());
    line.set_receivehumanname(receiver.human().name());
    // The speaker gets his own line back too, which is how it reaches his screen and his backlog.
    // Neighbours store nothing, and whoever is not in the game finds the line in his backlog
    // later.
    for (saved::Player* player : {&speaker, &receiver}) {
        if (!isNeighbour(*player)) keep(world, *player->MutableRepeatedExtension(saved::privateLines), line);
        if (Client* client = world.clientOf(player->human().id())) client->send(line);
    }
}

// Stored nowhere, so those who are not in the game at this moment miss it.
void proclaim(World& world, const saved::Player& hero, const std::string& deed)
{
    msg::SCInformMsg notice;
    notice.set_channel(Channel::Rolling);
    notice.set_content(hero.human().name() + " " + deed);
    tellServer(world, hero.serverid(), notice);
}

bool isSilent(World& world, int channel, int64_t roomId)
{
    // An empty room is silent too, and so is one with nothing but news of the league, since
    // postLeagueLine sets no level.
    return std::ranges::none_of(roomOf(world, channel, roomId).lines(), &msg::SCInformMsg::has_sendhumanlevel); // a league has none
}

} // namespace server
