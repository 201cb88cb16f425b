#include "server/City.h"

#include "server/Purse.h"

#include <city.pb.h>

#include <algorithm>
#include <cstdio>

namespace server {

namespace {

// What a new player finds: so many of each type, as far as the content has it.
struct StartBuilding {
    int type;
    int count;
};
// clang-format off
constexpr StartBuilding kStart[] = {
    {Headquarters, 1},
    {TroopBuilding, 1},
    {ResearchAgency, 1},
    {RallyFlag, 1},
    {WeaponCommand, 1},
};
// clang-format on

// The first level of each type stands under this number.
constexpr int firstLevelOf(int type) { return type * 10000 + 1001; }

struct Cell {
    int x;
    int y;
};

// The game's grid begins elsewhere than the server's: its cell is ours plus this.
Cell gridOffset(World& world)
{
    constexpr const char* kConstants = "ConfConstants";
    Cell offset{0, 24};
    for (const auto& [sn, row] : world.tables.rows(kConstants))
        if (world.tables.text(kConstants, sn, "field") == "GROUND_CITY_OFFSET")
            std::sscanf(world.tables.text(kConstants, sn, "value").c_str(), "%d , %d", &offset.x, &offset.y);
    return offset;
}

// Some buildings have fixed places; the others take the first that is free.
Cell placeOf(World& world, const saved::Player& player, int type, int number)
{
    constexpr const char* kPlaces = "ConfStaticLocation";
    const Cell offset = gridOffset(world);
    for (const auto& [sn, row] : world.tables.rows(kPlaces)) {
        if (world.tables.number(kPlaces, sn, "buildingType") != type || world.tables.number(kPlaces, sn, "building") != number) continue;
        return {static_cast<int>(world.tables.number(kPlaces, sn, "gridX")) - offset.x,
                static_cast<int>(world.tables.number(kPlaces, sn, "gridY")) - offset.y};
    }
    constexpr int kStep = 6;
    for (int y = kStep; y < 8 * kStep; y += kStep)
        for (int x = kStep; x < 8 * kStep; x += kStep)
            if (isFree(world, player, firstLevelOf(type), x - offset.x, y - offset.y, 0)) return {x - offset.x, y - offset.y};
    return {-offset.x, -offset.y};
}

// A builder or a line of research.
template <class Worker>
Worker onWire(World& world, Worker worker)
{
    worker.set_lefttime(std::max<int64_t>(0, worker.lefttimestamp() - world.now()));
    worker.set_leftlifetime(std::max<int64_t>(0, worker.leftlifetimestamp() - world.now()));
    return worker;
}

void gainExperience(World& world, msg::DHuman& human, int64_t amount)
{
    constexpr const char* kLevels = "ConfLevelExp";
    human.set_expcur(human.expcur() + amount);
    while (world.tables.has(kLevels, human.level() + 1) && human.expcur() >= world.tables.number(kLevels, human.level(), "exp")) {
        human.set_expcur(human.expcur() - world.tables.number(kLevels, human.level(), "exp"));
        human.set_level(human.level() + 1);
    }
}

template <class M>
M withBuilding(const saved::Building& building)
{
    M message;
    *message.mutable_building() = building.common();
    return message;
}

template <class M>
M withActors(World& world, const saved::Building& building, M message)
{
    *message.mutable_actors() = building.actors();
    if (!building.actors().empty()) message.set_actorid(building.actors(0));
    if (building.trainees().empty()) return message;
    message.set_buildid(building.trainees(0));
    message.set_actorid(building.trainees(0));
    message.set_lefttime(std::max<int64_t>(0, building.trainedat() - world.now()));
    return message;
}

template <class M>
M troopBuilding(World& world, const saved::Building& building)
{
    M message = withActors(world, building, withBuilding<M>(building));
    message.set_serialnumber(building.place());
    return message;
}

msg::SCBuildingSeaRallyFlag seaFlag(World& world, const saved::Building& building)
{
    msg::SCBuildingSeaRallyFlag message;
    const msg::DCommonBuilding& common = building.common();
    msg::DCommonSeaBuilding& atSea = *message.mutable_building();
    atSea.set_id(common.id());
    atSea.set_confid(common.confid());
    atSea.set_type(common.type());
    atSea.set_sub(common.sub());
    atSea.set_x(common.x());
    atSea.set_y(common.y());
    atSea.set_status(common.status());
    return withActors(world, building, message);
}

// It keeps a share of each of these stocks from raiders.
msg::SCBuildingBunker bunker(Client& client, const saved::Building& building)
{
    auto message = withBuilding<msg::SCBuildingBunker>(building);
    const int64_t percent = client.world.tables.number(kBuildings, building.common().confid(), "reservePercentage");
    for (const int currency : {Gold, Oil, Steel}) {
        auto& kept = *message.add_currencylist();
        kept.set_type(currency);
        kept.set_amount(Purse(client).stock(currency) * percent / 100);
    }
    return message;
}

msg::SCBuildingResearchAgency researchAgency(Client& client, const saved::Building& building)
{
    auto message = withBuilding<msg::SCBuildingResearchAgency>(building);
    *message.mutable_techids() = client.player()->techs();
    for (const msg::DResearchWorker& line : client.player()->lines()) *message.add_researchworkers() = onWire(client.world, line);
    return message;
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

msg::DBuildingWorker& addWorker(World& world, saved::Player& player)
{
    msg::DBuildingWorker& worker = *player.add_workers();
    worker.set_id(world.players.newId());
    worker.set_status(Idle);
    worker.set_buildingid(0);
    worker.set_lefttime(0);
    worker.set_lifetime(0);
    worker.set_leftlifetime(0);
    worker.set_hasspeedup(false);
    worker.set_type(1);
    return worker;
}

void startCity(World& world, saved::Player& player)
{
    auto add = [&](int type, int number) {
        if (!world.tables.has(kBuildings, firstLevelOf(type))) return;
        const Cell cell = placeOf(world, player, type, number);
        saved::Building& building = *player.add_buildings();
        msg::DCommonBuilding& common = *building.mutable_common();
        common.set_id(world.players.newId());
        common.set_confid(firstLevelOf(type));
        common.set_type(type);
        common.set_sub(static_cast<int>(world.tables.number(kBuildings, common.confid(), "buildingType2")));
        common.set_x(cell.x);
        common.set_y(cell.y);
        common.set_status(Idle);
        building.set_place(number);
        building.set_since(world.now());
    };
    for (const StartBuilding& start : kStart)
        for (int number = 1; number <= start.count; ++number) add(start.type, number);
    // One of everything that brings something in or stores it.
    for (const auto& [sn, row] : world.tables.rows(kBuildings)) {
        const auto kind = world.tables.number(kBuildings, sn, "buildingClass");
        const auto type = static_cast<int>(world.tables.number(kBuildings, sn, "buildingType1"));
        if ((kind == Collector || kind == Storage) && sn == firstLevelOf(type) && world.tables.number(kBuildings, sn, "townHallLevel") <= 1)
            add(type, 1);
    }
    addWorker(world, player);
    startResearch(world, player);
    world.players.changed();
}

void sendBuilding(Client& client, const saved::Building& building)
{
    World& world = client.world;
    Tables& tables = world.tables;
    const int conf = building.common().confid();
    switch (building.common().type()) {
    case Headquarters: {
        auto message = withBuilding<msg::SCBuildingHeadQuarters>(building);
        message.set_mode(0);
        return client.send(message);
    }
    case TitaniumFactory: {
        auto message = withBuilding<msg::SCBuildingTitaniumFactory>(building);
        message.set_monumentid(0);
        message.set_attributeid(0);
        message.set_place(false);
        message.set_monumentlefttime(0);
        return client.send(message);
    }
    case Decoration: {
        auto message = withBuilding<msg::SCBuildingDeco>(building);
        message.set_attributeid(0);
        message.set_statuepos(building.place());
        return client.send(message);
    }
    case RallyFlag:
        if (building.atsea()) return client.send(seaFlag(world, building));
        return client.send(withActors(world, building, withBuilding<msg::SCBuildingRallyFlag>(building)));
    case TroopBuilding: return client.send(troopBuilding<msg::SCBuildingTroopTarmac>(world, building));
    case LandingShip: return client.send(troopBuilding<msg::SCBuildingSeaLandingShip>(world, building));
    case SeaTroopBuilding: return client.send(troopBuilding<msg::SCBuildingSeaTroopTarmac>(world, building));
    case Bunker: return client.send(bunker(client, building));
    case ResearchAgency: return client.send(researchAgency(client, building));
    case WeaponCommand: return client.send(withBuilding<msg::SCBuildingWeaponCommand>(building));
    case Dock: return client.send(withBuilding<msg::SCBuildingDock>(building));
    default: break;
    }
    if (tables.number(kBuildings, conf, "buildingClass") == Storage) {
        auto message = withBuilding<msg::SCBuildingStockpile>(building);
        message.set_currency(static_cast<int>(tables.number(kBuildings, conf, "storedResourceType1")));
        message.set_amount(building.stock());
        return client.send(message);
    }
    if (tables.number(kBuildings, conf, "defenceTower") != 0) return client.send(withBuilding<msg::SCBuildingCommonDefence>(building));
    client.send(withBuilding<msg::SCCommonBuilding>(building));
}

void sendWorker(Client& client, const msg::DBuildingWorker& worker)
{
    msg::SCBuildingWorker message;
    *message.mutable_workers() = onWire(client.world, worker);
    client.send(message);
}

void sendLine(Client& client, const msg::DResearchWorker& line)
{
    msg::SCResearchWorker message;
    *message.mutable_worker() = onWire(client.world, line);
    client.send(message);
}

void sendCity(Client& client, saved::Player& player)
{
    msg::SCBuildingInfoStart start;
    start.set_humanid(player.human().id());
    client.send(start);
    for (const saved::Building& building : player.buildings()) sendBuilding(client, building);
    msg::SCBuildingQueue queue;
    for (const msg::DBuildingWorker& worker : player.workers()) *queue.add_workers() = onWire(client.world, worker);
    client.send(queue);
    msg::SCBuildingInfoEnd end;
    end.set_humanid(player.human().id());
    client.send(end);
}

std::vector<FinishedWork> finishWorks(World& world, saved::Player& player)
{
    std::vector<FinishedWork> finished;
    for (msg::DBuildingWorker& worker : *player.mutable_workers()) {
        if (worker.status() == Idle || worker.lefttimestamp() > world.now()) continue;
        worker.set_status(Idle);
        worker.clear_lefttimestamp();
        saved::Building* building = findBuilding(player, worker.buildingid());
        if (!building) continue;
        msg::DCommonBuilding& common = *building->mutable_common();
        const auto experience = world.tables.number(kBuildings, common.confid(), "buildExp");
        if (common.status() == Upgrading)
            common.set_confid(static_cast<int>(world.tables.number(kBuildings, common.confid(), "nextLevelSn")));
        common.set_status(Idle);
        gainExperience(world, *player.mutable_human(), experience);
        finished.push_back({building, &worker});
    }
    if (!finished.empty()) world.players.changed();
    return finished;
}

bool isFree(World& world, const saved::Player& player, int conf, int64_t x, int64_t y, int64_t except)
{
    constexpr const char* kMaps = "ConfNpcMap";
    Tables& tables = world.tables;
    const auto width = tables.number(kBuildings, conf, "width");
    const auto height = tables.number(kBuildings, conf, "height");
    const Cell offset = gridOffset(world);
    if (x + offset.x < 0 || y + offset.y < 0) return false;
    if (x + offset.x + width > tables.number(kMaps, 1, "groundWide") || y + offset.y + height > tables.number(kMaps, 1, "groundHigh"))
        return false;
    return std::none_of(player.buildings().begin(), player.buildings().end(), [&](const saved::Building& other) {
        const msg::DCommonBuilding& common = other.common();
        const char* table = common.type() == Decoration ? "ConfDeco" : kBuildings;
        return common.id() != except && !other.atsea() && x < common.x() + tables.number(table, common.confid(), "width") &&
               common.x() < x + width && y < common.y() + tables.number(table, common.confid(), "height") && common.y() < y + height;
    });
}

saved::Building* findBuilding(saved::Player& player, int64_t id)
{
    for (saved::Building& building : *player.mutable_buildings())
        if (building.common().id() == id) return &building;
    return nullptr;
}

msg::DBuildingWorker* findWorker(saved::Player& player, int64_t buildingId)
{
    for (msg::DBuildingWorker& worker : *player.mutable_workers())
        if (worker.status() != Idle && worker.buildingid() == buildingId) return &worker;
    return nullptr;
}

msg::DBuildingWorker* findIdleWorker(const World& world, saved::Player& player)
{
    for (msg::DBuildingWorker& worker : *player.mutable_workers())
        if (worker.status() == Idle && (worker.lifetime() == 0 || worker.leftlifetimestamp() > world.now())) return &worker;
    return nullptr;
}

int64_t levelOf(World& world, const saved::Player& player, int type)
{
    int64_t level = 0;
    for (const saved::Building& building : player.buildings())
        if (building.common().type() == type) level = std::max(level, world.tables.number(kBuildings, building.common().confid(), "level"));
    return level;
}

} // namespace server
