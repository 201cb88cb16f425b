// The second builder, and items that shorten a work or raise a collector's output.
#include "server/Bag.h"
#include "server/Builders.h"
#include "server/Calendar.h"
#include "server/Purse.h"

#include <bag.pb.h>
#include <city.pb.h>
#include <tech.pb.h>

namespace server {

namespace {

// A second builder is hired for some days.
bool hire(Client& client, msg::DBuildingWorker& worker)
{
    // Both numbers come from one table row: "cost" in diamonds and "time" in days, which kDay
    // turns into the clock's own unit.
    constexpr const char* kBuilders = "ConfWorker";
    constexpr int kHired = 2;
    const int64_t life = client.world.tables.number(kBuilders, kHired, "time") * kDay;
    // Payment comes before the record is touched. When it fails the builder keeps his old term,
    // and buyWorker() takes false as the sign to drop the one it has just added.
    if (!Purse(client).payDiamonds(client.world.tables.number(kBuilders, kHired, "cost"))) return false;
    worker.set_lifetime(life);
    worker.set_leftlifetimestamp(client.world.now() + life);
    client.world.players.changed();
    return true;
}

void buyWorker(Client& client, saved::Player& player, const msg::CSBuyBuildingQueue&)
{
    if (player.workers_size() > 1) return client.refuse("You have all the builders.");
    // The builder has to exist before hire() can write his term. If the payment fails,
    // RemoveLast() takes him out again, which is right only as long as nothing else is added in
    // between.
    msg::DBuildingWorker& worker = addWorker(client.world, player);
    if (hire(client, worker)) sendWorker(client, worker);
    else player.mutable_workers()->RemoveLast();
}

void awakenWorker(Client& client, saved::Player& player, const msg::CSAwakenBuildingWorker& request)
{
    // A lifetime above zero marks a hired builder. One whose term still runs is passed over, so
    // his days can't be paid for twice.
    for (msg::DBuildingWorker& worker : *player.mutable_workers())
        if (worker.id() == request.id() && worker.lifetime() > 0 && worker.leftlifetimestamp() <= client.world.now()) {
            if (hire(client, worker)) sendWorker(client, worker);
            return;
        }
    buyWorker(client, player, {}); // he has gone meanwhile
}

void endHire(Client& client, saved::Player& player)
{
    // The test lets only an idle builder go, so none leaves in the middle of a work.
    endContract<msg::SCRemoveBuildingWorker, msg::DBuildingWorker>(client, *player.mutable_workers(), [](const auto& worker) {
        return worker.status() == Idle;
    });
}

// ---- Items. Each function answers whether there was something to use them on.

constexpr const char* kBuffs = "ConfBuff";
// The values of the column "buffType". Any other value ends in the default of applyBuff(), and the
// item is then refused and kept.
enum BuffType { ShorterWork = 1, MoreOutput = 2, ShorterResearch = 4 };

bool shortenWork(Client& client, saved::Player& player, const saved::Building& building, int64_t seconds)
{
    // The work's end is kept with the builder, not with the building. Without a builder there is
    // nothing to shorten.
    msg::DBuildingWorker* worker = findWorker(player, building.common().id());
    if (!worker) return false;
    // Timestamps count milliseconds: an item of 300 seconds takes 300,000 off. The end may then
    // lie in the past, and in that case nothing is sent from here.
    worker->set_lefttimestamp(worker->lefttimestamp() - seconds * 1000);
    if (worker->lefttimestamp() > client.world.now()) sendWorker(client, *worker);
    return true;
}

// Of the first line that is busy.
bool shortenResearch(Client& client, saved::Player& player, int64_t seconds)
{
    for (msg::DResearchWorker& line : *player.mutable_lines()) {
        // A line without a technology is idle.
        if (line.techid() == 0) continue;
        line.set_lefttimestamp(line.lefttimestamp() - seconds * 1000);
        if (line.lefttimestamp() > client.world.now()) sendLine(client, line);
        return true;
    }
    return false;
}

bool boost(Client& client, saved::Player& player, saved::Building& building, int buff, int count)
{
    World& world = client.world;
    // Boosts don't add up: while one runs a second is refused, and its item stays in the bag.
    if (numberOf(world, building, "buildingClass") != Collector || building.boostends() > world.now()) return false;
    // Settled before the boost is written, so that the time gone by isn't reckoned with it.
    settleOutput(world, player, building);
    building.set_boost(buff);
    // More items at once make the boost longer, not stronger: three of 3600 seconds run for
    // 10,800,000 milliseconds.
    building.set_boostends(world.now() + count * world.tables.number(kBuffs, buff, "parameter2") * 1000);
    sendBoosts(client, player);
    return true;
}

bool applyBuff(Client& client, saved::Player& player, saved::Building& building, int buff, int count)
{
    // "parameter1" is the time that the two shortening kinds take off; boost() reads its own
    // duration from "parameter2".
    const int64_t seconds = count * client.world.tables.number(kBuffs, buff, "parameter1");
    switch (client.world.tables.number(kBuffs, buff, "buffType")) {
    case ShorterWork: return shortenWork(client, player, building, seconds);
    case ShorterResearch: return building.common().type() == ResearchAgency && shortenResearch(client, player, seconds);
    case MoreOutput: return boost(client, player, building, buff, count);
    default: return false;
    }
}

void useOnBuilding(Client& client, saved::Player& player, const msg::DItem& stack, const msg::CSItemUse& request)
{
    saved::Building* building = findBuilding(player, request.targetid());
    if (!building) return client.refuse("Choose a building in your base and use it there.");
    const auto buff = static_cast<int>(client.world.tables.number(kItems, stack.sn(), "p1"));
    // The items are taken only after the effect has taken place, so a refused use costs nothing.
    if (!applyBuff(client, player, *building, buff, request.num())) return client.refuse("This would do nothing there.");
    takeItems(client, player, stack.sn(), request.num());
}

const ItemUse buffs{ItemFunction::Buff, &useOnBuilding};
const Replies builders{&buyWorker, &awakenWorker, &endHire};

} // namespace

} // namespace server
