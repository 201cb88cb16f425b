// The chat: the world channel of each game server, a channel for each league, and private lines. Whoever is in the game
// hears a line at once; the newest of each channel are kept for who asks.
#pragma once

#include "server/Reply.h"

#include <string>

namespace varn::msg {
class SCBattleInfo;
class SCInformMsg;
} // namespace varn::msg

namespace server {

namespace Channel {
enum : int { World = 1, Private = 2, League = 8, LeagueHelp = 16, Rolling = 128 };
} // namespace Channel

// Lines that no player has said. The numbers are rows of ConfUnionMessage, and stand where a sender's id would.
enum class LeagueLine { News = 1, Alert = 2, Notice = 4 };
void postLeagueLine(World& world, int64_t leagueId, LeagueLine kind, const std::string& text);

// A line with the speaker's name and marks, for one of the three below.
msg::SCInformMsg lineOf(World& world, const saved::Player& speaker, const std::string& text);
void sayInWorld(World& world, int serverId, msg::SCInformMsg line);
void sayInLeague(World& world, int64_t leagueId, msg::SCInformMsg line);
void whisper(World& world, saved::Player& speaker, saved::Player& receiver, const std::string& text);
// Rolls across the screens of his game server, outside of battles.
void proclaim(World& world, const saved::Player& hero, const std::string& deed);
// Whether no player has said anything there yet.
bool isSilent(World& world, int channel, int64_t roomId);

// He can share it from now on, until he fights the next.
void rememberBattle(saved::Player& player, const msg::SCBattleInfo& battle, bool won);

} // namespace server
