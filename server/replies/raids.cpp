// The neighbours attack too: once a player has shown himself on the map, one of them comes whenever he has been away for
// long. Nobody fights these battles, so they leave no record: headquarters, what defends the base and some luck decide them.
#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/Purse.h"
#include "server/league/Leagues.h"
#include "server/world/Fights.h"
#include "server/world/Places.h"

#include <city.pb.h>
#include <kept/leagues.pb.h>
#include <kept/reports.pb.h>

#include <random>

namespace server {

namespace {

constexpr int64_t kPeace = 8 * kHour;

// So much of the base do guns and guards save: all that they can once they are as tough as the raiders.
int savedPercent(const msg::SCBattleInfo& battle)
{
    constexpr int kMost = 25;
    const auto hitPoints = [](const auto& troops) {
        int64_t sum = 0;
        for (const msg::DBattleTroop& troop : troops)
            for (const msg::DBattleActor& soldier : troop.soldiers()) sum += soldier.hp();
        return sum;
    };
    int64_t defence = hitPoints(battle.defsoldiers());
    for (const msg::DBattleBuilding& building : battle.buildings())
        if (building.damage1() > 0) defence += building.hp();
    const int64_t attack = std::max<int64_t>(1, hitPoints(battle.atksoldiers()));
    return static_cast<int>(kMost * std::min(defence, attack) / attack);
}

// So much of the base is destroyed, and so much of its loot taken; the less, the more raiders fall.
Outcome outcomeOf(const msg::SCBattleInfo& battle, int percent)
{
    constexpr int kPercentPerStar = 40;
    Outcome outcome;
    outcome.percent = percent;
    outcome.stars = percent / kPercentPerStar;
    outcome.won = outcome.stars > 0;
    for (const msg::DBattleBuilding& building : battle.buildings())
        for (const msg::DBattleBuildingResource& stock : building.resources()) outcome.loot[stock.type()] += stock.count() * percent / 100;
    std::erase_if(outcome.loot, [](const auto& entry) { return entry.second == 0; });
    for (const msg::DBattleTroop& troop : battle.atksoldiers())
        for (int i = 0; i < troop.soldiers_size() * (100 - percent) / 100; ++i) outcome.fallen.push_back({0, troop.soldiers(i).sn()});
    return outcome;
}

// Of what stood in the battle. Scenery, which has no row in the table, is not repaired.
msg::SCDestoryedBuildings ruinsOf(World& world, const msg::SCBattleInfo& battle, int percent)
{
    constexpr int kStride = 37;          // spreads them over the base
    constexpr int kSmallestScaffold = 3; // in cells; nothing is seen of a smaller building that is repaired
    msg::SCDestoryedBuildings ruins;
    for (int i = 0; i < battle.buildings_size(); ++i) {
        const msg::DBattleBuilding& building = battle.buildings(i);
        const int width = field(world.tables, kBuildings, building.sn(), "width");
        if (building.buildingstatus() == Idle && width >= kSmallestScaffold && i * kStride % 100 < percent)
            ruins.add_ids(std::stoll(building.id()));
    }
    return ruins;
}

// Of those on his map who are his equals most nearly, so that his revenge has a place to go; his lord and comrades are none.
std::vector<saved::Player*> rivalsOf(World& world, saved::Player& player)
{
    constexpr size_t kRivals = 3;
    std::vector<saved::Player*> rivals;
    for (const Place& place : placesOf(world, player))
        if (saved::Player* holder = holderOf(world, place);
            holder && isNeighbour(*holder) && place.type() == CityPlace && place.relation() != Held && place.relation() != Lord &&
            !inSameLeague(player, *holder))
            rivals.push_back(holder);
    const int own = headquartersOf(world, player);
    std::ranges::stable_sort(rivals, {}, [&](const saved::Player* rival) { return std::abs(headquartersOf(world, *rival) - own); });
    rivals.resize(std::min(rivals.size(), kRivals));
    return rivals;
}

// When he first sees the map, two neighbours have just tried his defences: one got through, the other did not. It costs him nothing.
void tellOfFirstRaids(Client& client, saved::Player& player)
{
    constexpr int kDestroyed[] = {65, 20}; // percent
    World& world = client.world;
    if (player.HasExtension(saved::lastRaid)) return;
    player.SetExtension(saved::lastRaid, world.now());
    const std::vector<saved::Player*> rivals = rivalsOf(world, player);
    for (size_t i = 0; i < std::min(rivals.size(), std::size(kDestroyed)); ++i) {
        const msg::SCBattleInfo battle = attackOn(world, withBase(world, *rivals[i]), player, Spoils::None);
        reportDefence(world, player, {battle, outcomeOf(battle, kDestroyed[i]), Occasion::Raid, 0, world.now(), false});
    }
}

const AtMap history{&tellOfFirstRaids};

} // namespace

msg::SCDestoryedBuildings raidWhileAway(World& world, saved::Player& player)
{
    const int64_t raidedAt = world.now() - kHour;
    if (!player.HasExtension(saved::lastRaid) || world.now() < player.GetExtension(saved::lastRaid) + kPeace) return {};
    if (world.clientOf(player.human().id()) || player.GetExtension(saved::membership).lastseen() > raidedAt) return {};
    player.SetExtension(saved::lastRaid, world.now());
    return raid(world, player, raidedAt);
}

msg::SCDestoryedBuildings raid(World& world, saved::Player& player, int64_t date)
{
    constexpr int kEvenChance = 40, kPerLevel = 15, kLuck = 30;
    const std::vector<saved::Player*> rivals = rivalsOf(world, player);
    if (rivals.empty()) return {};
    std::mt19937 chance(static_cast<uint32_t>(world.players.newId()));
    saved::Player& raider = withBase(world, *rivals[chance() % rivals.size()]);
    const int edge = kPerLevel * (headquartersOf(world, raider) - headquartersOf(world, player));

    const msg::SCBattleInfo battle = attackOn(world, raider, player, Spoils::AtStake);
    const int luck = std::uniform_int_distribution(-kLuck, kLuck)(chance);
    const Outcome outcome = outcomeOf(battle, std::clamp(kEvenChance + edge + luck - savedPercent(battle), 5, 95));
    const Chronicle fight{battle, outcome, Occasion::Raid, 0, date, false};
    reportAttack(world, raider, fight, {});
    plunder(world, player, outcome);
    reportDefence(world, player, fight);
    return outcome.won ? ruinsOf(world, battle, outcome.percent) : msg::SCDestoryedBuildings();
}

} // namespace server
