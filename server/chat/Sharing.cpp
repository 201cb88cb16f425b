// Sharing a battle in the chat: one of a player's reports, or his last one, which the id 0 names too. The line's content
// is JSON that only the server writes, so that no typed text can pass for a battle.
#include "server/Texts.h"
#include "server/battle/BattleInput.h"
#include "server/chat/Chat.h"
#include "server/league/Leagues.h"

#include <kept/chats.pb.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <optional>

namespace server {

namespace {

enum BattleClass { Attacked = 1, Defended = 2 };
enum BattleLand { OnLand = 1, AtSea = 2 };

std::optional<saved::Fought> battleOf(const saved::Player& player, int64_t id)
{
    const saved::Fought& last = player.GetExtension(saved::lastFought);
    if (last.has_battleid() && (id == 0 || id == last.battleid())) return last;
    const auto report = std::ranges::find(player.reports(), id, &msg::DBattleReport::battleid);
    if (id == 0 || report == player.reports().end()) return {};
    saved::Fought fought;
    fought.set_battleid(id);
    fought.set_won(report->success());
    fought.set_defended(report->reportclass() != Attacked);
    fought.set_opponent(report->targetname());
    return fought;
}

std::string contentOf(const saved::Fought& battle, const std::string& words)
{
    rapidjson::StringBuffer text;
    rapidjson::Writer<rapidjson::StringBuffer> json(text);
    const auto number = [&](const char* key, int64_t value) { json.Key(key), json.Int64(value); };
    const auto string = [&](const char* key, const std::string& value) {
        json.Key(key), json.String(value.data(), static_cast<rapidjson::SizeType>(value.size()));
    };
    json.StartObject();
    number("isWin", battle.won());
    number("battleClass", battle.defended() ? Defended : Attacked);
    number("battleType", battle.battletype());
    number("battleId", battle.battleid());
    number("battleLand", battle.battletype() == SeaBattle ? AtSea : OnLand);
    string("words", words);
    string("opposite", battle.opponent());
    json.EndObject();
    return text.GetString();
}

void share(Client& client, saved::Player& player, const msg::CSShareBattleReport& request)
{
    constexpr size_t kLongestComment = 60;
    World& world = client.world;
    const std::optional<saved::Fought> battle = battleOf(player, request.battleid());
    if (!battle || world.loadRecord(battle->battleid()).empty()) return client.refuse("You have no battle to share yet.");
    if (!isText(request.comments(), kLongestComment)) return client.refuse("This comment is too long.");
    if (request.toleague() && !leagueAsMember(client)) return;
    msg::SCInformMsg line = lineOf(world, player, contentOf(*battle, request.comments()));
    line.set_jsoncontent(true);
    if (request.toleague()) sayInLeague(world, player.human().unionid(), line);
    if (request.toworld()) sayInWorld(world, client.serverId, line);
}

const Replies sharing{&share};

} // namespace

void rememberBattle(saved::Player& player, const msg::SCBattleInfo& battle, bool won)
{
    saved::Fought& fought = *player.MutableExtension(saved::lastFought);
    fought.set_battleid(battle.battleid());
    fought.set_won(won);
    fought.set_battletype(battle.battletype());
    fought.set_defended(battle.battletype() == WaveBattle);
    fought.set_opponent(fought.defended() ? battle.attacker().name() : battle.defencer().name());
}

} // namespace server
