// What the neighbours have said and written, so that a player who is alone finds no empty channel.
#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/chat/Chat.h"
#include "server/chat/Mail.h"
#include "server/league/Leagues.h"

#include <kept/chats.pb.h>

#include <span>

namespace server {

namespace {

constexpr int kGameServers = 2;

constexpr const char* kWorldTalk[] = {
    "Good morning, commanders!",
    "Who keeps raiding my oil pumps?",
    "Build walls, my friend. Lots of walls.",
    "The radar opens the clouds. There is steel under them.",
    "Leagues help you build faster. Join one!",
    "See you in the arena.",
};
constexpr const char* kLeagueTalk[] = {
    "Welcome to all who are new here.",
    "Ask for help whenever you build. We answer quickly.",
    "And don't forget to sign in.",
};

// By turns, and some minutes apart up to now.
std::vector<msg::SCInformMsg> talk(World& world, const std::vector<saved::Player*>& speakers, std::span<const char* const> texts)
{
    constexpr int64_t kPause = 7 * kMinute;
    constexpr size_t kEveryFew = 7;
    std::vector<msg::SCInformMsg> lines;
    for (size_t i = 0; i < texts.size() && !speakers.empty(); ++i) {
        lines.push_back(lineOf(world, *speakers[i * kEveryFew % speakers.size()], texts[i]));
        lines.back().set_date(world.now() - kPause * static_cast<int64_t>(texts.size() - i));
    }
    return lines;
}

void fillChannels(World& world)
{
    for (int serverId = 1; serverId <= kGameServers; ++serverId)
        if (isSilent(world, Channel::World, serverId))
            for (const msg::SCInformMsg& line : talk(world, neighbours(world), kWorldTalk)) sayInWorld(world, serverId, line);
    for (const saved::Player* leader : neighbours(world)) {
        const int64_t league = leader->human().unionid();
        if (leader->human().unionrole() != Role::Leader || !isSilent(world, Channel::League, league)) continue;
        std::vector<saved::Player*> members = membersOf(world, league);
        std::erase_if(members, [](const saved::Player* member) { return !isNeighbour(*member); });
        for (const msg::SCInformMsg& line : talk(world, members, kLeagueTalk)) sayInLeague(world, league, line);
        postLeagueLine(world, league, LeagueLine::Notice, "Help one another, and leave no gift lying.");
    }
}

// Once, as soon as he has a name.
void greet(Client& client, saved::Player& player)
{
    if (player.GetExtension(saved::greeted) || player.human().name().empty()) return;
    player.SetExtension(saved::greeted, true);
    const std::vector<saved::Player*> all = neighbours(client.world);
    if (all.empty()) return;
    saved::Player& neighbour = *all[all.size() / 2];
    whisper(client.world, neighbour, player, "Hello neighbour! I have sent you a mail.");
    sendMail(client.world, neighbour, player, MailType::Player, "Good neighbours",
             "I saw smoke rise from your island. Keep your stores behind walls, and write to me when you need advice.");
}

const AtStart talking{&fillChannels};
const Replies greeting{&greet};

} // namespace

} // namespace server
