/*
 * Decides whether a building may stand on a cell, and moves several at once. Comparisons are made
 * in the server's cells, so land and given places read from the tables are first shifted by
 * gridOffset. isFree wants the footprint inside the building land and clear of other buildings.
 * rearrange tries the moves on a copy, judges each by its given place or by isFree, and writes
 * back when none fails.
 */
#include "server/Ground.h"

namespace server {

namespace {

struct Area {
    int64_t x, y, width, height;

    bool holds(const Area& other) const
    {
        // Shared edges count as inside: an area from 0 with width 10 holds one at 7 with width 3,
        // since 7 + 3 <= 10, but not one at 8.
        return other.x >= x && other.y >= y && other.x + other.width <= x + width && other.y + other.height <= y + height;
    }
    bool touches(const Area& other) const
    {
        // Strict comparisons let neighbours share an edge: width 3 at 0 and anything at 3 do not
        // touch, as 3 < 3 is false.
        return x < other.x + other.width && other.x < x + width && y < other.y + other.height && other.y < y + height;
    }
};

// The game's grid begins elsewhere than the server's: its cell is ours plus this.
Cell gridOffset(Tables& tables)
{
    constexpr const char* kConstants = "ConfConstants";
    for (const auto& [sn, row] : tables.rows(kConstants)) {
        if (tables.text(kConstants, sn, "field") != "GROUND_CITY_OFFSET") continue;
        const std::vector<int64_t> offset = tables.numbers(kConstants, sn, "value");
        if (offset.size() == 2) return {static_cast<int>(offset[0]), static_cast<int>(offset[1])};
    }
    // Used when no such row holds exactly two numbers.
    return {0, 24};
}

// The ground of the home map without its margin, on which attackers land.
Area buildingLand(Tables& tables)
{
    constexpr const char* kMaps = "ConfNpcMap";
    constexpr int kHome = 1;
    const std::vector<int64_t> ground = tables.numbers(kMaps, kHome, "groundArea");
    // Without a full rectangle the land is the whole map from 0, 0, and no margin comes off.
    if (ground.size() != 4) return {0, 0, tables.number(kMaps, kHome, "groundWide"), tables.number(kMaps, kHome, "groundHigh")};
    const int64_t margin = tables.number(kMaps, kHome, "attackArea");
    const Cell offset = gridOffset(tables);
    // The margin comes off both sides, hence twice from the sizes: ground 0, 24, 40, 40 with
    // offset 0, 24 and margin 3 gives 3, 3, 34, 34.
    return {ground[0] - offset.x + margin, ground[1] - offset.y + margin, ground[2] - 2 * margin, ground[3] - 2 * margin};
}

Area footprint(Tables& tables, int type, int conf, Cell cell)
{
    return {cell.x, cell.y, tables.number(tableOf(type), conf, "width"), tables.number(tableOf(type), conf, "height")};
}

// The tables of places count in the game's grid.
std::optional<Cell> placeIn(Tables& tables, const char* table, const char* column, int value, int number)
{
    for (const auto& [sn, row] : tables.rows(table)) {
        if (tables.number(table, sn, column) != value || tables.number(table, sn, "building") != number) continue;
        const Cell offset = gridOffset(tables);
        return Cell{field(tables, table, sn, "gridX") - offset.x, field(tables, table, sn, "gridY") - offset.y};
    }
    return std::nullopt;
}

} // namespace

bool isFree(World& world, const saved::Player& player, int type, int conf, Cell cell, int64_t except)
{
    const Area wanted = footprint(world.tables, type, conf, cell);
    if (!buildingLand(world.tables).holds(wanted)) return false;
    return std::none_of(player.buildings().begin(), player.buildings().end(), [&](const saved::Building& other) {
        const msg::DCommonBuilding& common = other.common();
        // Skipping the building itself lets it move by less than its own size; those at sea take
        // up no land.
        return common.id() != except && !other.atsea() &&
               wanted.touches(footprint(world.tables, common.type(), common.confid(), {common.x(), common.y()}));
    });
}

std::optional<Cell> fixedPlaceOf(World& world, int type, int number)
{
    return placeIn(world.tables, "ConfStaticLocation", "buildingType", type, number);
}

std::optional<Cell> plinthOf(World& world, int kind, int number)
{
    return placeIn(world.tables, "ConfDecoStaticLocation", "buildingType2", kind, number);
}

bool rearrange(World& world, saved::Player& player, const google::protobuf::RepeatedPtrField<msg::DBuildingMove>& moves, FixedPlaces fixed)
{
    // Each move is compared with the player's buildings, so this bounds the work that one request
    // can cause.
    if (moves.size() > player.buildings_size()) return false;
    saved::Player after;
    *after.mutable_buildings() = player.buildings();
    // The moves go into a copy, so a refusal at any point leaves the player as he was. A building
    // listed twice ends where its last move puts it, yet each of its moves is judged.
    for (const msg::DBuildingMove& move : moves) {
        saved::Building* building = findBuilding(after, move.id());
        if (!building) return false;
        building->mutable_common()->set_x(move.x());
        building->mutable_common()->set_y(move.y());
    }
    const auto mayStand = [&](const msg::DBuildingMove& move) {
        const saved::Building& building = *findBuilding(after, move.id());
        const msg::DCommonBuilding& common = building.common();
        // A building with a given place may be listed, but just with that very place; Ignore sends
        // it on to the check for free ground.
        if (const auto given = fixed == FixedPlaces::Keep ? fixedPlaceOf(world, common.type(), building.place()) : std::nullopt)
            return given->x == move.x() && given->y == move.y();
        return common.type() != SceneObject && isFree(world, after, common.type(), common.confid(), {move.x(), move.y()}, common.id());
    };
    if (!std::ranges::all_of(moves, mayStand)) return false;
    *player.mutable_buildings() = after.buildings();
    world.players.changed();
    return true;
}

} // namespace server
