// Attacks on players, the result of every battle, and the records that players want to see again.
#include "server/Neighbours.h"
#include "server/Purse.h"
#include "server/battle/Battles.h"
#include "server/battle/Missions.h"
#include "server/battle/Units.h"
#include "server/world/Fights.h"
#include "server/world/Places.h"

#include <battle.pb.h>
#include <battle_report.pb.h>

namespace server {

namespace {

// Enough to take the first base with, and room left to train more. In the tutorial he trains his squad himself.
void giveFirstTroops(World& world, saved::Player& player)
{
    constexpr int kSquad = 14, kGuards = 4;
    const int rifleman = actorOf(world.tables, Rifleman, 1);
    if (rifleman == 0) return;
    for (saved::Building& building : *player.mutable_buildings()) {
        const int type = building.common().type();
        if (type != RallyFlag && (type != TroopBuilding || world.options.tutorial)) continue;
        building.mutable_actors()->Resize(type == TroopBuilding ? kSquad : kGuards, rifleman);
        building.set_lastactor(rifleman);
    }
}

// Against his own base: nothing is won or lost.
void exercise(Client& client, saved::Player& player, const msg::CSSelfBattle&)
{
    beginBattle(client, attackOn(client.world, player, player, Spoils::None));
}

void attack(Client& client, saved::Player& player, const msg::CSBattleInfo& request)
{
    if (request.targettype() == kMissionTarget) return attackMission(client, player, request.targetid());
    saved::Player* target = client.world.players.find(request.targetid());
    if (!target) return client.refuse("There is no such player.");
    if (target == &player) return exercise(client, player, {});
    beginFight(client, attackOn(client.world, player, withBase(client.world, *target), Spoils::AtStake), {Occasion::Raid});
}

// Somebody has raided him since he last heard of his stocks.
void tellPlundering(Client& client, saved::Player& player)
{
    if (!player.forces().plundered()) return;
    player.mutable_forces()->clear_plundered();
    for (const int currency : {Gold, Oil, Steel, Crystal}) Purse(client).add(currency, 0);
}

void viewRecord(Client& client, saved::Player&, const msg::CSGetBattleReportView& request)
{
    const std::string record = client.world.loadRecord(request.battleid());
    if (record.empty()) return client.refuse("The record of this battle is gone.");
    client.sendCustom(idOf(msg::SCBattleReport::descriptor()), record);
}

// The game then asks for the record, by frame or by HTTP.
void nameLastBattle(Client& client, saved::Player&, const msg::CSGetLastBattleReportView& request)
{
    const saved::Player* fighter = client.world.players.find(request.humanid());
    if (!fighter || fighter->forces().lastbattle() == 0) return client.refuse("No battle has been fought yet.");
    msg::SCBattleReportId named;
    named.set_id(fighter->forces().lastbattle());
    client.send(named);
}

const Replies battle{&giveFirstTroops, &attack, &exercise, &endBattle, &tellPlundering, &viewRecord, &nameLastBattle};

} // namespace

} // namespace server
