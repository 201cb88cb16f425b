/*
 * Lays out whole bases for players who have not built them. A Builder works on one saved::Player
 * and keeps a grid of the cells in use, from which it finds room for the next building. The order
 * of calls matters: found() sets the headquarters and the research, walls and belts follow, and
 * man() and stock() come after them, since they fill what is standing by then. Chance comes from
 * one seeded generator, so adding, dropping or moving a single draw changes every later choice for
 * the same seed.
 */
#include "server/battle/Bases.h"

#include "server/Ground.h"
#include "server/Research.h"
#include "server/Purse.h"
#include "server/battle/BattleInput.h"
#include "server/battle/Units.h"

#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <random>
#include <span>

namespace server {

namespace {

enum Economy { CrystalStore = 22, PowerPlant = 23, PowerStore = 24, SteelStore = 28, CrystalDrill = 29 };
enum Military { Radar = 30, VehicleFactory = 32, Airfield = 33 };

// From the middle outwards: what stands in each belt, and how many cells from the middle it would like to be.
struct Belt {
    int distance;
    std::vector<int> types;
};
// Filled in this order, so the inner belts choose their cells first and the outer ones take what
// is left.
const Belt kBelts[] = {
    {5, {Dome, Mortar, Flak}},
    {6, {GoldStore, Cannon, OilStore, FlameTower, SteelStore, CrystalStore}},
    {9, {Bunker, ResearchAgency, WeaponCommand, PowerStore, Radar, GroundMine, AirMine}},
    {11, {GoldMine, Barracks, OilPump, TroopBuilding, SteelWorks, VehicleFactory, CrystalDrill, Airfield, PowerPlant}},
    {16, {GunTower, RallyFlag}},
};
const Belt kHomeBelt = {12, {TitaniumFactory}};
const Belt kHarbourBelts[] = {
    {5, {GunTower, GoldStore, Flak, OilStore, Mortar, SteelStore}},
    {8, {GoldMine, OilPump, Cannon}},
};

// What the yards and the flags are filled with, in turn, as far as the level has come.
struct Squad {
    int category;
    int level;
};
// Each of these lists needs an entry for level 1: man() takes a remainder by the number of kinds
// that the level has, which must not be zero.
constexpr Squad kSquads[] = {
    {Gunner, 2}, {Rifleman, 1}, {Rocketeer, 2}, {Tank, 3}, {Gunship, 5}, {Artillery, 4}, {Medic, 6}, {RocketTruck, 7}};
constexpr Squad kGuards[] = {{Tank, 7}, {Rocketeer, 4}, {Rifleman, 1}};
constexpr Squad kFleet[] = {{PatrolBoat, 1}, {Destroyer, 3}, {Submarine, 5}};

// The cells that may be built on, from `first` to before `end`.
struct Land {
    Cell first, end;
};
// Must be no less than the widest gap given to fits(), which is 3 in plant(): fits() looks that
// far beyond a footprint without checking the edge of the grid.
constexpr int kMargin = 4;

class Builder {
public:
    // The generator treats a seed of 0 like 1, so adding one keeps those two seeds apart.
    Builder(World& world, saved::Player& player, int level, uint32_t seed, Land land, Cell middle)
        : m_world(world), m_tables(world.tables), m_player(player), m_level(std::clamp(level, 1, kStrongestBase)), m_chance(seed + 1),
          m_land(land), m_middle(middle)
    {
        // Marks what the player already has, so that completeBase() builds around it.
        for (const saved::Building& standing : player.buildings())
            cover(standing.common().type(), standing.common().confid(), {standing.common().x(), standing.common().y()});
    }

    void found()
    {
        // Has to run before the walls and belts: what is allowed follows from the headquarters,
        // and rowOf() reads the level of some types from the research.
        const int conf = rowOf(Headquarters, m_level);
        const int half = sizeOf(Headquarters, conf) / 2;
        put(Headquarters, conf, {m_middle.x - half, m_middle.y - half});
        research();
    }

    // One ring as wide as the walls reach, or two when there are enough for that.
    void raiseWalls()
    {
        constexpr int kInner = 8, kOuter = 13, kSmallest = 3, kWallsPerCell = 8;
        // A square ring at distance d has 8 * d cells. So 100 walls give 12 and one ring at 8,
        // which takes 64; 168 walls give 21 and both rings, 64 + 104; 20 walls give 2, too few for
        // any.
        const int cells = static_cast<int>(allowedOf(m_world, m_player, Wall)) / kWallsPerCell;
        if (cells >= kSmallest) ring(std::min(cells, kInner));
        if (cells >= kInner + kOuter) ring(kOuter);
    }

    void fill(const Belt& belt)
    {
        // Taking one of each type in turn spreads those of a type around the base.
        std::vector<int> types;
        // Nothing is built while the list is gathered, so missing() stays the same through all
        // rounds. With 1 Dome, 3 Mortar and 2 Flak missing the list becomes Dome, Mortar, Flak,
        // Mortar, Flak, Mortar.
        for (int round = 0; round < kMostOfType; ++round)
            for (const int type : belt.types)
                if (round < missing(type) && m_tables.has(kBuildings, firstLevelOf(type))) types.push_back(type);
        const double start = draw(360) * std::numbers::pi / 180;
        for (size_t i = 0; i < types.size(); ++i) {
            const double angle = start + 2 * std::numbers::pi * static_cast<double>(i) / static_cast<double>(types.size());
            // Dividing by the larger part stretches the circle: at 45 degrees a distance of 5
            // gives a reach of 7.07, and so 5 cells along both axes.
            const double reach = belt.distance / std::max(std::abs(std::cos(angle)), std::abs(std::sin(angle))); // on a square
            build(types[i], {m_middle.x + static_cast<int>(std::lround(reach * std::cos(angle))),
                             m_middle.y + static_cast<int>(std::lround(reach * std::sin(angle)))});
        }
    }

    // What only a player's own base has. The dock comes first, since it allows the others.
    void fillHome()
    {
        fill(kHomeBelt);
        for (const int type : {Dock, LandingShip, SeaTroopBuilding})
            while (missing(type) > 0) {
                // Places are numbered from 1, so the next is one more than those standing. When
                // there is none left the loop has to stop, as missing() would stay above zero.
                const std::optional<Cell> cell = fixedPlaceOf(m_world, type, countOf(type) + 1);
                if (!cell) break;
                put(type, rowOf(type, unitLevel()), *cell);
            }
    }

    saved::Building& put(int type, int conf, Cell cell)
    {
        // All that a Builder adds passes through here, which keeps the grid in step with the
        // player's buildings. Whether there is room is not checked; callers that care ask fits()
        // first.
        cover(type, conf, cell);
        return addBuilding(m_world, m_player, type, conf, cell);
    }

    // Every building of that type gets the next squad that the level has, so many percent of what it holds.
    void man(int type, std::span<const Squad> squads, int percent)
    {
        std::vector<int> kinds;
        for (const Squad& squad : squads)
            if (squad.level <= m_level) kinds.push_back(squad.category);
        // Counts only the buildings of this type. At level 3 the yards get Gunner, Rifleman,
        // Rocketeer and Tank, and the fifth yard begins again with Gunner.
        size_t next = 0;
        for (saved::Building& building : *m_player.mutable_buildings()) {
            if (building.common().type() != type) continue;
            const int actor = actorOf(m_tables, kinds[next++ % kinds.size()], unitLevel());
            // At least 1, since it divides below: room for 40 at 50 percent with units of size 3
            // gives 20 / 3 = 6 of them.
            const int64_t size = std::max<int64_t>(1, m_tables.number(kActors, actor, "population"));
            building.set_mode(type == RallyFlag); // its guards patrol
            building.mutable_actors()->Resize(static_cast<int>(numberOf(m_world, building, "housingSpace") * percent / 100 / size), actor);
        }
    }

    void stock()
    {
        constexpr int kFullPercent = 20;
        // From 20 to 29 percent of what fits. Capacity depends on the stores that stand, so this
        // comes after the belts.
        for (const int currency : {Gold, Oil, Steel, Crystal, Power})
            setStock(*m_player.mutable_human(), currency, capacityOf(m_world, m_player, currency) * (kFullPercent + draw(10)) / 100);
    }

    // Trees and rocks, well clear of the buildings.
    void plant()
    {
        constexpr int kTries = 60, kClearance = 3;
        std::vector<int> kinds;
        for (const auto& [sn, row] : m_tables.rows(kObjects))
            if (m_tables.number(kObjects, sn, "respawnWeight") > 0) kinds.push_back(sn);
        // A spot that does not fit is given up, not drawn again, so crowded bases end up with
        // fewer than kTries. The weight only admits a kind; all admitted ones are equally likely.
        for (int i = 0; i < kTries && !kinds.empty(); ++i) {
            const int conf = kinds[static_cast<size_t>(draw(static_cast<int>(kinds.size())))];
            // Braces evaluate from left to right, so x is drawn before y; a call with parentheses
            // would leave that order open and could change the base that a seed gives.
            const Cell cell{draw(kBattleSide), draw(kBattleSide)};
            if (fits(cell, sizeOf(SceneObject, conf), kClearance, kClearance)) put(SceneObject, conf, cell);
        }
    }

    // The row of a type at that level, or the highest that the headquarters allows.
    int rowOf(int type, int level) const
    {
        int conf = firstLevelOf(type);
        // A type whose first row is a tech follows the research, and the level asked for is
        // ignored.
        if (m_tables.has(kTechs, conf)) return researchedLevelOf(m_tables, m_player, conf);
        for (; level > 1; --level) {
            const auto next = static_cast<int>(m_tables.number(kBuildings, conf, "nextLevelSn"));
            // The headquarters level is read from the row being left, so it limits the step up
            // from that row. A level of 0 or less gives the first row.
            if (next == 0 || (type != Headquarters && m_tables.number(kBuildings, conf, "townHallLevel") > m_level)) break;
            conf = next;
        }
        return conf;
    }

    int level() const { return m_level; }

private:
    enum class Use : uint8_t { Free, Wall, Building };
    static constexpr int kMostOfType = 12;

    // From 0 to below - 1; `below` must be above zero.
    int draw(int below) { return static_cast<int>(m_chance() % static_cast<uint32_t>(below)); }
    // Two levels of a base make one of its units: 1 and 2 give 1, 9 and 10 give 5.
    int unitLevel() const { return (m_level + 1) / 2; }
    int sizeOf(int type, int conf) const { return static_cast<int>(m_tables.number(tableOf(type), conf, "width")); }
    // Unchecked: cover() clips to the grid, and fits() relies on the margin of the land.
    Use& at(int x, int y) { return m_cells[static_cast<size_t>(y + x * kBattleSide)]; }

    int countOf(int type) const
    {
        return static_cast<int>(std::ranges::count(m_player.buildings(), type, [](const auto& each) { return each.common().type(); }));
    }
    // May be negative when more stand than are allowed; callers compare it with zero or a round,
    // so that counts as none missing.
    int64_t missing(int type) const { return allowedOf(m_world, m_player, type) - countOf(type); }

    // The coast and the statues lie beside the cells that are counted here.
    void cover(int type, int conf, Cell cell)
    {
        const int size = sizeOf(type, conf);
        for (int x = std::max(cell.x, 0); x < std::min(cell.x + size, kBattleSide); ++x)
            for (int y = std::max(cell.y, 0); y < std::min(cell.y + size, kBattleSide); ++y)
                at(x, y) = type == Wall ? Use::Wall : Use::Building;
    }

    void research()
    {
        m_player.clear_techs();
        for (const auto& [first, row] : m_tables.rows("ConfTechIndex")) {
            int tech = first;
            // Takes up to unitLevel() - 1 steps, four at level 10. A step that the base's level
            // does not allow leaves the tech where it is, and the remaining rounds change nothing.
            for (int level = 1; level < unitLevel(); ++level) {
                const auto next = static_cast<int>(m_tables.number(kTechs, tech, "nextLevelSn"));
                if (next != 0 && m_tables.number(kTechs, next, "barrackLevel") <= m_level) tech = next;
            }
            m_player.add_techs(tech);
        }
    }

    void ring(int distance)
    {
        const int conf = rowOf(Wall, m_level);
        for (int x = -distance; x <= distance; ++x)
            for (int y = -distance; y <= distance; ++y)
                if (std::max(std::abs(x), std::abs(y)) == distance) put(Wall, conf, {m_middle.x + x, m_middle.y + y});
    }

    // With so many free cells to other buildings, and to walls.
    bool fits(Cell cell, int size, int gap, int gapToWalls)
    {
        // Comes first, because it keeps the cells looked up below inside the grid.
        if (cell.x < m_land.first.x || cell.y < m_land.first.y || cell.x + size > m_land.end.x || cell.y + size > m_land.end.y)
            return false;
        for (int x = -gap; x < size + gap; ++x)
            for (int y = -gap; y < size + gap; ++y) {
                const Use use = at(cell.x + x, cell.y + y);
                // build() asks with gaps 1 and 0: a wall may touch the building but not lie under
                // it. The loops reach only as far as `gap`, so gapToWalls must not be larger.
                const bool nearEnoughForWalls = std::min(x, y) >= -gapToWalls && std::max(x, y) < size + gapToWalls;
                if (use == Use::Building || (use == Use::Wall && nearEnoughForWalls)) return false;
            }
        return true;
    }

    // As near to the wanted centre as there is room, with a lane around it.
    void build(int type, Cell wanted)
    {
        // About half of the buildings are a level behind, where their type has levels to lose.
        const int conf = rowOf(type, m_level - draw(2));
        const int size = sizeOf(type, conf);
        std::optional<Cell> best;
        double bestDistance = 0;
        for (int x = m_land.first.x; x < m_land.end.x; ++x)
            for (int y = m_land.first.y; y < m_land.end.y; ++y) {
                // Measured from the centre of the footprint: a building of size 3 at x = 10 has
                // its centre at 11.
                const double distance = std::hypot(x + (size - 1) / 2.0 - wanted.x, y + (size - 1) / 2.0 - wanted.y);
                // The cheap comparison spares most calls of fits(). On equal distance the first
                // cell found stays, which keeps the layout repeatable. Without any room the
                // building is left out.
                if ((best && distance >= bestDistance) || !fits({x, y}, size, 1, 0)) continue;
                best = Cell{x, y};
                bestDistance = distance;
            }
        if (best) put(type, conf, *best);
    }

    World& m_world;
    Tables& m_tables;
    saved::Player& m_player;
    int m_level;
    std::minstd_rand m_chance;
    Land m_land;
    Cell m_middle;
    std::array<Use, kBattleSide * kBattleSide> m_cells{};
};

Builder builderOnLand(World& world, saved::Player& player, int level, uint32_t seed)
{
    constexpr int kEnd = kBattleSide - kMargin, kMiddle = kBattleSide / 2;
    return {world, player, level, seed, {{kMargin, kMargin}, {kEnd, kEnd}}, {kMiddle, kMiddle}};
}

void raiseBase(Builder& builder)
{
    builder.found();
    builder.raiseWalls();
    for (const Belt& belt : kBelts) builder.fill(belt);
    builder.man(TroopBuilding, kSquads, 100);
    // None at level 1, half at level 3, full from level 5 on.
    builder.man(RallyFlag, kGuards, std::min(100, 25 * (builder.level() - 1)));
    builder.stock();
}

} // namespace

saved::Player makeEnemy(const std::string& name, int level)
{
    saved::Player enemy;
    enemy.mutable_human()->set_name(name);
    enemy.mutable_human()->set_level(level);
    return enemy;
}

void buildBase(World& world, saved::Player& player, int level, uint32_t seed)
{
    Builder builder = builderOnLand(world, player, level, seed);
    raiseBase(builder);
    builder.plant();
}

void buildHome(World& world, saved::Player& player, int level)
{
    // With a fixed seed, homes of the same level start out alike.
    Builder builder = builderOnLand(world, player, level, 0);
    raiseBase(builder);
    builder.fillHome();
    // Only after fillHome(), which puts up the buildings that hold the fleet.
    builder.man(SeaTroopBuilding, kFleet, 100);
}

void completeBase(World& world, saved::Player& player)
{
    // Without found(), man() and stock(), his headquarters, research, troops and stocks stay as
    // they are, and new yards stand empty.
    Builder builder = builderOnLand(world, player, static_cast<int>(levelOf(world, player, Headquarters)), 0);
    for (const Belt& belt : kBelts) builder.fill(belt);
    builder.fillHome();
}

void disarm(World& world, saved::Player& player)
{
    auto& all = *player.mutable_buildings();
    const auto isHeavy = [&](const saved::Building& one) {
        // Goes by the row and not by a list of types: whatever has a first weapon there is
        // removed.
        return one.common().type() != GunTower && numberOf(world, one, "weapon1") != 0;
    };
    all.erase(std::remove_if(all.begin(), all.end(), isHeavy), all.end());
}

void buildHarbour(World& world, saved::Player& player, int level, uint32_t seed)
{
    constexpr int kEnd = kBattleSide - kMargin, kMiddle = kBattleSide / 2, kBeach = 4, kApart = 9;
    // The middle lies only three cells behind the land's edge, so many wanted spots of the belts
    // fall outside it, and build() moves them to the nearest free cells inland.
    Builder builder(world, player, level, seed, {{kMargin, kShore + kBeach}, {kEnd, kEnd}}, {kMiddle, kShore + kBeach + 3});
    builder.found();
    // Left and right of the middle, in turn.
    const auto column = [](int index) { return kMiddle - 1 + (index % 2 ? 1 : -1) * (kApart / 2 + index / 2 * kApart); };
    for (int i = 0; i < 2 + builder.level() / 4; ++i)
        builder.put(CoastBattery, builder.rowOf(CoastBattery, builder.level()), {column(i), kShore});
    builder.put(GunTower, builder.rowOf(GunTower, builder.level()), {column(0) + 1, kShore - 5}).set_atsea(true); // on a platform
    // Starts at 1 because column 0 belongs to the gun platform. Level 3 gives two ships, level 10
    // four. They lie outside the land, so they are put directly, without a search for room.
    for (int i = 1; i <= 1 + builder.level() / 3; ++i)
        builder.put(SeaTroopBuilding, builder.rowOf(SeaTroopBuilding, builder.level()), {column(i), kShore - 6}).set_atsea(true);
    for (const Belt& belt : kHarbourBelts) builder.fill(belt);
    builder.man(SeaTroopBuilding, kFleet, 50);
    builder.stock();
    builder.plant();
}

} // namespace server
