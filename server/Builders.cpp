/*
 * Runs the jobs of a city's builders from start to end. startWork() gives building and builder the
 * same status and the builder an end time; finishWorks() and finishWorksUnseen() look for those
 * whose time is over, and complete() decides by the building's status what comes of it. New levels
 * and experience gather in the player's untold part until sendProgress() sends them. Upgrades and
 * constructions that end before a login are noted in unseenworks and told by the greeting.
 */
#include "server/Builders.h"

#include "server/Achievements.h"
#include "server/Profile.h"
#include "server/Purse.h"
#include "server/chat/Help.h"
#include "server/world/Places.h"

#include <city.pb.h>
#include <session.pb.h>

namespace server {

namespace {

void gainExperience(World& world, saved::Player& player, int64_t amount)
{
    constexpr const char* kLevels = "ConfLevelExp";
    if (amount <= 0) return;
    msg::DHuman& human = *player.mutable_human();
    human.set_expcur(human.expcur() + amount);
    // Experience counts from the start of the current level, and one gain can raise several. If
    // level 1 needs 100 and level 2 needs 150, a total of 270 at level 1 ends as level 3 with 20.
    // At the last level there is no next row, so the experience just grows.
    while (world.tables.has(kLevels, human.level() + 1) && human.expcur() >= world.tables.number(kLevels, human.level(), "exp")) {
        human.set_expcur(human.expcur() - world.tables.number(kLevels, human.level(), "exp"));
        human.set_level(human.level() + 1);
        player.mutable_untold()->set_level(human.level());
    }
    player.mutable_untold()->set_expcur(human.expcur());
}

// What the work that its status names does to a building or, of an object, to the player.
void complete(World& world, saved::Player& player, saved::Building& building, int64_t at)
{
    msg::DCommonBuilding& common = *building.mutable_common();
    // Comes first because it reads the row and the status that are about to change: the time until
    // then counts at the old level, and not at all for a building under construction.
    settleOutput(world, player, building, at);
    // Read before the row moves on, so an upgrade gives the experience that stands at the level it
    // leaves.
    gainExperience(world, player, numberOf(world, building, common.status() == Clearing ? "clearExp" : "buildExp"));
    if (common.status() == Upgrading) common.set_confid(static_cast<int>(numberOf(world, building, "nextLevelSn")));
    common.set_status(Idle);
    world.players.changed();
}

// The building's id stays with the builder. finishWorks() still reads it after the release, and
// findWorker() therefore has to check the status too.
void setIdle(msg::DBuildingWorker& worker)
{
    worker.set_status(Idle);
    worker.set_hasspeedup(false);
    worker.clear_lefttimestamp();
}

bool isDue(const World& world, const msg::DBuildingWorker& worker)
{
    return worker.status() != Idle && worker.lefttimestamp() <= world.now();
}

void completeAndTell(Client& client, saved::Player& player, saved::Building& building)
{
    // Asked before complete(), which sets the status to Idle.
    const bool cleared = building.common().status() == Clearing;
    const bool takesTime = cleared || numberOf(client.world, building, "upgradeTime") > 0; // walls don't
    complete(client.world, player, building, client.world.now());
    if (takesTime) countFeat(client, player, Feat::WorksDone, 1);
    if (!cleared) return sendBuilding(client, building);
    // Copied out now, since the building is gone from the player's list after removeBuilding() and
    // the reference must not be read any more.
    const Price loot{static_cast<int>(numberOf(client.world, building, "lootResource")), numberOf(client.world, building, "lootCount")};
    removeBuilding(client, player, building.common().id());
    if (loot.amount > 0) Purse(client).add(loot.currency, loot.amount);
}

// The game shows what a new level brings, if that building's brings anything.
void tellOfUnseen(Client& client, saved::Player& player)
{
    if (player.unseenworks().empty()) return;
    // Entries of 0 are finished constructions. They count towards the feat like upgrades, but no
    // message is sent for them.
    countFeat(client, player, Feat::WorksDone, player.unseenworks_size());
    for (const int64_t id : player.unseenworks()) {
        msg::SCHeadQuartersFinishUpgrade raised;
        raised.set_headquartersid(id);
        if (id != 0) client.send(raised);
    }
    player.clear_unseenworks();
    client.world.players.changed();
}

const AtLogin greeting{&tellOfUnseen};

} // namespace

// A lifetime of 0 marks a builder without a contract, whom needWorker() accepts without looking at
// an end time.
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

msg::DBuildingWorker* findWorker(saved::Player& player, int64_t buildingId)
{
    for (msg::DBuildingWorker& worker : *player.mutable_workers())
        if (worker.status() != Idle && worker.buildingid() == buildingId) return &worker;
    return nullptr;
}

msg::DBuildingWorker* needWorker(Client& client, saved::Player& player)
{
    // The contract is checked only when work is given out, so a job that has begun may outlast it.
    for (msg::DBuildingWorker& worker : *player.mutable_workers())
        if (worker.status() == Idle && (worker.lifetime() == 0 || worker.leftlifetimestamp() > client.world.now())) return &worker;
    client.refuse("All builders are busy.");
    return nullptr;
}

void sendWorker(Client& client, const msg::DBuildingWorker& worker)
{
    msg::SCBuildingWorker message;
    *message.mutable_workers() = onWire(client.world, worker);
    client.send(message);
}

void startWork(Client& client, saved::Building& building, msg::DBuildingWorker& worker, BuildingStatus status, int64_t seconds)
{
    // Has to precede the new status, by which settleOutput() decides whether the past time brought
    // anything.
    settleOutput(client.world, *client.player(), building);
    building.mutable_common()->set_status(status);
    worker.set_status(status);
    worker.set_buildingid(building.common().id());
    // Stored as a point in time in milliseconds: 90 seconds end at now + 90000. onWire() turns it
    // into the time left when it is sent.
    worker.set_lefttimestamp(client.world.now() + seconds * 1000);
    client.world.players.changed();
    sendBuilding(client, building);
    sendWorker(client, worker);
}

void releaseWorker(Client& client, msg::DBuildingWorker& worker)
{
    setIdle(worker);
    client.world.players.changed();
    sendWorker(client, worker);
}

void workAtOnce(Client& client, saved::Player& player, saved::Building& building, BuildingStatus status)
{
    settleOutput(client.world, player, building);
    // completeAndTell() tells by this status what to do, so it is set even though the work is over
    // at once.
    building.mutable_common()->set_status(status);
    completeAndTell(client, player, building);
}

void sendProgress(Client& client, saved::Player& player)
{
    msg::DHuman& human = *player.mutable_human();
    human.set_loadmax(loadLimitOf(client.world, player));
    human.set_combatpower(combatPowerOf(client.world, player));
    msg::SCHumanInfoChange told;
    // The swap empties the untold part, so nothing is told twice. Load and combat power are set
    // after it, as they would otherwise land in the part that was swapped away.
    told.mutable_human()->Swap(player.mutable_untold());
    told.mutable_human()->set_loadmax(human.loadmax());
    told.mutable_human()->set_combatpower(human.combatpower());
    client.send(told);
    sendStores(client, player);
    if (client.hasMap) tellConquests(client, player); // a higher headquarters rules more
}

void finishWorks(Client& client, saved::Player& player)
{
    for (msg::DBuildingWorker& worker : *player.mutable_workers()) {
        if (!isDue(client.world, worker)) continue;
        // The builder is freed before the building is looked for, so he doesn't stay bound to one
        // that no longer exists.
        releaseWorker(client, worker);
        if (saved::Building* building = findBuilding(player, worker.buildingid())) completeAndTell(client, player, *building);
        sendProgress(client, player);
    }
}

// An object is cleared under his eyes, since it leaves something.
void finishWorksUnseen(World& world, saved::Player& player)
{
    receiveHelp(world, player);
    for (msg::DBuildingWorker& worker : *player.mutable_workers()) {
        saved::Building* building = findBuilding(player, worker.buildingid());
        // A builder who is clearing stays busy and due, and finishWorks() brings that to its end
        // later.
        if (!isDue(world, worker) || !building || worker.status() == Clearing) continue;
        player.add_unseenworks(worker.status() == Upgrading ? building->common().id() : 0);
        // Settled up to the end of the work, not up to now. If an upgrade ended an hour ago, that
        // hour is left open and will be counted at the new level. setIdle() clears the timestamp,
        // so it has to come afterwards.
        complete(world, player, *building, worker.lefttimestamp());
        setIdle(worker);
        player.mutable_human()->set_loadmax(loadLimitOf(world, player));
    }
    player.clear_untold();
}

int goodsFor(Tables& tables, int conf, bool forItem)
{
    for (const auto& [sn, row] : tables.rows(kGoods))
        if (tables.number(kGoods, sn, "buildingID") == conf && (tables.number(kGoods, sn, "needItemId") != 0) == forItem) return sn;
    return 0;
}

// The load is that of each type's first level, so upgrades don't add to it, while buildings under
// construction already count.
int64_t loadOf(World& world, const saved::Player& player)
{
    int64_t load = 0;
    for (const saved::Building& building : player.buildings())
        for (const Price& price :
             pricesOf(world.tables, kGoods, goodsFor(world.tables, firstLevelOf(building.common().type())), "buyResource", "buyCost"))
            if (price.currency == Load) load += price.amount;
    return load;
}

int64_t loadLimitOf(World& world, const saved::Player& player)
{
    constexpr int64_t kWithoutBuildings = 100;
    return kWithoutBuildings + capacityOf(world, player, Load);
}

} // namespace server
