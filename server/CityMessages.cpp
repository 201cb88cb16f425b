// How the game is told of a city. Each family of buildings has a message of its own.
#include "server/Bonuses.h"
#include "server/City.h"
#include "server/PowerUps.h"
#include "server/Purse.h"
#include "server/Research.h"
#include "server/Statues.h"

#include <city.pb.h>
#include <monument.pb.h>
#include <sea.pb.h>
#include <tech.pb.h>

namespace server {

namespace {

// Begins a message with the fields that buildings have in common. M needs a field named building
// of the same type as the saved one; seaFlag() can't use this because its message has another type
// there.
template <class M>
M withBuilding(const saved::Building& building)
{
    M message;
    *message.mutable_building() = building.common();
    return message;
}

// Fills in the units of a building and, while there are trainees, what is being trained. The
// message is taken by value and handed back, so calls can be nested as in troopBuilding().
template <class M>
M withActors(World& world, const saved::Building& building, M message)
{
    *message.mutable_actors() = building.actors();
    // Names the first unit that is there or, in an empty building, the last one it had. Trainees
    // override this below.
    message.set_actorid(building.actors().empty() ? building.lastactor() : building.actors(0));
    if (building.trainees().empty()) return message;
    message.set_buildid(building.trainees(0));
    message.set_actorid(building.trainees(0));
    // Stays at 0 once the training is over, for as long as the trainees haven't been taken over
    // into the actors.
    message.set_lefttime(std::max<int64_t>(0, building.trainedat() - world.now()));
    return message;
}

template <class M>
M troopBuilding(World& world, const saved::Building& building)
{
    M message = withActors(world, building, withBuilding<M>(building));
    // The building's number among those of its type, as given out by addBuilding().
    message.set_serialnumber(building.place());
    message.set_controlgroup(building.controlgroup());
    return message;
}

// The message for the sea has its own type for the common fields, so they are copied one by one. A
// field that is added to the common part has to be added here as well.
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
    for (const int currency : {Gold, Oil, Steel, Crystal}) {
        auto& kept = *message.add_currencylist();
        kept.set_type(currency);
        // Rounded down: of a stock of 5000, a bunker with 20 percent keeps 1000. The stock is that
        // of the client's own player, whoever's building is passed.
        kept.set_amount(Purse(client).stock(currency) * percent / 100);
    }
    return message;
}

msg::SCBuildingResearchAgency researchAgency(Client& client, const saved::Building& building)
{
    auto message = withBuilding<msg::SCBuildingResearchAgency>(building);
    describeResearch(client.world.tables, *client.player(), message);
    *message.mutable_techids() = client.player()->techs();
    // The saved lines hold end times; onWire() makes a copy with the time that is left now.
    for (const msg::DResearchWorker& line : client.player()->lines()) *message.add_researchworkers() = onWire(client.world, line);
    return message;
}

// The amount is the whole content after the change, not the difference.
void sendContent(Client& client, const saved::Building& building, int currency, int64_t amount)
{
    msg::SCBuildingCurrencyChanged content;
    content.set_id(building.common().id());
    content.set_type(currency);
    content.set_amount(amount);
    content.set_isremainder(false);
    client.send(content);
}

} // namespace

// Picks the message by type first. Types without a case of their own are told apart by their row:
// stores, then defence towers, and for the rest the common fields alone. Since each case returns,
// a type that has one never reaches those checks, whatever its row says. Several messages are
// filled from client.player(), so the building should be one of his.
void sendBuilding(Client& client, const saved::Building& building)
{
    World& world = client.world;
    Tables& tables = world.tables;
    const int conf = building.common().confid();
    switch (building.common().type()) {
    case Headquarters: {
        auto message = withBuilding<msg::SCBuildingHeadQuarters>(building);
        message.set_mode(building.mode());
        return client.send(message);
    }
    case TitaniumFactory: {
        auto message = withBuilding<msg::SCBuildingTitaniumFactory>(building);
        describeCasting(world, *client.player(), message);
        return client.send(message);
    }
    case Decoration: {
        auto message = withBuilding<msg::SCBuildingDeco>(building);
        describeStatue(world, *client.player(), message);
        message.set_statuepos(building.place());
        return client.send(message);
    }
    case RallyFlag: {
        // A flag at sea has a message of its own, which is sent without the state.
        if (building.atsea()) return client.send(seaFlag(world, building));
        auto message = withActors(world, building, withBuilding<msg::SCBuildingRallyFlag>(building));
        message.set_state(building.mode());
        return client.send(message);
    }
    case TroopBuilding: return client.send(troopBuilding<msg::SCBuildingTroopTarmac>(world, building));
    case LandingShip: return client.send(troopBuilding<msg::SCBuildingSeaLandingShip>(world, building));
    case SeaTroopBuilding: return client.send(troopBuilding<msg::SCBuildingSeaTroopTarmac>(world, building));
    case Bunker: return client.send(bunker(client, building));
    case ResearchAgency: return client.send(researchAgency(client, building));
    case WeaponCommand: {
        auto message = withBuilding<msg::SCBuildingWeaponCommand>(building);
        describePowerUps(world, *client.player(), message);
        return client.send(message);
    }
    case Dock: return client.send(withBuilding<msg::SCBuildingDock>(building));
    default: break;
    }
    if (tables.number(kBuildings, conf, "buildingClass") == Storage) {
        auto message = withBuilding<msg::SCBuildingStockpile>(building);
        message.set_currency(static_cast<int>(tables.number(kBuildings, conf, "storedResourceType1")));
        // Reckoned afresh from the owner's stock. The store's own stock field isn't used here, as
        // it holds what sendStores() told last.
        message.set_amount(storedIn(client.world, *client.player(), building));
        return client.send(message);
    }
    if (tables.number(kBuildings, conf, "defenceTower") != 0) {
        auto message = withBuilding<msg::SCBuildingCommonDefence>(building);
        message.set_starlevelid(towerStarsOf(tables, conf));
        describePowerUp(world, *client.player(), message);
        return client.send(message);
    }
    client.send(withBuilding<msg::SCCommonBuilding>(building));
}

// Runs after the stocks or the capacity may have changed. A store is told only if its share
// differs from the last one told, while an idle bunker sends its shares each time.
void sendStores(Client& client, saved::Player& player)
{
    for (saved::Building& building : *player.mutable_buildings()) {
        if (building.common().type() == Bunker && building.common().status() == Idle)
            for (const auto kept = bunker(client, building); const msg::DBuildingCurrency& share : kept.currencylist())
                sendContent(client, building, share.type(), share.amount());
        if (building.common().type() == Wall || numberOf(client.world, building, "buildingClass") != Storage) continue;
        const int64_t stored = storedIn(client.world, player, building);
        // For a store, stock is the amount last told to the game. For a collector it is the output
        // waiting there. The two don't meet, since settleOutput() passes over whatever isn't a
        // collector.
        if (stored == building.stock()) continue;
        building.set_stock(stored);
        sendContent(client, building, static_cast<int>(numberOf(client.world, building, "storedResourceType1")), stored);
    }
}

void sendBoosts(Client& client, const saved::Player& player)
{
    msg::SCBuildingBuff boosts;
    for (const saved::Building& building : player.buildings()) {
        // Skips boosts that have run out and buildings that never had one, whose end time is 0.
        if (building.boostends() <= client.world.now()) continue;
        msg::DBuff& boost = *boosts.add_buffs();
        boost.set_buffid(building.boost());
        boost.set_buildingid(building.common().id());
        boost.set_lefttime(building.boostends() - client.world.now());
    }
    // Without a running boost nothing is sent, not even an empty list.
    if (!boosts.buffs().empty()) client.send(boosts);
}

void sendLine(Client& client, const msg::DResearchWorker& line)
{
    msg::SCResearchWorker message;
    *message.mutable_worker() = onWire(client.world, line);
    client.send(message);
}

// The start and end messages enclose the buildings and the builders' queue. Boosts refer to
// buildings by id and so follow after the end. Builders go out with the time they have left, not
// with the saved end times. The player must be the client's own, because sendBuilding() reads
// client.player().
void sendCity(Client& client, saved::Player& player)
{
    sendBonuses(client, player);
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
    sendBoosts(client, player);
}

} // namespace server
