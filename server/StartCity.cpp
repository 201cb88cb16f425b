// The city that a new player finds: a small base in the middle, and trees and rocks around it.
#include "server/Bonuses.h"
#include "server/Builders.h"
#include "server/Ground.h"

#include <random>

namespace server {

namespace {

struct StartBuilding {
    int type;
    Cell cell;
};
// clang-format off
constexpr StartBuilding kBase[] = {
    // type           x   y
    {Headquarters,   {26, 16}},
    {TroopBuilding,  {34, 15}},
    {RallyFlag,      {38, 20}},
    {Barracks,       {33,  9}},
    {ResearchAgency, {19, 16}},
    {WeaponCommand,  {27, 24}},
    {GoldMine,       {21, 10}},
    {OilPump,        {21,  5}},
    {GoldStore,      {21, 22}},
    {OilStore,       {22, 26}},
    {PowerStore,     {32, 26}},
    {GunTower,       {32, 22}},
};
// clang-format on
constexpr Cell kWallStart{26, 14};
constexpr int kWalls = 5;

void foundBase(World& world, saved::Player& player)
{
    const auto add = [&](int type, Cell cell) {
        if (world.tables.has(kBuildings, firstLevelOf(type))) addBuilding(world, player, type, firstLevelOf(type), cell);
    };
    for (const auto& [type, cell] : kBase) add(type, cell);
    for (int i = 0; i < kWalls; ++i) add(Wall, {kWallStart.x + i, kWallStart.y});
}

// The same for every player, and none in the clearing in which the base grows first.
void scatterObjects(World& world, saved::Player& player)
{
    constexpr int kWanted = 28, kTries = 400, kSide = 58;
    constexpr Cell kClearingFrom{15, 0}, kClearingTo{41, 31};
    std::vector<int> kinds;
    for (const auto& [sn, row] : world.tables.rows(kObjects))
        kinds.insert(kinds.end(), static_cast<size_t>(world.tables.number(kObjects, sn, "respawnWeight")), sn);
    if (kinds.empty()) return;
    const auto inClearing = [&](Cell at) {
        return at.x >= kClearingFrom.x && at.x <= kClearingTo.x && at.y >= kClearingFrom.y && at.y <= kClearingTo.y;
    };
    std::minstd_rand chance;
    for (int tries = 0, placed = 0; tries < kTries && placed < kWanted; ++tries) {
        const int conf = kinds[chance() % kinds.size()];
        const Cell cell{static_cast<int>(chance() % kSide), static_cast<int>(chance() % kSide)};
        if (inClearing(cell) || !isFree(world, player, SceneObject, conf, cell)) continue;
        addBuilding(world, player, SceneObject, conf, cell);
        ++placed;
    }
}

// The last seconds of a work cost nothing.
void grantFreeSeconds(saved::Player& player)
{
    constexpr int kSeconds = 10;
    for (const int effect : {Effect::FreeBuildingSeconds, Effect::FreeResearchSeconds}) {
        msg::DBuffInfo& bonus = *player.add_bonuses();
        bonus.set_buffclass(kPlayerBonus);
        bonus.set_buffeffecttype(effect);
        bonus.set_addvalue(kSeconds);
        bonus.set_addpercentage(0);
    }
}

// The first level of every line of research, and one line to work on them.
void startResearch(World& world, saved::Player& player)
{
    for (const auto& [sn, row] : world.tables.rows("ConfTechIndex")) player.add_techs(sn);
    msg::DResearchWorker& line = *player.add_lines();
    line.set_id(world.players.newId());
    line.set_techid(0);
    line.set_lefttime(0);
    line.set_lifetime(0);
    line.set_leftlifetime(0);
    line.set_hasspeedup(false);
    line.set_type(1);
}

} // namespace

void startCity(World& world, saved::Player& player)
{
    foundBase(world, player);
    scatterObjects(world, player);
    player.mutable_human()->set_load(loadOf(world, player));
    player.mutable_human()->set_loadmax(loadLimitOf(world, player));
    grantFreeSeconds(player);
    addWorker(world, player);
    startResearch(world, player);
}

} // namespace server
