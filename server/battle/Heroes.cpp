/*
 * Adds heroes to a player's forces, and furnishes a base that nobody has built with wardens, tower
 * cores, tower traits and special rules. The strength of such a base follows from its level alone:
 * constant tables say from which level on it has a thing, and the steps of fortify copy the
 * matching rows into the battle message. Wardens and cores look for their tower among the
 * buildings of the battle, so these have to be in the message first. appointHero works on the
 * saved player instead, and tells him by mail.
 */
#include "server/battle/Heroes.h"

#include "server/battle/Units.h"
#include "server/chat/Mail.h"

#include <algorithm>

namespace server {

namespace {

constexpr int kMostStars = 2;
constexpr int kCoresOfASet = 3;

// Keys of ConfBuildingCore, and the groups of scripts/features/trigger_groups.lua.
enum Core { FrostCore = 1, StormCore = 2, MindCore = 3 };
enum Rule { ListeningPost = 1, Stronghold = 2, LastStand = 3 };

// From which level on a base has it, and from which with its second star.
struct Levels {
    // Each level reached counts as one star, and 0 stars mean that the base does not have the
    // thing yet. {3, 6} gives 0 at level 2, 1 at level 5 and 2 at level 6.
    int first, second;
    int star(int level) const { return (level >= first) + (level >= second); }
};
// clang-format off
constexpr struct { General general; int post; Levels levels; } kWardens[] = {
    {WardenHolt,     GunTower,  {3, 6}},
    {MajorStone,     RallyFlag, {5, 8}},
    {BaronessKessel, Cannon,    {7, 10}},
};
// For the first tower of the type.
constexpr struct { Core core; int tower; Levels levels; } kCores[] = {
    {FrostCore, GunTower, {2, 6}},
    {StormCore, Cannon,   {4, 8}},
    {MindCore,  Dome,     {5, 9}},
};
// For all towers of the type: rows of ConfBuildingCoreTraits.
enum Trait { Shackles = 41, Silence = 51 };
constexpr struct { Trait trait; int tower; int level; } kTraits[] = {{Shackles, Mortar, 6}, {Silence, FlameTower, 7}};
constexpr struct { Rule rule; int level; } kRules[] = {{Stronghold, 4}, {ListeningPost, 6}, {LastStand, 8}};
// clang-format on

const msg::DBattleBuilding* firstOfType(const msg::SCBattleInfo& battle, int type)
{
    const auto found = std::ranges::find(battle.buildings(), type, &msg::DBattleBuilding::type);
    return found == battle.buildings().end() ? nullptr : &*found;
}

void postWardens(World& world, msg::SCBattleInfo& battle, int level)
{
    for (const auto& [general, post, levels] : kWardens) {
        // A base without a building for his post goes without this warden. At level 5 Holt and
        // Stone may come with one star each, Kessel not before level 7.
        if (levels.star(level) == 0 || !firstOfType(battle, post)) continue;
        msg::DBattleDefenseHero& hero = *battle.mutable_defencer()->mutable_battleherogarrison()->add_defenseheros();
        hero.set_heroid(world.players.newId());
        hero.set_buildingtype(post);
        hero.set_confid(general);
        hero.set_level(1);
        hero.set_star(levels.star(level));
    }
}

void fitCores(msg::SCBattleInfo& battle, int level)
{
    for (const auto& [core, type, levels] : kCores) {
        const msg::DBattleBuilding* tower = firstOfType(battle, type);
        if (levels.star(level) == 0 || !tower) continue;
        msg::DBattleDefenseBuildingEquipInfo& set = *battle.add_defensebuildingequips();
        set.set_buildingid(tower->id());
        // The cores of a set are alike. At level 6 the first gun tower gets three frost cores of
        // two stars.
        while (set.equipcores_size() < kCoresOfASet) {
            msg::DBattleDefenseBuildingCore& fitted = *set.add_equipcores();
            fitted.set_confid(core);
            fitted.set_level(1);
            fitted.set_star(levels.star(level));
        }
    }
}

} // namespace

void appointHero(World& world, saved::Player& player, General general)
{
    const auto appoint = [&](auto& hero) {
        hero.set_heroid(world.players.newId());
        hero.set_confid(general);
        hero.set_level(1);
        hero.set_star(1);
        const std::string name = world.tables.text("ConfGeneral", general, "name");
        sendSystemMail(world, player, name, name + " has joined you, and takes command at once.", {heroBonus(general)});
    };
    msg::DBattleHeroGarrison& garrison = *player.mutable_forces()->mutable_heroes();
    auto& heroes = *garrison.mutable_troopheros();
    // Before the new hero is added, so that he begins with one star himself.
    for (msg::DBattleTroopHero& veteran : heroes) veteran.set_star(std::min(veteran.star() + 1, kMostStars));
    if (general == DoctorLind) {
        // There is a single place for this hero, so no squad is sought for him.
        appoint(*garrison.mutable_superweaponhero());
        garrison.mutable_superweaponhero()->set_superweaponid(player.human().id());
        return;
    }
    const auto heroesAt = [&](const saved::Building& yard) {
        return std::ranges::count(heroes, yard.common().id(), &msg::DBattleTroopHero::buildingid);
    };
    const saved::Building* post = nullptr;
    // The comparison is strict, so of equal squads the earlier one wins: with 2, 1 and 1 heroes it
    // is the second.
    for (const saved::Building& building : player.buildings())
        if (building.common().type() == TroopBuilding && (!post || heroesAt(building) < heroesAt(*post))) post = &building;
    if (!post) return;
    msg::DBattleTroopHero& hero = *heroes.Add();
    appoint(hero);
    // This is what heroesAt counts when the next hero comes.
    hero.set_buildingid(post->common().id());
}

void fortify(World& world, msg::SCBattleInfo& battle, int level)
{
    postWardens(world, battle, level);
    fitCores(battle, level);
    // A trait names a type and not a building, so no tower is looked up here.
    for (const auto& [trait, tower, from] : kTraits) {
        if (level < from) continue;
        msg::DBattleDefenseBuildingTraitsInfo& shared = *battle.add_defensebuildingtraits();
        shared.set_confid(trait);
        shared.set_buildingtype(tower);
    }
    for (const auto& [rule, from] : kRules)
        if (level >= from) battle.add_triggergroups(rule);
}

} // namespace server
