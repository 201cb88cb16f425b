// What a game knows of its player's league, and the parts that it is put together from.
#pragma once

#include "server/league/Leagues.h"

#include <string>
#include <string_view>

namespace varn::msg {
class DLeague;
class DLeagueMessage;
class DLeagueSign;
} // namespace varn::msg

namespace server {

// All of it anew: the card, the members, what waits for an answer, and the calendar.
void sendOwnLeague(Client& client, saved::Player& player);
// The same for each member: no change of a league carries its power, and none of a member what he has contributed.
void sendLeagueToMembers(World& world, int64_t leagueId);
// The applications to his league; without a league, the invitations to him.
std::vector<msg::DLeagueMessage> petitionsFor(World& world, const saved::Player& player);
msg::DLeagueSign calendarOf(World& world, const saved::Player& member, const msg::DLeague& league);

// What his league or another has decided about him: as a notice, or by mail while he is away.
void inform(World& world, saved::Player& player, const std::string& words);

// Null, and a refusal, when a player of his game server cannot meet one with that id.
msg::DLeague* leagueInReach(Client& client, int64_t id);

// Rows of ConfConstants.
enum class LeagueConstant {
    NameLength = 70,
    DescriptionLength = 71,
    NoticeLength = 73,
    AdvertisementLength = 135,
    AdvertisementPrice = 136
};
int64_t constantOf(World& world, LeagueConstant row);
// Of at most so many letters.
bool fits(World& world, std::string_view text, LeagueConstant length);

} // namespace server
