// The missions. Each kind has a level that rises when it is won; the list's state travels as barriers, by these ids.
#include "server/battle/Missions.h"

#include "server/Purse.h"
#include "server/battle/Bases.h"
#include "server/battle/Battles.h"
#include "server/battle/Heroes.h"
#include "server/battle/Units.h"

#include <army.pb.h>
#include <boss.pb.h>
#include <missions.pb.h>
#include <sea.pb.h>

namespace server {

namespace {

// A base is the barrier of its number, and its state the stars won there; the state of these is their level.
enum Barrier { WavesBarrier = 101, BossBarrier = 102, HarbourBarrier = 103, LastBattleBarrier = 104 };

// Who holds each base, and what its first conquest brings beside diamonds: a row of ConfActorSkinDisplay, or a hero.
struct Base {
    const char* commander;
    int skin = 0;
    General hero = NoGeneral;
};
constexpr Base kBases[kStrongestBase] = {
    {"Sergeant Brack", 0, CaptainReyes},
    {"Lieutenant Oss", 101},
    {"Captain Merrow", 0, Viper},
    {"Major Tull", 0, MajorStone},
    {"Colonel Varga", 301},
    {"Colonel Strand", 0, DoctorLind},
    {"Brigadier Kesh"},
    {"General Imber"},
    {"General Dorrow"},
    {"Marshal Krait"},
};
constexpr int kDiamondsPerStar = 5;

void sendProgress(Client& client, saved::Player& player, const msg::CSDefenseActivityInfo&)
{
    const saved::Forces& forces = player.forces();
    msg::SCDefenseActivityInfo info;
    const auto add = [&info](int id, int state) {
        msg::DDefenseBarrierInfo& barrier = *info.add_passedbarrierinfos();
        barrier.set_id(id);
        barrier.set_state(state);
    };
    for (int i = 0; i < forces.stars_size(); ++i) add(i + 1, forces.stars(i));
    add(WavesBarrier, forces.wavelevel());
    add(BossBarrier, forces.bosslevel());
    add(HarbourBarrier, forces.harbourlevel());
    add(LastBattleBarrier, forces.lastbattle() != 0);
    info.set_currbarrier(forces.stars_size() + 1);
    info.set_todaystar(0);
    info.set_honor(0);
    info.set_topstar(0);
    info.set_leftchallengetimes(0);
    info.set_alreadyboughtchallengetimes(0);
    info.set_swapstatus(0);
    client.send(info);
}

// ---- Bases

void grantSkin(Client& client, saved::Player& player, int display)
{
    constexpr const char* kSkins = "ConfActorSkinDisplay";
    constexpr int kOwned = 1;
    Tables& tables = client.world.tables;
    msg::DActorSkinInfo& wardrobe = *player.mutable_forces()->add_skins();
    wardrobe.set_actortype(static_cast<int>(tables.number(kSkins, display, "actorCategory")));
    wardrobe.set_skinid(display);
    msg::DSkinInfo& skin = *wardrobe.add_skins();
    skin.set_skinid(display);
    skin.set_logicdataid(static_cast<int>(tables.number(kSkins, display, "defaultSkinSn")));
    skin.set_status(kOwned);
    skin.set_expiretime(0);
    msg::SCActorSkinInfo news;
    *news.mutable_skininfos() = wardrobe;
    client.send(news);
}

void noteStars(Client& client, saved::Player& player, int index, int stars, msg::SCBattleResult& result)
{
    saved::Forces& forces = *player.mutable_forces();
    if (index == forces.stars_size()) {
        forces.add_stars(0);
        if (kBases[index].skin) grantSkin(client, player, kBases[index].skin);
        if (kBases[index].hero) appointHero(client.world, player, kBases[index].hero);
    }
    if (stars <= forces.stars(index)) return;
    payReward(client, Diamond, kDiamondsPerStar * (stars - forces.stars(index)), result);
    forces.set_stars(index, stars);
}

// ---- Waves

// From the list, or from the last one's result.
template <class Request>
void defend(Client& client, saved::Player& player, const Request&)
{
    const int level = player.forces().wavelevel();
    msg::SCBattleInfo battle = newBattle(client.world, WaveBattle);
    battle.set_battlename("Hold the line, level " + std::to_string(level));
    addWaves(client.world, battle, level);
    addDefender(client.world, battle, player, Spoils::None);
    beginBattle(client, battle, [level](Client& owner, saved::Player& defender, const Outcome& outcome, msg::SCBattleResult& result) {
        if (!outcome.won) return;
        defender.mutable_forces()->set_wavelevel(level + 1);
        payReward(owner, Steel, 100 * level * outcome.stars, result);
    });
}

// ---- The boss: it is whole again in every battle, and pays by the harm done to it.

void fightBoss(Client& client, saved::Player& player, const msg::CSEnterManualBossBattle&)
{
    constexpr int kDamagePerGold = 10;
    msg::SCBattleInfo battle = newBattle(client.world, BossBattle);
    addAttacker(client.world, battle, player);
    addBoss(client.world, battle, player.forces().bosslevel(), player.forces().bossdamage());
    beginBattle(client, battle, [](Client& owner, saved::Player& attacker, const Outcome& outcome, msg::SCBattleResult& result) {
        takeLosses(owner, attacker, outcome);
        payReward(owner, Gold, outcome.bossDamage / kDamagePerGold, result);
        saved::Forces& forces = *attacker.mutable_forces();
        forces.set_bossdamage(std::max(forces.bossdamage(), outcome.bossDamage));
        if (outcome.percent < 100 || !owner.world.tables.has("ConfBossAllocation", forces.bosslevel() + 1)) return;
        forces.set_bosslevel(forces.bosslevel() + 1);
        forces.clear_bossdamage();
    });
}

// ---- The harbour: the navy lends a squadron, which his own ships join.

void fightAtSea(Client& client, saved::Player& player, const msg::CSSeaStartBattle&)
{
    constexpr int kPrizePerStar = 40;
    constexpr std::pair<int, int> kSquadron[] = {{PatrolBoat, 2}, {Destroyer, 1}, {Submarine, 1}, {Hovercraft, 1}, {Carrier, 1}};
    World& world = client.world;
    const int level = player.forces().harbourlevel();
    saved::Player enemy = makeEnemy("Admiral Skerry", level);
    buildHarbour(world, enemy, level, static_cast<uint32_t>(level));

    msg::SCBattleInfo battle = newBattle(world, SeaBattle);
    for (const auto& [kind, count] : kSquadron) lendTroop(world, battle, actorOf(world.tables, kind, (level + 1) / 2), count);
    addAttacker(world, battle, player);
    addDefender(world, battle, enemy, Spoils::AtStake);
    fortify(world, battle, level);
    beginBattle(client, battle, [level](Client& owner, saved::Player& attacker, const Outcome& outcome, msg::SCBattleResult& result) {
        takeLosses(owner, attacker, outcome);
        payLoot(owner, outcome, result);
        if (!outcome.won) return;
        for (const int prize : {SeaGold, SeaOil}) payReward(owner, prize, kPrizePerStar * level * outcome.stars, result);
        attacker.mutable_forces()->set_harbourlevel(std::min(level + 1, kStrongestBase));
    });
}

const Replies missions{&sendProgress, &defend<msg::CSDefenseEnterChallenge>, &defend<msg::CSDefenseNextOrRetry>, &fightBoss, &fightAtSea};

} // namespace

void attackMission(Client& client, saved::Player& player, int64_t number)
{
    if (number < 1 || number > kStrongestBase) return client.refuse("There is no such mission.");
    if (number > player.forces().stars_size() + 1) return client.refuse("Win the mission before this one first.");
    const int level = static_cast<int>(number);
    saved::Player enemy = makeEnemy(kBases[level - 1].commander, level);
    buildBase(client.world, enemy, level, static_cast<uint32_t>(level));
    if (level == 1) disarm(client.world, enemy); // nobody should lose his first battle

    msg::SCBattleInfo battle = newBattle(client.world, CityBattle);
    addAttacker(client.world, battle, player);
    addDefender(client.world, battle, enemy, Spoils::AtStake);
    fortify(client.world, battle, level);
    beginBattle(client, battle, [level](Client& owner, saved::Player& attacker, const Outcome& outcome, msg::SCBattleResult& result) {
        takeLosses(owner, attacker, outcome);
        payLoot(owner, outcome, result);
        if (outcome.won) noteStars(owner, attacker, level - 1, outcome.stars, result);
    });
}

void sendSkins(Client& client, const saved::Player& player)
{
    if (player.forces().skins().empty()) return;
    msg::SCActorSkinInit skins;
    *skins.mutable_skininfos() = player.forces().skins();
    client.send(skins);
}

} // namespace server
