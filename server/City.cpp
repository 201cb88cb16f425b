/*
 * Keeps the buildings of a city as records within the player and answers questions about them from
 * the tables: levels, limits, capacities, contents and output. Output isn't counted by a timer.
 * Each collector has a time up to which its stock is reckoned, and settleOutput() adds what has
 * come in since. It must therefore run before a change to anything that it reads, such as status,
 * row, boost or the owner's bonuses.
 */
#include "server/City.h"

#include "server/Bonuses.h"
#include "server/Calendar.h"
#include "server/Purse.h"

#include <city.pb.h>

namespace server {

saved::Building& addBuilding(World& world, saved::Player& player, int type, int conf, Cell cell)
{
    const auto& all = player.buildings();
    int place = 1;
    // Finds the lowest number that is free within the type: with 1 and 3 taken it is 2. The number
    // of a removed building is thus given out again.
    while (std::any_of(all.begin(), all.end(), [&](const auto& other) { return other.common().type() == type && other.place() == place; }))
        ++place;

    saved::Building& building = *player.add_buildings();
    msg::DCommonBuilding& common = *building.mutable_common();
    common.set_id(world.players.newId());
    common.set_confid(conf);
    common.set_type(type);
    // numberOf() finds the row by type and confid, so both must be set before this.
    common.set_sub(static_cast<int>(numberOf(world, building, "buildingType2")));
    common.set_x(cell.x);
    common.set_y(cell.y);
    common.set_status(Idle);
    building.set_place(place);
    building.set_since(world.now());
    world.players.changed();
    return building;
}

void removeBuilding(Client& client, saved::Player& player, int64_t id)
{
    auto& all = *player.mutable_buildings();
    // Closes the gap by moving the buildings behind it. Pointers and references to buildings that
    // were taken before must not be used afterwards.
    all.erase(std::remove_if(all.begin(), all.end(), [id](const saved::Building& one) { return one.common().id() == id; }), all.end());
    client.world.players.changed();
    msg::SCRemoveBuilding removed;
    removed.add_ids(id);
    client.send(removed);
}

saved::Building* findBuilding(saved::Player& player, int64_t id)
{
    for (saved::Building& building : *player.mutable_buildings())
        if (building.common().id() == id) return &building;
    return nullptr;
}

int64_t numberOf(World& world, const saved::Building& building, const char* field)
{
    return world.tables.number(tableOf(building.common().type()), building.common().confid(), field);
}

int64_t levelOf(World& world, const saved::Player& player, int type)
{
    // A building under construction doesn't count yet; one that is being upgraded counts with its
    // old level, as its row changes only at the end.
    int64_t level = 0;
    for (const saved::Building& building : player.buildings())
        if (building.common().type() == type && building.common().status() != UnderConstruction)
            level = std::max(level, numberOf(world, building, "level"));
    return level;
}

bool isOfTheSea(World& world, int type)
{
    constexpr int kLimitedByDock = 2;
    return world.tables.number("ConfBuildingType", type, "buildingLimitType") == kLimitedByDock;
}

int64_t allowedOf(World& world, const saved::Player& player, int type)
{
    const auto at = [](const std::vector<int64_t>& counts, size_t index) { return index < counts.size() ? counts[index] : 0; };
    if (!isOfTheSea(world, type)) {
        const auto level = static_cast<int>(levelOf(world, player, Headquarters));
        // The list is ordered by type, beginning with type 1 at index 0. A type beyond its end is
        // allowed 0 times.
        return at(world.tables.numbers("ConfBuildingLimit", level, "buildingNum"), static_cast<size_t>(type) - 1);
    }
    constexpr const char* kLimits = "ConfBuildingSeaLimit";
    const auto level = static_cast<int>(levelOf(world, player, Dock));
    const std::vector<int64_t> types = world.tables.numbers(kLimits, level, "landBuildingTypes");
    // Here two lists run side by side: with types {72, 73} and counts {1, 2}, type 73 is allowed
    // twice. A type that isn't listed gets the index behind the last one.
    const auto index = static_cast<size_t>(std::find(types.begin(), types.end(), type) - types.begin());
    return at(world.tables.numbers(kLimits, level, "landBuildingNum"), index);
}

int64_t capacityOf(Tables& tables, int conf, int currency)
{
    constexpr const char* kSlots[][2] = {
        {"storedResourceType1", "maxStoredResource1"},
        {"storedResourceType2", "maxStoredResource2"},
        {"storedResourceType3", "maxStoredResource3"},
        {"storedResourceType4", "maxStoredResource4"}};
    int64_t capacity = 0;
    for (const auto& [kind, amount] : kSlots)
        if (tables.number(kBuildings, conf, kind) == currency) capacity += tables.number(kBuildings, conf, amount);
    return capacity;
}

int64_t capacityOf(World& world, const saved::Player& player, int currency)
{
    int64_t capacity = 0;
    for (const saved::Building& building : player.buildings())
        if (building.common().type() != Wall && building.common().status() != UnderConstruction)
            capacity += capacityOf(world.tables, building.common().confid(), currency);
    return capacity;
}

int64_t storedIn(World& world, const saved::Player& owner, const saved::Building& store)
{
    const auto currency = static_cast<int>(numberOf(world, store, "storedResourceType1"));
    const int64_t capacity = capacityOf(world, owner, currency);
    if (capacity <= 0) return 0;
    // Multiplied before it is divided, to keep the fraction until the end: a stock of 3000 in a
    // total capacity of 10000 puts 1200 into a store for 4000. The minimum keeps a stock above the
    // capacity from overfilling the stores.
    return std::min(stockOf(owner.human(), currency), capacity) * numberOf(world, store, "maxStoredResource1") / capacity;
}

google::protobuf::RepeatedField<int> unitsIn(const World& world, const saved::Building& building)
{
    google::protobuf::RepeatedField<int> units = building.actors();
    if (building.trainees().empty() || building.trainedat() > world.now()) return units;
    // Units that are due take the place of the old ones if any are marked as replaced, and
    // otherwise join them. This works on a copy; the building keeps its trainees.
    if (!building.replaced().empty()) units.Clear();
    units.MergeFrom(building.trainees());
    return units;
}

void settleOutput(World& world, const saved::Player& owner, saved::Building& building, int64_t until)
{
    if (numberOf(world, building, "buildingClass") != Collector) return;
    // A time before the last settlement counts as 0, so since never moves back. It also gives the
    // clamp below a valid range.
    const int64_t passed = std::max<int64_t>(0, until - building.since());
    const int64_t boosted = std::clamp<int64_t>(building.boostends() - building.since(), 0, passed);
    // Boosted time counts extra. Two hours, of which one was boosted by 100 percent, count as
    // three; at 600 an hour and a bonus of 25 percent that is 3 * 750 = 2250.
    const int64_t worked = passed + boosted * world.tables.number("ConfBuff", building.boost(), "parameter1") / 100;
    const int64_t percent = 100 + outputBonusOf(owner, static_cast<int>(numberOf(world, building, "producesResource")));
    const int64_t perHour = numberOf(world, building, "resourcePerHour") * percent / 100;
    const int64_t brought = building.common().status() == UnderConstruction ? 0 : worked * perHour / kHour;
    building.set_stock(std::min(building.stock() + brought, numberOf(world, building, "resourceMax")));
    // Moves on even where nothing was added, so time under construction or with a full stock is
    // never made up for later.
    building.set_since(building.since() + passed);
    world.players.changed();
}

} // namespace server
