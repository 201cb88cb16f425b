/*
 * Turns saved players and table rows into the message from which the game plays a battle.
 * newBattle() comes first: it sets the id and the map, and by the map addAttacker() and
 * addDefender() decide who goes along and what stands. addWaves() and addBoss() fill in opponents
 * that are no players, and lendTroop() adds squads without a home. Units and buildings of players
 * get their plain strength from the tables first, and the percentages from research and statues on
 * top. The players handed in are only read.
 */
#include "server/battle/BattleInput.h"

#include "server/Bonuses.h"
#include "server/PowerUps.h"
#include "server/Purse.h"
#include "server/battle/Units.h"
#include "server/Research.h"

#include <cmath>

namespace server {

namespace {

constexpr const char* kWeapons = "ConfWeapon";
constexpr const char* kSkills = "ConfSkill";
constexpr int kLandMap = 2, kSeaMap = 3, kNearMap = 4;
constexpr int kBattleSeconds = 180;
constexpr int kGroups = 3;
constexpr int kLootPercent = 20;
enum Subtype { OfBuilding = 1, OfDecoration = 2, OfObject = 3 };

void describe(msg::DBattleHumanInfo& info, int64_t id, const std::string& name, int level)
{
    // Medals are zero for opponents who are no players; the overload below writes the real number
    // over it.
    info.set_id(id);
    info.set_name(name);
    info.set_level(level);
    info.set_medal(0);
}

void describe(msg::DBattleHumanInfo& info, const saved::Player& player)
{
    const msg::DHuman& human = player.human();
    describe(info, human.id(), human.name(), human.level());
    info.set_medal(human.medals());
    info.set_unionname(human.unionname());
}

void place(msg::DVector2& position, float x, float y)
{
    position.set_x(x);
    position.set_y(y);
}

template <class Fighter>
void setStrength(Fighter& fighter, int hp)
{
    // Overwrites hit points and bonuses, so it has to come before strengthen(), never after.
    fighter.set_hp(hp);
    fighter.set_atkadd(0);
    fighter.set_atkvalueadd(0);
}

template <class Fighter>
void strengthen(Fighter& fighter, Strength more)
{
    // Adding 50 rounds to the nearest: 335 hit points and 10 percent more give (335 * 110 + 50) /
    // 100 = 369. The product is made in 64 bits, since large hit points could overflow an int.
    fighter.set_hp(static_cast<int>((int64_t{fighter.hp()} * (100 + more.hitPoints) + 50) / 100));
    fighter.set_atkadd(fighter.atkadd() + more.damage);
}

// With what statues add.
Strength withBonuses(Strength researched, const saved::Player& owner, int hitPoints, int damage)
{
    // Percentages add up and do not multiply: 20 from research and 10 from statues make 30, not
    // 32.
    return {researched.hitPoints + bonusOf(owner, hitPoints), researched.damage + bonusOf(owner, damage)};
}

// The game takes a building's damage from the input, not from its weapons' rows. A power-up has weapons of its own.
template <class Building>
void arm(Tables& tables, Building& building, int sn, int powerUp = 0)
{
    const auto of = [&](int slot, const char* name) {
        // Slot 1 is read from column weapon1, or from alt2Weapon1 with power-up 2.
        const std::string column = (powerUp ? "alt" + std::to_string(powerUp) + "Weapon" : "weapon") + std::to_string(slot);
        return static_cast<float>(tables.number(kWeapons, field(tables, kBuildings, sn, column.c_str()), name));
    };
    building.set_sn(sn);
    // Arming resets the strength as well, so bonuses have to be added after the last call for a
    // building.
    setStrength(building, field(tables, kBuildings, sn, "hp"));
    building.set_damage1(of(1, "damage"));
    building.set_damageph1(of(1, "damagePH"));
    building.set_dotdamage1(of(1, "dotDamage"));
    building.set_damage2(of(2, "damage"));
    building.set_damageph2(of(2, "damagePH"));
    building.set_dotdamage2(of(2, "dotDamage"));
}

// ---- Troops

void startTroop(msg::DBattleTroop& troop, const std::string& id, int actor)
{
    troop.set_id(id);
    troop.set_belongsn(0);
    troop.set_actorsn(actor);
    troop.set_starlevel(0);
    troop.set_needremaintime(false);
    troop.set_remaintime(0);
}

msg::DBattleActor& enlist(Tables& tables, const msg::DBattleTroop& troop, msg::DBattleActor& soldier, const std::string& name, int actor)
{
    // Group, home and skin are copied from the troop at this moment, so they must be set before
    // the first soldier is enlisted.
    soldier.set_id(troop.id() + "-" + name);
    soldier.set_sn(actor);
    soldier.set_groupid(troop.groupid());
    soldier.set_belongid(troop.belongid());
    soldier.set_patrolstate(0);
    setStrength(soldier, field(tables, kActors, actor, "hp") + field(tables, "ConfActorSkinLogicData", troop.battleskin().skinsn(), "hp"));
    return soldier;
}

msg::DBattleActor& addSoldier(Tables& tables, msg::DBattleTroop& troop, int actor)
{
    // Taken before add_soldiers() makes the list longer; numbers start at 1.
    const std::string number = std::to_string(troop.soldiers_size() + 1);
    return enlist(tables, troop, *troop.add_soldiers(), number, actor);
}

// `side` keeps the ids apart when a player attacks himself.
void fillTroop(World& world, msg::DBattleTroop& troop, const char* side, const saved::Player& owner, const saved::Building& home)
{
    Tables& tables = world.tables;
    const google::protobuf::RepeatedField<int> units = unitsIn(world, home);
    const std::string homeId = std::to_string(home.common().id());
    // When nobody is ready yet, the troop still names the kind in training, so that it can be
    // shown with its remaining time.
    startTroop(troop, side + homeId, units.empty() ? unitOf(home) : units[0]);
    troop.set_belongid(homeId);
    troop.set_belongsn(home.common().confid());
    troop.set_buildingid(home.common().id());
    troop.set_serialnumber(home.place());
    // A saved group beyond 0 to 2 moves to the nearest valid one.
    troop.set_groupid(std::clamp(home.controlgroup(), 0, kGroups - 1));
    const int category = field(tables, kActors, troop.actorsn(), "category");
    // The skin goes in before the soldiers, because enlist() adds its hit points to theirs.
    for (const msg::DBattleSkin& skin : wornSkins(owner))
        if (skin.actortype() == category) *troop.mutable_battleskin() = skin;
    for (const int actor : units) addSoldier(tables, troop, actor).set_patrolstate(home.mode());
    troop.set_starlevel(starsOf(owner, category));
    // Only now, with all soldiers enlisted, so that the percentages also cover what the skin
    // added.
    const Strength more = withBonuses(unitStrength(tables, owner, category), owner, Effect::UnitHitPoints, Effect::UnitDamage);
    for (msg::DBattleActor& soldier : *troop.mutable_soldiers()) strengthen(soldier, more);
}

// Some heroes lead their squad in person.
void addHero(Tables& tables, msg::SCBattleInfo& battle, const msg::DBattleTroop& troop, const msg::DBattleTroopHero& hero)
{
    constexpr const char* kHeroUnits = "ConfHeroUnitLv";
    *battle.mutable_attacker()->mutable_battleherogarrison()->add_troopheros() = hero;
    // A hero without a row for exactly his level stays in the garrison list but does not appear as
    // a unit.
    for (const auto& [sn, row] : tables.rows(kHeroUnits)) {
        if (field(tables, kHeroUnits, sn, "heroSn") != hero.confid() || field(tables, kHeroUnits, sn, "heroLv") != hero.level()) continue;
        msg::DBattleHeroActor& person = *battle.add_herounits();
        person.set_heroid(hero.heroid());
        person.set_buildingid(hero.buildingid());
        const int actor = field(tables, kHeroUnits, sn, "actorSn");
        // Borrows the troop's group and home. His hit points are then written again from his own
        // row, because enlist() has added those of the squad's skin.
        enlist(tables, troop, *person.add_actors(), "hero" + std::to_string(hero.heroid()), actor)
            .set_hp(field(tables, kActors, actor, "hp"));
        return;
    }
}

// ---- The weapon command

// The basic ones first. Who has researched a VIP's skill keeps it.
void addSkills(World& world, msg::SCBattleInfo& battle, const saved::Player& attacker)
{
    Tables& tables = world.tables;
    const int64_t level = levelOf(world, attacker, WeaponCommand);
    // Counts back to where the skill's first level came in: level 3 that needs a command of 7
    // gives 7 - 3 + 1 = 5. So a skill keeps its place in the order as it is researched further.
    const auto unlockedAt = [&](int sn) { return tables.number(kSkills, sn, "barrackLevel") - tables.number(kSkills, sn, "level") + 1; };
    std::vector<int> skills;
    for (const int tech : attacker.techs())
        if (tables.has(kSkills, tech) && unlockedAt(tech) <= level &&
            (tables.number(kSkills, tech, "level") > 1 || tables.number(kSkills, tech, "needVipSn") <= attacker.human().viplevel()))
            skills.push_back(tech);
    // Stable, so skills unlocked at the same level stay in the order of the player's techs.
    std::ranges::stable_sort(skills, {}, unlockedAt);
    // Choosing and sorting are done with the researched rows; poweredSkill() comes last, as it may
    // give another row.
    for (const int skill : skills) battle.add_skills(poweredSkill(world, attacker, skill));

    int points = bonusOf(attacker, Effect::CommandPoints);
    for (const saved::Building& building : attacker.buildings())
        if (building.common().type() == WeaponCommand) points += static_cast<int>(numberOf(world, building, "commandPoint"));
    battle.mutable_attacker()->set_command(points);
}

// Rows of ConfSuperWeaponType, and of their plain skins: one to attack with, one that guards a base.
enum SuperWeapon { Colossus = 1, Stormcloud = 2 };
constexpr int kLongBarrels = 1; // ConfSuperWeaponEx

// It comes with a level of its building, and gains a level with every second one after that.
std::optional<msg::DBattleSuperWeapon> superWeaponOf(World& world, const saved::Player& owner, SuperWeapon type, const char* id)
{
    constexpr const char *kTypes = "ConfSuperWeaponType", *kLevels = "ConfSuperWeapon";
    Tables& tables = world.tables;
    // How many levels the building is above the one that brings the weapon; below zero there is
    // none yet.
    int64_t spare = levelOf(world, owner, field(tables, kTypes, type, "barrackBuildingType")) - field(tables, kTypes, type, "barrackLevel");
    if (!tables.has(kTypes, type) || spare < 0) return std::nullopt;
    int sn = field(tables, kTypes, type, "firstLevelId");
    // Brought at building level 4 and now at 9, 5 are spare: two steps up, and one is left over.
    // The last row of the chain ends it sooner.
    for (; spare >= 2 && field(tables, kLevels, sn, "nextLevelSn") != 0; spare -= 2) sn = field(tables, kLevels, sn, "nextLevelSn");

    msg::DBattleSuperWeapon weapon;
    weapon.set_battleid(id);
    weapon.set_id(owner.human().id());
    weapon.set_sn(sn);
    weapon.set_star(field(tables, kTypes, type, "firstStartId"));
    weapon.set_skinsn(type);
    weapon.set_groupid(0);
    weapon.set_hpaddper(0);
    if (type == Colossus) {
        msg::DBattleSuperWeaponEX& barrels = *weapon.add_exlist();
        barrels.set_sn(kLongBarrels);
        barrels.set_star(1);
    }
    setStrength(weapon, field(tables, kActors, field(tables, kLevels, sn, "actorSn"), "hp"));
    return weapon;
}

// ---- The base

bool standsOnMap(const saved::Building& building, bool atSea)
{
    const msg::DCommonBuilding& common = building.common();
    const bool inside = common.x() >= 0 && common.y() >= 0 && common.x() < kBattleSide && common.y() < kBattleSide;
    // A new building does not count until it is finished, while one being upgraded does. Those at
    // sea are left out of a battle on land.
    return inside && common.status() != UnderConstruction && (atSea || !building.atsea());
}

// Scenery takes no part in the fight; that it stands in the way is said cell by cell.
void blockFootprint(World& world, msg::SCBattleInfo& battle, const saved::Building& scenery)
{
    const msg::DCommonBuilding& common = scenery.common();
    // A cell's index is y + x * kBattleSide; allowDropsAround() takes it apart in the same way.
    for (int x = 0; x < numberOf(world, scenery, "width"); ++x)
        for (int y = 0; y < numberOf(world, scenery, "height"); ++y) battle.add_blockarea(common.y() + y + (common.x() + x) * kBattleSide);
}

msg::DBattleBuilding& addStanding(World& world, msg::SCBattleInfo& battle, const saved::Building& standing)
{
    const msg::DCommonBuilding& common = standing.common();
    msg::DBattleBuilding& building = *battle.add_buildings();
    building.set_id(std::to_string(common.id()));
    building.set_type(common.type());
    building.set_subtype(common.type() == Decoration ? OfDecoration : common.type() == SceneObject ? OfObject : OfBuilding);
    place(*building.mutable_pos(), static_cast<float>(common.x()), static_cast<float>(common.y()));
    building.set_buildingstatus(common.status() == Upgrading ? Upgrading : Idle); // what is cleared away has no scaffold
    building.set_destroypoint(field(world.tables, kBuildings, common.confid(), "destroyPoint"));
    arm(world.tables, building, common.confid());
    // Scenery is listed among the buildings too, so that it can be drawn; the cells come in
    // addition.
    if (building.subtype() != OfBuilding) blockFootprint(world, battle, standing);
    return building;
}

// A part of what the bunkers do not hide is at stake.
int64_t lootOf(World& world, const saved::Player& defender, int currency)
{
    int64_t hidden = 0;
    for (const saved::Building& building : defender.buildings())
        if (building.common().type() == Bunker) hidden += numberOf(world, building, "reservePercentage");
    // With 10000 in stock and 30 percent hidden, 7000 are open and 1400 at stake. Bunkers that
    // together hide more than 100 percent give zero, not a negative amount.
    return stockOf(defender.human(), currency) * std::max<int64_t>(0, 100 - hidden) / 100 * kLootPercent / 100;
}

void storeLoot(World& world, msg::SCBattleInfo& battle, const saved::Player& defender, int currency)
{
    const int64_t loot = lootOf(world, defender, currency);
    const int64_t capacity = capacityOf(world, defender, currency);
    // Goes over the buildings already in the battle, so these must be complete before.
    for (msg::DBattleBuilding& building : *battle.mutable_buildings()) {
        const int64_t open = 100 - world.tables.number(kBuildings, building.sn(), "reservePercentage"); // the rest is safe in its store
        // Each store gets a part by its capacity: of 1400, a store for 5000 out of 20000 gets 350,
        // and 280 if it keeps 20 percent back. Divisions round down, and without any capacity the
        // share is zero.
        const int64_t share = capacity > 0 ? loot * capacityOf(world.tables, building.sn(), currency) / capacity * open / 100 : 0;
        if (share <= 0) continue;
        msg::DBattleBuildingResource& resource = *building.add_resources();
        resource.set_type(currency);
        resource.set_count(share);
        // Crystals are also summed up for the whole battle; newBattle() starts that sum at zero.
        if (currency == Crystal) battle.set_crystalreward(battle.crystalreward() + static_cast<int>(share));
    }
}

// The game keeps drops away from buildings by itself, but not from a boss.
void allowDropsAround(msg::SCBattleInfo& battle, Cell corner, int width)
{
    constexpr int kClearance = 4;
    // The upper end is excluded: a boss 6 cells wide at 27 closes 23 to 36.
    const auto isNear = [width](int at, int first) { return at >= first - kClearance && at < first + width + kClearance; };
    // A cell is barred only when it is near along both axes, which leaves a square hole around the
    // boss.
    for (int index = 0; index < kBattleSide * kBattleSide; ++index)
        if (!isNear(index / kBattleSide, corner.x) || !isNear(index % kBattleSide, corner.y)) battle.add_groundarea(index);
    *battle.mutable_airarea() = battle.groundarea();
}

// ---- Waves

// It shows the middle of the land map, and that larger, since a defence is seen as a whole.
bool fitsNearMap(const msg::SCBattleInfo& battle)
{
    // The limits on x + y and y - x form a rectangle turned by 45 degrees around the middle of the
    // map. A centre 10 cells beyond the middle on both axes gives 20 and fits; at 19 cells it
    // gives 38 and does not.
    constexpr float kAcross = 36, kUpwards = 41, kHalfBuilding = 2;
    return std::ranges::all_of(battle.buildings(), [](const msg::DBattleBuilding& building) {
        const float x = building.pos().x() + kHalfBuilding, y = building.pos().y() + kHalfBuilding;
        return building.subtype() != OfBuilding || (std::abs(x + y - kBattleSide) <= kAcross && std::abs(y - x) <= kUpwards);
    });
}

// From which level on a kind comes, in which wave first, and so many of it for every so many levels.
struct Raiders {
    int category;
    int level;
    int wave;
    int count;
    int levels;
};
// clang-format off
constexpr Raiders kRaiders[] = {
    {Rifleman,  1,  1, 3, 1},
    {Gunner,    2,  2, 1, 2},
    {Rocketeer, 3,  2, 1, 1},
    {Jeep,      4,  1, 1, 3},
    {Tank,      4,  3, 1, 3},
    {Gunship,   5,  3, 1, 3},
    {Artillery, 7,  3, 1, 4},
    {Bomber,    9,  4, 1, 6},
};
// clang-format on

// In percent: once levels give no more.
int armourOf(int level) { return 10 * std::max(0, level - 10); }

void addRaiders(Tables& tables, msg::SCBattleInfo& battle, const Raiders& kind, int level, int wave)
{
    constexpr int kFirstSecond = 3, kSecondsApart = 22, kMost = 24;
    constexpr int kSides[] = {8, 6, 4}; // of the map; the fourth lies below the display
    msg::DBattleNPCTroop& troop = *battle.mutable_npcbattleinfo()->add_npctroops();
    // Counts the troop just added, so the ids number the troops through all waves and are not the
    // number of a wave.
    const int number = battle.npcbattleinfo().npctroops_size();
    troop.set_id("wave" + std::to_string(number));
    troop.set_waveid(wave);
    // Waves come at 3, 25, 47, 69 and 91 seconds, the last of them well within the 180 of a
    // battle.
    troop.set_attacktime(kFirstSecond + kSecondsApart * (wave - 1));
    // Each wave from the next side, every second kind from the one after. The very first come where a new base has its tower.
    troop.set_attackdirection(kSides[(level + wave - 1 + (kind.category + 1) % 2) % std::ssize(kSides)]);

    // Two levels raise the units by one; beyond the last row actorOf() stays with the strongest.
    const int actor = actorOf(tables, kind.category, (level + 1) / 2);
    // At level 10 that is 3 Tank, and 24 Rifleman instead of 30. At least one comes even where the
    // division gives zero.
    for (int i = 1; i <= std::clamp(kind.count * level / kind.levels, 1, kMost); ++i) {
        msg::DBattlleNPCActor& soldier = *troop.add_npcsoldiers();
        soldier.set_id(troop.id() + "-" + std::to_string(i));
        soldier.set_sn(actor);
        soldier.set_allrate(0);
        // Level 12 has an armour of 20, so 500 hit points become 600.
        setStrength(soldier, field(tables, kActors, actor, "hp") * (100 + armourOf(level)) / 100);
    }
}

} // namespace

int unitOf(const saved::Building& home)
{
    // Those who are ready go before those in training. 0 means an empty home, which addAttacker()
    // skips.
    return !home.actors().empty() ? home.actors(0) : !home.trainees().empty() ? home.trainees(0) : 0;
}

std::vector<msg::DBattleSkin> wornSkins(const saved::Player& owner)
{
    std::vector<msg::DBattleSkin> worn;
    for (const msg::DActorSkinInfo& wardrobe : owner.forces().skins()) {
        for (const msg::DSkinInfo& skin : wardrobe.skins()) {
            // Of the skins listed for a kind of unit only the one chosen by its wardrobe counts,
            // and it is passed on by the id under which enlist() looks up its hit points.
            if (skin.skinid() != wardrobe.skinid()) continue;
            worn.emplace_back().set_actortype(wardrobe.actortype());
            worn.back().set_skinsn(skin.logicdataid());
        }
    }
    return worn;
}

int actorOf(Tables& tables, int category, int level)
{
    int sn = field(tables, "ConfActorType", category, "actorSn");
    // Level 1 is the first row; a level beyond the end of the chain gives its last row.
    for (; level > 1 && field(tables, kActors, sn, "nextLevelSn") != 0; --level) sn = field(tables, kActors, sn, "nextLevelSn");
    return sn;
}

msg::SCBattleInfo newBattle(World& world, int type)
{
    msg::SCBattleInfo battle;
    battle.set_battleid(world.players.newId());
    battle.set_battletype(type);
    // The map chosen here decides later whether ships take part, so the type has to be right from
    // the start.
    battle.set_stageid(world.tables.flag("ConfBattleTypeInfo", type, "isSea") ? kSeaMap : kLandMap);
    battle.set_durtime(kBattleSeconds);
    battle.set_summoningunitprefix("new-");
    battle.set_conquermode(false);
    battle.set_groupopen(false);
    battle.set_crystalreward(0);
    battle.set_invadereward(0);
    world.players.changed();
    return battle;
}

void addAttacker(World& world, msg::SCBattleInfo& battle, const saved::Player& attacker)
{
    describe(*battle.mutable_attacker(), attacker);
    for (const saved::Building& home : attacker.buildings()) {
        const int type = home.common().type();
        // At sea the yards on land send their squads as well, along with the ships.
        const bool goes = type == TroopBuilding || (battle.stageid() == kSeaMap && (type == SeaTroopBuilding || type == LandingShip));
        if (!goes || unitOf(home) == 0) continue;
        msg::DBattleTroop& troop = *battle.add_atksoldiers();
        fillTroop(world, troop, "a", attacker, home);
        // Nobody is ready: the troop goes in without soldiers and with the time left, which is
        // zero rather than negative when that moment has passed.
        if (troop.soldiers().empty()) {
            troop.set_needremaintime(true);
            troop.set_remaintime(std::max<int64_t>(0, home.trainedat() - world.now()));
            continue;
        }
        // The choice of groups is opened as soon as one squad that is ready is outside the first
        // group.
        if (troop.groupid() != 0) battle.set_groupopen(true);
        for (const msg::DBattleTroopHero& hero : attacker.forces().heroes().troopheros())
            if (hero.buildingid() == home.common().id()) addHero(world.tables, battle, troop, hero);
    }
    addSkills(world, battle, attacker);
    const auto weapon = superWeaponOf(world, attacker, Colossus, "colossus");
    // The hero of the super weapon is passed on only together with the weapon.
    if (!weapon) return;
    *battle.mutable_atksuperweapon() = *weapon;
    if (const msg::DBattleHeroGarrison& heroes = attacker.forces().heroes(); heroes.has_superweaponhero())
        *battle.mutable_attacker()->mutable_battleherogarrison()->mutable_superweaponhero() = heroes.superweaponhero();
}

void lendTroop(World& world, msg::SCBattleInfo& battle, int actor, int count)
{
    msg::DBattleTroop& troop = *battle.add_atksoldiers();
    // Taken after the troop was added, so it is at least 1 and the home's id below zero. Lent
    // soldiers keep their plain strength: no research, statues or skins of the attacker.
    const int number = battle.atksoldiers_size();
    startTroop(troop, "lent" + std::to_string(number), actor);
    troop.set_buildingid(-number); // it has no home, but the game tells troops by them
    while (troop.soldiers_size() < count) addSoldier(world.tables, troop, actor);
}

void addDefender(World& world, msg::SCBattleInfo& battle, const saved::Player& defender, Spoils spoils)
{
    // Read before the near map can replace the stage further down.
    const bool atSea = battle.stageid() == kSeaMap;
    describe(*battle.mutable_defencer(), defender);
    *battle.mutable_defencer()->mutable_battleherogarrison()->mutable_defenseheros() = defender.forces().heroes().defenseheros();
    for (const saved::Building& building : defender.buildings()) {
        if (!standsOnMap(building, atSea)) continue;
        msg::DBattleBuilding& standing = addStanding(world, battle, building);
        if (const saved::PowerUp* powerUp = powerUpOfTower(world, defender, building.common().id())) {
            standing.set_strengthenlevel(powerUp->option());
            // Arms the tower a second time with the other weapons. That resets its strength, so it
            // stands before strengthen().
            arm(world.tables, standing, building.common().confid(), powerUp->option());
        }
        const Strength researched = buildingStrength(world.tables, defender, building.common().confid());
        strengthen(standing, withBonuses(researched, defender, Effect::BuildingHitPoints, Effect::BuildingDamage));
        if (standing.dotdamage1() > 0) { // the game adds to shots, not to flames
            // Uses the bonus that strengthen() has just set: with 15 percent, flames of 20 become
            // 23.
            const float stronger = 1 + static_cast<float>(standing.atkadd()) / 100;
            standing.set_damageph1(std::round(standing.damageph1() * stronger));
            standing.set_dotdamage1(std::round(standing.dotdamage1() * stronger));
        }
        // Squads in the yards do not defend. Flags do, and at sea the troop ships as well.
        const bool guards = building.common().type() == RallyFlag || (atSea && building.common().type() == SeaTroopBuilding);
        if (guards && !unitsIn(world, building).empty()) fillTroop(world, *battle.add_defsoldiers(), "d", defender, building);
    }
    // Needs all buildings in place, since a single one out of sight keeps the larger map.
    if (battle.battletype() == WaveBattle && fitsNearMap(battle)) battle.set_stageid(kNearMap);
    if (auto weapon = superWeaponOf(world, defender, Stormcloud, "stormcloud")) {
        // Over the middle of a base; before a harbour, off its beach.
        place(*weapon->mutable_pos(), kBattleSide / 2, atSea ? kShore - 3 : kBattleSide / 2);
        *battle.mutable_defsuperweapon() = *weapon;
    }
    if (spoils == Spoils::None) return;
    // Comes after the buildings, which carry the shares. Power is never at stake.
    for (const int currency : {Gold, Oil, Steel, Crystal}) storeLoot(world, battle, defender, currency);
}

msg::SCBattleInfo attackOn(World& world, const saved::Player& attacker, const saved::Player& defender, Spoils spoils)
{
    msg::SCBattleInfo battle = newBattle(world, CityBattle);
    addAttacker(world, battle, attacker);
    addDefender(world, battle, defender, spoils);
    return battle;
}

void addWaves(World& world, msg::SCBattleInfo& battle, int level)
{
    describe(*battle.mutable_attacker(), 0, "Raiders", level);
    // Level 1 has 2 waves, level 6 has 4, and from level 9 on there are 5.
    const int waves = std::min(2 + level / 3, 5);
    // A kind that has joined stays in all later waves. At level 4 the first brings Rifleman and
    // Jeep, the second adds Gunner and Rocketeer, the third Tank.
    for (int wave = 1; wave <= waves; ++wave)
        for (const Raiders& kind : kRaiders)
            if (level >= kind.level && wave >= kind.wave) addRaiders(world.tables, battle, kind, level, wave);
    // Up to level 10 there is no armour, and so no buff. Above that the percentage goes out here
    // as well as in the hit points of each raider.
    if (armourOf(level) == 0) return;
    constexpr int kArmour = 2; // ConfBattleBuff
    msg::DBattleBuffInfo& armour = *battle.mutable_npcbattleinfo()->add_buffs();
    armour.set_buffid(kArmour);
    armour.set_buffvalue(armourOf(level));
}

void addBoss(World& world, msg::SCBattleInfo& battle, int level, int64_t bestDamage)
{
    constexpr const char* kBosses = "ConfBossAllocation";
    constexpr int kGuns = 12, kAdrenaline = 8, kDoses = 3;
    Tables& tables = world.tables;
    describe(*battle.mutable_defencer(), 0, tables.text(kBosses, level, "name"), level);
    // Hit points come from the row of the building that stands for the boss, not from the boss's
    // own row.
    const int hp = field(tables, kBuildings, field(tables, kBosses, level, "buildingSn"), "hp");
    for (const int skill : battle.skills()) { // of the attacker, who comes first
        if (field(tables, kSkills, skill, "skillType") != kAdrenaline) continue;
        msg::DBattleSkill& limited = *battle.add_battleskills();
        limited.set_sn(skill);
        limited.set_needamount(true);
        limited.set_amount(kDoses);
    }

    msg::DBattleBossInfo& boss = *battle.mutable_bossbattleinfo();
    boss.set_maxhurt(bestDamage);
    // The boss starts unhurt, so total, remaining and percent have to agree.
    boss.set_totalhp(hp);
    boss.set_lefthp(hp);
    boss.set_lefthppercent("100");
    msg::DBattleBossUnit& body = *boss.mutable_bossunit();
    body.set_id("boss");
    body.set_sn(level);
    body.set_hp(hp);
    // A little below the middle of the map: what its wounds cost it is written high above it, and must not reach the display.
    constexpr int kBelow = 3;
    const int width = field(tables, kBosses, level, "width"), middle = (kBattleSide - width) / 2;
    // One more on x and the same less on y leaves x + y as it was, so the boss slides along a
    // diagonal of the grid, which the display shows as downwards.
    const Cell corner{middle + kBelow, middle - kBelow};
    place(*body.mutable_pos(), static_cast<float>(corner.x), static_cast<float>(corner.y));
    allowDropsAround(battle, corner, width);

    for (int slot = 1; slot <= kGuns; ++slot) {
        // The columns carry the slot at their end, as in w1 or xLocation1. They are read as real
        // numbers because places may lie between cells.
        const auto of = [&](const char* name) { return tables.real(kBosses, level, (name + std::to_string(slot)).c_str()); };
        // An empty slot is passed over and does not end the list, as later ones may be in use.
        if (of("w") == 0) continue;
        msg::DBattleBossWeapon& gun = *body.add_weapones();
        // A boss's gun is a row of the buildings, so it is armed like a tower, but gets no
        // bonuses.
        arm(tables, gun, static_cast<int>(of("w")));
        place(*gun.mutable_pos(), static_cast<float>(of("xLocation")), static_cast<float>(of("yLocation")));
    }
}

} // namespace server
