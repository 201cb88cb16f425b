// What the classic arena and the ladder share: their hours, the challenges of a day, the fight, and its reports. A fight
// is a real battle against the other's base, in which neither side loses troops or stocks.
#pragma once

#include "server/battle/Battles.h"

#include <kept/arenas.pb.h>

namespace varn::msg {
class SCBattleResult;
} // namespace varn::msg

namespace server {

// From the hour at which the arenas open to the one at which they close, which may lie on the next day.
bool areArenasOpen(World& world);
// A season ends whenever the arenas close.
int64_t seasonOf(World& world);

// Begun anew on a new day.
saved::Tries& ofToday(World& world, saved::Tries& tries);
int triesLeft(const saved::Tries& tries, int free);
// Of the next one that he buys.
int64_t priceOfTry(World& world, const saved::Tries& tries);
// False, and he is told, when the arenas are closed or no try is left.
bool mayChallenge(Client& client, const saved::Tries& tries, int free);

// `decided` gets the attacker's side of it, without a gain yet.
using Decided = std::function<void(Client&, saved::Player& attacker, saved::Player& defender, saved::Bout bout, msg::SCBattleResult&)>;
bool beginBout(Client& client, saved::Player& defender, Decided decided);

using Bouts = google::protobuf::RepeatedPtrField<saved::Bout>;
// Only the latest are kept.
void remember(Bouts& bouts, const saved::Bout& bout);
saved::Bout asDefended(saved::Bout bout, int64_t attacker, int gain);

// Both arenas have a message of their own for the same report.
template <class Report>
void report(World& world, const Bouts& bouts, google::protobuf::RepeatedPtrField<Report>& reports)
{
    constexpr int kAttack = 1, kDefence = 2;
    for (const saved::Bout& bout : bouts) {
        const saved::Player* opponent = world.players.find(bout.opponent());
        if (!opponent) continue;
        Report& line = *reports.Add();
        line.set_id(bout.battleid());
        line.set_reportid(bout.battleid());
        line.set_reporttype(bout.attacked() ? kAttack : kDefence);
        line.set_oppohumanid(bout.opponent());
        line.set_oppohumanname(opponent->human().name());
        line.set_oppohumanlevel(opponent->human().level());
        line.set_oppohumanviplevel(opponent->human().viplevel());
        line.set_oppohumanicon(opponent->human().imageid());
        line.set_oppohumanlocale(opponent->human().localetype());
        line.set_starlevel(bout.stars());
        line.set_starpercent(bout.percent());
        line.set_scorechange(bout.gain());
        line.set_time(world.now() - bout.endedat());
        line.set_win(bout.won());
    }
}

} // namespace server
