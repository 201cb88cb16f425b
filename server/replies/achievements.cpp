// Achievements have three stages. A stage that is reached waits until its diamonds are claimed; then the next begins.
#include "server/Achievements.h"

#include "server/City.h"
#include "server/Purse.h"

#include <kept/achievements.pb.h>
#include <tasks.pb.h>

#include <algorithm>
#include <numeric>

namespace server {

namespace {

// Keeps for each achievement the highest value reached and the number of stages claimed, and works
// out from these two what the client sees. Values arrive in two ways: catchUp raises a record to
// what measure reads from the player's present state, while countFeat adds up deeds that leave no
// such state. sendAll creates the missing records at login, follow later tells those that have
// grown, and claim pays for one stage and opens the next. countFeat also passes every feat on to
// the functions in AtFeat.
constexpr const char* kAchievements = "ConfAchievements";
constexpr int kStages = 3;

Feat featOf(World& world, int sn) { return static_cast<Feat>(world.tables.number(kAchievements, sn, "achievementType")); }

// Adds the record when it is first asked for, with nothing reached or claimed, so the caller
// should know that sn is in the table.
saved::Achievement& recordOf(saved::Player& player, int sn)
{
    for (saved::Achievement& record : *player.MutableRepeatedExtension(saved::achievements))
        if (record.sn() == sn) return record;
    saved::Achievement& record = *player.AddExtension(saved::achievements);
    record.set_sn(sn);
    return record;
}

// 0 for deeds.
int64_t measure(World& world, const saved::Player& player, Feat feat)
{
    const auto sumOverBuildings = [&](auto count) {
        int64_t sum = 0;
        for (const saved::Building& building : player.buildings())
            if (building.common().status() != UnderConstruction) sum += count(building);
        return sum;
    };
    const auto& stars = player.forces().stars();
    switch (feat) {
    case Feat::Headquarters: return levelOf(world, player, Headquarters);
    case Feat::Level: return player.human().level();
    case Feat::Buildings:
        return sumOverBuildings([](const saved::Building& each) {
            return each.common().type() != Wall && each.common().type() != SceneObject;
        });
    case Feat::Walls: return sumOverBuildings([](const saved::Building& each) { return each.common().type() == Wall; });
    case Feat::Troops: return sumOverBuildings([](const saved::Building& each) { return each.actors_size(); });
    case Feat::MissionStars: return std::accumulate(stars.begin(), stars.end(), int64_t{0});
    // Deeds can't be read from the player. 0 is never above what has been reached, so catchUp
    // leaves their count alone.
    default: return 0;
    }
}

msg::DAchievement describe(World& world, const saved::Achievement& record)
{
    // The stage being worked on: with 0 claimed it is 1 and the target is "behavior1". With all 3
    // claimed it stays at 3, as there is no fourth column to read.
    const int stage = std::min(record.claimed() + 1, kStages);
    const int64_t target = world.tables.number(kAchievements, record.sn(), ("behavior" + std::to_string(stage)).c_str());
    msg::DAchievement told;
    told.set_confid(record.sn());
    told.set_typeid_(static_cast<int>(featOf(world, record.sn())));
    told.set_grade(record.claimed());
    told.set_propertyid(stage);
    told.set_currentnum(record.reached());
    told.set_achieved(record.claimed() >= kStages);
    // Here "received" means that the stage is reached and its diamonds are waiting; claim pays
    // only when it is set.
    told.set_received(!told.achieved() && record.reached() >= target);
    return told;
}

// Also marks the players as changed, so follow, claim and countFeat needn't. sendAll doesn't pass
// through here and does it itself.
void tell(Client& client, const saved::Achievement& record)
{
    msg::SCAchievementChange change;
    *change.add_mod() = describe(client.world, record);
    client.world.players.changed();
    client.send(change);
}

// Whether it has moved on.
bool catchUp(World& world, const saved::Player& player, saved::Achievement& record)
{
    const int64_t now = measure(world, player, featOf(world, record.sn()));
    // The record only rises: who loses a building keeps the progress that it brought.
    if (now <= record.reached()) return false;
    record.set_reached(now);
    return true;
}

void sendAll(Client& client, saved::Player& player)
{
    msg::SCAchievementList list;
    for (const auto& [sn, row] : client.world.tables.rows(kAchievements)) {
        saved::Achievement& record = recordOf(player, sn);
        if (catchUp(client.world, player, record)) client.world.players.changed();
        *list.add_achievements() = describe(client.world, record);
    }
    client.send(list);
}

void follow(Client& client, saved::Player& player)
{
    // Goes through the existing records only, which is enough because sendAll has made one for
    // each row at login.
    for (saved::Achievement& record : *player.MutableRepeatedExtension(saved::achievements))
        if (catchUp(client.world, player, record)) tell(client, record);
}

void claim(Client& client, saved::Player& player, const msg::CSReceiveAchievement& request)
{
    const int sn = request.achievementsn();
    // The table is asked first; otherwise recordOf would add a record for any number that a client
    // sends.
    if (!client.world.tables.has(kAchievements, sn) || !describe(client.world, recordOf(player, sn)).received())
        return client.refuse("There is nothing to claim.");
    saved::Achievement& record = recordOf(player, sn);
    // One stage for each request. If the value already covers the next target too, tell shows that
    // stage as waiting at once.
    record.set_claimed(record.claimed() + 1);
    Purse(client).add(Diamond, client.world.tables.number(kAchievements, sn, "bonus1"));
    tell(client, record);
}

const AtLogin greeting{&sendAll};
const Replies achievements{&follow, &claim};

} // namespace

void countFeat(Client& client, saved::Player& player, Feat feat, int64_t times)
{
    for (const auto& [sn, row] : client.world.tables.rows(kAchievements)) {
        if (featOf(client.world, sn) != feat) continue;
        saved::Achievement& record = recordOf(player, sn);
        // Several rows may follow the same feat, for instance with different targets; each keeps
        // its own count and is told separately.
        record.set_reached(record.reached() + times);
        tell(client, record);
    }
    // Called for every feat, even one that no achievement counts.
    for (const AtFeat::Function hear : AtFeat::all()) hear(client, player, feat, times);
}

std::vector<AtFeat::Function>& AtFeat::all()
{
    // Created at the first call, so it can be filled during static initialisation, whichever file
    // comes first.
    static std::vector<Function> functions;
    return functions;
}

} // namespace server
