// A battle from its input to its result, and the records that players want to see again. The game fights it by itself.
#include "server/City.h"

#include <battle_input.pb.h>
#include <battle_report.pb.h>
#include <world.pb.h>

#include <algorithm>

namespace server {

namespace {

constexpr int kCityMap = 1;
constexpr int kCityAttack = 1;

void describe(msg::DBattleHumanInfo& info, const msg::DHuman& human)
{
    info.set_id(human.id());
    info.set_name(human.name());
    info.set_level(human.level());
    info.set_medal(human.medals());
}

void addTroop(Tables& tables, const saved::Building& home, msg::DBattleTroop& troop)
{
    const std::string homeId = std::to_string(home.common().id());
    troop.set_id("troop" + homeId);
    troop.set_belongid(homeId);
    troop.set_belongsn(home.common().confid());
    troop.set_buildingid(home.common().id());
    troop.set_serialnumber(home.place());
    troop.set_actorsn(home.actors(0));
    troop.set_starlevel(0);
    troop.set_needremaintime(false);
    troop.set_remaintime(0);
    for (const int actor : home.actors()) {
        msg::DBattleActor& soldier = *troop.add_soldiers();
        soldier.set_id(homeId + "-" + std::to_string(troop.soldiers_size()));
        soldier.set_sn(actor);
        soldier.set_belongid(homeId);
        soldier.set_patrolstate(0);
        soldier.set_hp(static_cast<int>(tables.number("ConfActor", actor, "hp")));
        soldier.set_atkadd(0);
        soldier.set_atkvalueadd(0);
    }
}

// As its row has it: this server knows no bonuses.
void addBuilding(Tables& tables, const msg::DCommonBuilding& common, msg::DBattleBuilding& building)
{
    const auto weapon = [&](const char* slot, const char* field) {
        return static_cast<float>(tables.number("ConfWeapon", static_cast<int>(tables.number(kBuildings, common.confid(), slot)), field));
    };
    building.set_id(std::to_string(common.id()));
    building.set_sn(common.confid());
    building.set_type(common.type());
    building.set_subtype(common.sub());
    building.mutable_pos()->set_x(static_cast<float>(common.x()));
    building.mutable_pos()->set_y(static_cast<float>(common.y()));
    building.set_buildingstatus(common.status());
    building.set_destroypoint(1);
    building.set_hp(static_cast<int>(tables.number(kBuildings, common.confid(), "hp")));
    building.set_atkadd(0);
    building.set_atkvalueadd(0);
    building.set_damage1(weapon("weapon1", "damage"));
    building.set_damageph1(weapon("weapon1", "damagePH"));
    building.set_dotdamage1(weapon("weapon1", "dotDamage"));
    building.set_damage2(weapon("weapon2", "damage"));
    building.set_damageph2(weapon("weapon2", "damagePH"));
    building.set_dotdamage2(weapon("weapon2", "dotDamage"));
}

// The troops of the attacker's troop buildings against the defender's city and the guards of its rally flags.
void startBattle(Client& client, const saved::Player& attacker, const saved::Player& defender, int battleType, bool toConquer)
{
    Tables& tables = client.world.tables;
    client.battle = client.world.players.newId();
    client.world.players.changed();
    msg::SCBattleInfo info;
    info.set_battleid(client.battle);
    info.set_battletype(battleType);
    info.set_stageid(kCityMap);
    info.set_conquermode(toConquer);
    info.set_groupopen(false);
    info.set_crystalreward(0);
    info.set_invadereward(0);
    describe(*info.mutable_attacker(), attacker.human());
    describe(*info.mutable_defencer(), defender.human());
    for (const saved::Building& building : attacker.buildings())
        if (building.common().type() == TroopBuilding && building.actors_size() > 0) addTroop(tables, building, *info.add_atksoldiers());
    for (const saved::Building& building : defender.buildings()) {
        addBuilding(tables, building.common(), *info.add_buildings());
        if (building.common().type() == RallyFlag && building.actors_size() > 0) addTroop(tables, building, *info.add_defsoldiers());
    }
    client.send(info);
}

void attackPlayer(Client& client, saved::Player& player, const msg::CSBattleInfo& request)
{
    const saved::Player* target = client.world.players.find(request.targetid());
    if (!target) return client.refuse("There is no such player.");
    startBattle(client, player, *target, request.battletype(), false);
}

// A place on the player's world map is held by a city like that of a new player.
void attackFortress(Client& client, saved::Player& player, const msg::CSAttackFortress& request)
{
    const auto& places = player.fortresses();
    msg::SCStartWorldBattleResult result;
    result.set_success(std::any_of(places.begin(), places.end(), [&](const msg::DFortress& place) { return place.id() == request.id(); }));
    client.send(result);
    if (!result.success()) return;
    saved::Player garrison;
    garrison.mutable_human()->set_name("Garrison");
    garrison.mutable_human()->set_level(1);
    startCity(client.world, garrison);
    startBattle(client, player, garrison, kCityAttack, request.isconquer());
}

// Half of the buildings destroyed wins it. Nothing is won or lost by it.
void battleResult(Client& client, saved::Player&, const msg::CSBattleResult& request)
{
    if (client.battle == 0 || request.battleid() != client.battle) return client.refuse("This battle is not being fought.");
    client.lastBattle = std::exchange(client.battle, 0);
    const auto& buildings = request.buidlings();
    const auto destroyed =
        std::count_if(buildings.begin(), buildings.end(), [](const msg::DBattleBuildingResult& building) { return building.hp() <= 0; });
    const int percent = buildings.empty() ? 0 : static_cast<int>(destroyed * 100 / buildings.size());
    msg::SCBattleResult result;
    result.set_timestamp(static_cast<float>(request.actualbattleelapse()) / 1000);
    result.set_levelresult(0);
    result.set_rewardpercent(0);
    result.set_cup(0);
    result.set_sparrewardpercent(0);
    result.set_conquermode(false);
    result.set_invadereward(0);
    result.set_destroyper(percent);
    result.set_iswin(percent >= 50);
    result.set_isresist(false);
    result.set_medalchange(0);
    result.set_battlepoint(0);
    result.set_battletype(request.battletype());
    result.set_uploadreport(true);
    client.send(result);
}

void viewRecord(Client& client, saved::Player&, const msg::CSGetBattleReportView& request)
{
    const std::string record = client.world.loadRecord(request.battleid());
    if (record.empty()) return client.refuse("The record of this battle is gone.");
    client.sendCustom(idOf(msg::SCBattleReport::descriptor()), record);
}

const Replies battle{&attackPlayer, &attackFortress, &battleResult, &viewRecord};

} // namespace

} // namespace server
