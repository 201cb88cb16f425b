// The list of battle reports: reading them, their rewards, and revenge.
#include "server/Exchange.h"
#include "server/Neighbours.h"
#include "server/Views.h"
#include "server/world/Fights.h"
#include "server/world/Places.h"

#include <battle_report.pb.h>
#include <kept/reports.pb.h>

namespace server {

namespace {

constexpr int kRevenge = 9; // among the functions that a player pays for

void list(Client& client, saved::Player& player, const msg::CSBattleReportInfo&) { tellReports(client, player); }

// The game says so of a whole tab, read or not.
void read(Client& client, saved::Player& player, const msg::CSReadBattleReportInfo& request)
{
    msg::DBattleReport* report = findReport(player, request.id());
    if (!report || report->read()) return;
    report->set_read(true);
    tellReport(client, *report);
}

void reward(Client& client, saved::Player& player, const msg::CSObtainReportReward& request)
{
    msg::DBattleReport* report = findReport(player, request.id());
    if (!report || report->bonus() < 1) return client.refuse("There is no reward to collect.");
    Purse(client).add(Diamond, report->bonus());
    report->set_bonus(0);
    tellReport(client, *report);
}

// ---- Revenge

// Null, and the game is told, when the report gives no right to it.
saved::Player* enemyOf(Client& client, saved::Player& player, int64_t reportId)
{
    const msg::DBattleReport* report = findReport(player, reportId);
    saved::Player* enemy = report && report->canrevenge() ? client.world.players.find(report->targetid()) : nullptr;
    if (!enemy) client.refuse("There is nobody to take revenge on.");
    return enemy ? &withBase(client.world, *enemy) : nullptr;
}

void scoutEnemy(Client& client, saved::Player& player, const msg::CSBattleReportRevengeView& request)
{
    const saved::Player* enemy = enemyOf(client, player, request.id());
    if (!enemy) return;
    client.send(scoutingOf(client.world, player, *enemy, Spoils::AtStake));
}

// He may try until he has won.
void avenge(Client& client, saved::Player& player, int64_t reportId, Paying paying)
{
    World& world = client.world;
    const saved::Player* enemy = enemyOf(client, player, reportId);
    if (!enemy || !hasTroops(client, player)) return;
    player.SetExtension(saved::wantedRevenge, reportId);
    if (!Purse(client).pay(paying, {priceOf(world, player, Fare::Attack)}, kRevenge, {})) return;
    auto& places = placesOf(world, player);
    const auto home = std::ranges::find(places, enemy->human().id(), [](const Place& place) { return place.player().id(); });
    const auto endFeud = [reportId](Client& winner, saved::Player& avenged, const Outcome&, msg::SCBattleResult&) {
        msg::DBattleReport* report = findReport(avenged, reportId);
        if (!report) return;
        report->set_canrevenge(false);
        tellReport(winner, *report);
    };
    beginFight(client, attackOn(world, player, *enemy, Spoils::AtStake),
               {Occasion::Revenge, home == places.end() ? 0 : home->id(), endFeud});
}

void avengeFromStock(Client& client, saved::Player& player, const msg::CSBattleReportRevenge& request)
{
    avenge(client, player, request.id(), Paying::FromStock);
}

// The game repeats it without saying which.
void avengeAgain(Client& client, saved::Player& player, const Parameters&, Paying paying)
{
    avenge(client, player, player.GetExtension(saved::wantedRevenge), paying);
}

const Replies reports{&list, &read, &reward, &avengeFromStock, &scoutEnemy};
const Exchange avenging{kRevenge, 0, &avengeAgain};
const AtLogin greeting{&tellReports};

} // namespace

} // namespace server
