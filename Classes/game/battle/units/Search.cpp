// Whom a unit can attack or heal, and the walls in its way.
#include "game/battle/units/Targets.h"

#include "game/battle/map/GridBits.h"
#include "game/battle/server/FightDataManager.h"
#include "game/battle/trigger/FightUnitBuffData.h"

#include <limits>

namespace varn {

using engine::Vec2;

namespace {

// These are limits for Targets::best, in the unit of the score they are used with: kFar is a
// distance in one search and a squared distance in others. Every finite score lies below
// kAnywhere.
constexpr float kFar = 10000000, kAnywhere = std::numeric_limits<float>::infinity();

// The position is copied when the function is made, so it measures from where the unit stood then.
auto distanceFrom(const FightUnit& unit)
{
    return [from = unit.position()](const FightUnit& other) { return from.distance(other.position()); };
}

// Orders units just as distanceFrom does but without a root. A limit used with it has to be
// squared too.
auto squaredDistanceFrom(const FightUnit& unit)
{
    return [from = unit.position()](const FightUnit& other) {
        const Vec2 way = other.position() - from;
        return way.dot(way);
    };
}

// Hidden units are passed over, and one exactly at the range is outside.
auto shownWithin(const FightUnit& unit, float range)
{
    return [distance = distanceFrom(unit), range](const FightUnit& other) { return !other.data->hide && distance(other) < range; };
}

// The area of the unit's own cell is looked up once, when the function is made. Areas are compared
// as bits: 6 and 4 share one, so the other is reachable; 6 and 1 share none.
auto reachableFor(const FightUnit& unit, const FightDataManager& world)
{
    return [&world, own = world.getAreaOfGrid(unit.data->xgrid, unit.data->ygrid)](const FightUnit& other) {
        return (own & world.getAreaOfGrid(other.data->xgrid, other.data->ygrid)) != 0;
    };
}

bool canBeAimedAt(const FightUnit& unit) { return FightUnitManager::isTargetAllowed(unit) && !unit.buffData->isUnusableTarget(); }
// The cap applies to the square, so this sight ends at a distance of about 3162 however far the
// unit sees.
float squaredSight(const FightUnit& unit) { return std::min(unit.getSight() * unit.getSight(), kFar); }

// Nearer to the goal than the unit is, and inside the ellipse about the two that is four cells wide.
bool isOnTheWay(const Vec2& wall, const Vec2& from, const Vec2& goal)
{
    // Half of the short axis, so the ellipse reaches this far to either side of the line between
    // unit and goal.
    constexpr float kHalfWidth = 160;
    const float way = from.distance(goal), rest = wall.distance(goal);
    // The sum of the distances to both ends must stay below the long axis. With 240 between unit
    // and goal that is 2 * sqrt(160² + 120²) = 400. A wall 100 aside of the middle has a sum of
    // about 312 and counts; one 160 aside has exactly 400 and does not.
    return rest < way && wall.distance(from) + rest < 2 * std::sqrt(kHalfWidth * kHalfWidth + (way / 2) * (way / 2));
}

// One cell on along the line from (0, 0) to (dx, dy), both not negative; false when that is the last or beyond it.
bool getNextGridBetween(int32_t dx, int32_t dy, int32_t& i, int32_t& j)
{
    // Which edge of the cell the line leaves by; through the corner when both are equal.
    const int32_t alongX = (2 * i + 1) * dy, alongY = (2 * j + 1) * dx;
    // For dx 2 and dy 1 the products are 1 and 2, so i goes to 1; then 3 and 2, so j goes to 1;
    // then 3 and 6, so i goes to 2, which is the last cell. The calls thus yield (1, 0) and (1,
    // 1), then false. On an exact diagonal both move at once and the cells beside the corner are
    // skipped.
    if (alongX <= alongY) ++i;
    if (alongX >= alongY) ++j;
    // The bounds matter when both differences are 0: the step then goes to (1, 1), beyond the end,
    // and must give false.
    return i <= dx && j <= dy && (i != dx || j != dy);
}

// The candidate with the least of something.
struct Least {
    void offer(FightUnit& candidate, float amount)
    {
        // Of equals the first one offered stays. Written as a negation, so that an amount that is
        // not a number is refused as well.
        if (!(amount < value)) return;
        value = amount;
        unit = &candidate;
    }
    // Begins as the limit that a candidate has to stay below and then holds the least amount so
    // far, so each Least must be given one when it is made.
    float value;
    FightUnit* unit = nullptr;
};

} // namespace

// Defenders never look for buildings, not even for those that have changed sides.
FightUnitManager::Targets FightUnitManager::getTargets(bool fromAtker, int32_t targetMask, Standing standing) const
{
    // fromAtker is the side that searches. A caller who wants that side's own units passes the
    // opposite, as getCureTarget does.
    const Side& enemy = side(!fromAtker);
    // Holds pointers to the manager's own lists, not copies, so these must not change while they
    // are walked. The order of adding is the order in which first() looks and in which best()
    // settles ties.
    Targets targets;
    if (targetMask & TargetMask::Infantry) targets.add(enemy.infantry);
    if (targetMask & TargetMask::Vehicles) targets.add(enemy.vehicles);
    if (targetMask & TargetMask::Air) targets.add(enemy.air);
    if (targetMask & TargetMask::Sea) targets.add(enemy.sea);
    if (!fromAtker) return targets;
    if (targetMask & TargetMask::Mines) targets.add(m_mines);
    // Walls hang on the Buildings bit too: without it they are left out, even for
    // BuildingsAndWalls.
    if (standing == Standing::Nothing || !(targetMask & TargetMask::Buildings)) return targets;
    targets.add(enemy.buildings);
    // This can be the seventh list, which fills the array in Targets. Another kind of list needs a
    // larger one there.
    if (standing == Standing::BuildingsAndWalls) targets.add(m_walls);
    return targets;
}

// Walls become targets only while blockedByUnit is set.
FightUnitManager::Targets FightUnitManager::getAllTargets(const FightUnit& unit) const
{
    return getTargets(unit.isAtker(), unit.data->primaryTargetMask, unit.blockedByUnit ? Standing::BuildingsAndWalls : Standing::Buildings);
}

FightUnitManager::Targets FightUnitManager::getAllMovableTargets(const FightUnit& unit) const
{
    // Standing::Nothing leaves out buildings and walls, but an attacker whose mask has the Mines
    // bit still gets the mines.
    return getTargets(unit.isAtker(), unit.data->primaryTargetMask, Standing::Nothing);
}

bool FightUnitManager::hasEnemyInRange(const FightUnit& unit, float range) const
{
    if (getAllTargets(unit).first(shownWithin(unit, range))) return true;
    const auto isShell = [&](const SBulletData& bullet) { return bullet.interceptable && bullet.isAtker != unit.isAtker(); };
    // Units were sought by primaryTargetMask, bullets go by targetMask. One interceptable bullet
    // of the other side is enough, and the range plays no part.
    return (unit.data->targetMask & TargetMask::Bullets) && std::ranges::any_of(m_bullets, isShell);
}

bool FightUnitManager::hasMovableEnemyInRange(const FightUnit& unit, float range) const
{
    return getAllMovableTargets(unit).first(shownWithin(unit, range));
}

bool FightUnitManager::hasMovableEnemyInRangeAndArea(const FightUnit& unit, float range) const
{
    const auto near = shownWithin(unit, range);
    const auto reachable = reachableFor(unit, world());
    // The distance is tried first, so that areas are looked up only for units that are near
    // enough.
    return getAllMovableTargets(unit).first([&](const FightUnit& other) { return near(other) && reachable(other); });
}

// Gives the first that fits in the order of the lists, not the nearest. The mask is the caller's,
// not the unit's own.
FightUnit* FightUnitManager::getTargetInRange(const FightUnit& unit, int32_t targetMask, float range) const
{
    const auto distance = distanceFrom(unit);
    return getTargets(unit.isAtker(), targetMask, Standing::Buildings).first([&](const FightUnit& other) {
        return distance(other) < range && canBeAimedAt(other);
    });
}

FightUnit* FightUnitManager::getNearestTargetsInSight(const FightUnit& unit) const
{
    // Sight and score are both plain distances here, so the limit is not squared.
    return getAllTargets(unit).best(std::min(unit.getSight(), kFar), distanceFrom(unit), canBeAimedAt);
}

FightUnit* FightUnitManager::getNearestMovableTargetsInSight(const FightUnit& unit) const
{
    // Limit and score are both squared. Mixing this limit with distanceFrom would let in units far
    // beyond sight.
    return getAllMovableTargets(unit).best(squaredSight(unit), squaredDistanceFrom(unit), [](const FightUnit& other) {
        return other.isMover() && canBeAimedAt(other);
    });
}

FightUnit* FightUnitManager::getNearestMovableTargetsInSightAndArea(const FightUnit& unit) const
{
    const auto reachable = reachableFor(unit, world());
    return getAllMovableTargets(unit).best(squaredSight(unit), squaredDistanceFrom(unit), [&](const FightUnit& other) {
        // The cheaper questions come before the area, and a unit on the ignore list is never
        // chosen.
        return other.isMover() && canBeAimedAt(other) && reachable(other) && !unit.isIgnoreUnit(&other);
    });
}

// Looks only for the building class that the unit prefers. Null means that none of it is in sight
// and still worth trying, not that there is no target at all.
FightUnit* FightUnitManager::getPriorUnmovableTargetsInSight(const FightUnit& unit) const
{
    return getAllTargets(unit).best(unit.getSight(), distanceFrom(unit), [&](const FightUnit& other) {
        return !other.isMover() && other.data->buildingClass == unit.data->targetBuildingClass && canBeAimedAt(other) &&
               !unit.hasGivenUp(&other);
    });
}

// Those that the unit has given up come last: a ship would else lie for good before a building that is too far inland.
FightUnit* FightUnitManager::getOneOfNearestUnmovableTargets(const FightUnit& unit) const
{
    // A wall counts only if it stands between the unit and its blockPosition; other standing
    // targets count wherever they are.
    const auto fits = [&](const FightUnit& other) {
        return !other.isMover() && canBeAimedAt(other) &&
               (!other.isWall() || isOnTheWay(other.position(), unit.position(), unit.blockPosition));
    };
    const Targets targets = getAllTargets(unit);
    FightUnit* found =
        targets.best(kAnywhere, squaredDistanceFrom(unit), [&](const FightUnit& other) { return fits(other) && !unit.hasGivenUp(&other); });
    // The same search without the question of giving up, so null comes back only when nothing fits
    // at all.
    return found ? found : targets.best(kAnywhere, squaredDistanceFrom(unit), fits);
}

// The most hurt among those who have the healer within their own range, else the most hurt of all; when nobody is hurt
// he follows the nearest fighter, or at last the nearest healer.
FightUnit* FightUnitManager::getCureTarget(const FightUnit& healer) const
{
    // A patient once chosen is kept until he is whole or dead, so the healer does not change over
    // whenever somebody else is hurt worse.
    FightUnit* patient = healer.cureTarget();
    if (patient && patient->data->hp > 0 && patient->data->hp < patient->data->maxHp) return patient;

    // A share of health must be below 1 to be taken, so a unit with 100 of 100 never counts as
    // hurt, while one with 50 of 100 enters with 0.5. The two distances have no limit.
    Least hurtNear{1}, hurt{1}, fighter{kAnywhere}, colleague{kAnywhere};
    const auto distance = distanceFrom(healer);
    // The side is turned round, so that the search yields the healer's own comrades. For an
    // attacking healer that means no buildings, as getTargets gives them to the other side alone.
    getTargets(!healer.isAtker(), healer.data->primaryTargetMask, Standing::Buildings).forEach([&](FightUnit& other) {
        const FightUnitData& record = *other.data;
        if (&other == &healer || record.hp <= 0) return;
        const float way = distance(other), health = static_cast<float>(record.hp) / static_cast<float>(record.maxHp);
        (record.isDoctor ? colleague : fighter).offer(other, way);
        hurt.offer(other, health);
        if (health < hurtNear.value && way < other.getRange()) hurtNear.offer(other, health);
    });
    // The order of this list is the order of preference. The healers come after it, and with no
    // comrade alive the result is null.
    for (const Least& choice : {hurtNear, hurt, fighter})
        if (choice.unit) return choice.unit;
    return colleague.unit;
}

// Goes through all walls, since one may cover several cells. A wall without hp is passed over.
FightUnit* FightUnitManager::getWallByGrid(int32_t x, int32_t y) const
{
    for (FightUnit* wall : m_walls) {
        const FightUnitData& record = *wall->data;
        if (AreaRect(record.xgrid, record.ygrid, record.width, record.height).contains(x, y) && record.hasHp()) return wall;
    }
    return nullptr;
}

FightUnit* FightUnitManager::getWallOfGrid(int32_t x, int32_t y) const
{
    // The bit in the cell data is asked first, so the walls are searched only for cells marked as
    // wall.
    return world().getPlaceData(x, y) & CellBit::Wall ? getWallByGrid(x, y) : nullptr;
}

// Looks only at the cells between the two, from a towards b. The first one marked as wall ends the
// walk, with null if no wall with hp stands there.
FightUnit* FightUnitManager::getWallBetween(const FightUnit& a, const FightUnit& b) const
{
    const FightDataManager& grid = world();
    const int32_t dx = b.data->xgrid - a.data->xgrid, dy = b.data->ygrid - a.data->ygrid;
    // Steps are counted without signs, because getNextGridBetween takes no negative differences;
    // the signs return in the next line. From (5, 5) to (3, 6) the steps (1, 0) and (1, 1) become
    // the cells (4, 5) and (4, 6).
    for (int32_t i = 0, j = 0; getNextGridBetween(std::abs(dx), std::abs(dy), i, j);) {
        const int32_t x = a.data->xgrid + (dx < 0 ? -i : i), y = a.data->ygrid + (dy < 0 ? -j : j);
        if (grid.getPlaceData(x, y) & CellBit::Wall) return getWallByGrid(x, y);
    }
    return nullptr;
}

} // namespace varn
