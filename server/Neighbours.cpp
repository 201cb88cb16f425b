/*
 * Fills a world with made-up players and tells whom a player of a game server can meet.
 * settleNeighbours() adds one record for each name, every figure worked out from the name's index
 * alone. The bases are left empty until withBase() is first asked for one; later calls top up the
 * stores instead. Neighbours lie in the same list as real players and differ by their server id,
 * so the searches here run over both and return pointers into the world itself.
 */
#include "server/Neighbours.h"

#include "server/Builders.h"
#include "server/Purse.h"
#include "server/Texts.h"
#include "server/battle/Bases.h"

#include <kept/chats.pb.h>

#include <algorithm>

namespace server {

namespace {

constexpr int kEveryServer = 0;
// describe() multiplies by this and headquartersOf() divides by it, so saved neighbours would
// change their headquarters if it changed.
constexpr int kLevelsForEachHeadquarters = 3;
constexpr int kFirstImage = 1001, kImages = 7;

constexpr const char* kNames[] = {
    "Pip Tadpole",  "Mossback",    "Little Ferry", "Juno Reed",   "Tin Whistle", "Oskar Dune",  "Marrow",       "Kit Sparrow",
    "Old Lantern",  "Nadia Flint", "Brass Owl",    "Teo Marsh",   "Quill",       "Hazel Ridge", "Saltbeard",    "Ines Storm",
    "Copperhead",   "Yuri Frost",  "Lady Anchor",  "Bram Cinder", "Night Heron", "Sol Varga",   "Redwater",     "Mira Thorn",
    "Gunmetal",     "Ezra Pike",   "White Squall", "Runa Steel",  "Dreadnought", "Cato Blaze",  "Iron Duchess", "Viktor Gale",
    "Stormbringer", "Freya North", "Old Marshal",  "Leviathan",
};

constexpr const char* kLocales[] = {"de_DE", "fr_FR", "it_IT", "ja_JP", "sv_SE", "nl_NL", ""};

// The same in every world, and uneven enough that no two rankings are alike.
void describe(msg::DHuman& human, int index)
{
    // Integer division spreads the names evenly: the first gets 1, and none gets more than
    // kStrongestBase.
    const int headquarters = 1 + index * kStrongestBase / static_cast<int>(std::size(kNames));
    // From 0 to 22. A step of 37 is 14 modulo 23, so index 1 gives 14 and index 2 gives 5, and no
    // value returns within 23 names.
    const int luck = index * 37 % 23;
    human.set_name(kNames[index]);
    human.set_haschangedname(true);
    human.set_localetype(kLocales[static_cast<size_t>(luck) % std::size(kLocales)]);
    human.set_imageid(kFirstImage + index % kImages);
    // With headquarters 2 and luck 14 this is 3 + 1 + 2 = 6, which headquartersOf() turns back
    // into 1 + 5 / 3 = 2.
    human.set_level((headquarters - 1) * kLevelsForEachHeadquarters + 1 + luck % kLevelsForEachHeadquarters);
    human.set_viplevel(headquarters / 3);
    human.set_medals(10 + index * 22 + luck * 6);
    human.set_maxmedal(human.medals() + luck);
    human.set_combatpower(400 * headquarters * headquarters + 90 * luck + index);
    human.set_attackwinamount(index * 2 + luck % 7);
    human.set_attackwintotalamount(human.attackwinamount() * 3);
    human.set_defencewinamount(index + luck % 5);
    human.set_defencewintotalamount(human.defencewinamount() * 3);
    human.set_threestaramount(index + luck % 4);
    human.set_unionid(0);
}

// What his mines and pumps have brought in since somebody last looked. He keeps no more than a part of his stores full.
void fillStores(World& world, saved::Player& neighbour)
{
    constexpr int kKeptPercent = 25;
    for (saved::Building& building : *neighbour.mutable_buildings()) {
        if (numberOf(world, building, "buildingClass") != Collector) continue;
        settleOutput(world, neighbour, building);
        const auto currency = static_cast<int>(numberOf(world, building, "producesResource"));
        const int64_t held = stockOf(neighbour.human(), currency);
        // The limit is never below what he holds, so a visit takes nothing away. With room for
        // 1000, 100 held and 400 waiting he ends at 250; with 300 held he stays at 300.
        const int64_t kept = std::max(held, capacityOf(world, neighbour, currency) * kKeptPercent / 100);
        setStock(*neighbour.mutable_human(), currency, std::min(held + building.stock(), kept));
        // What went over the limit is lost, not kept for the next visit.
        building.set_stock(0);
    }
}

template <class Fits>
std::vector<saved::Player*> playersThat(World& world, Fits fits)
{
    std::vector<saved::Player*> found;
    for (saved::Player& player : *world.players.world().mutable_players())
        if (fits(player)) found.push_back(&player);
    return found;
}

} // namespace

bool isNeighbour(const saved::Player& player) { return player.serverid() == kEveryServer; }

std::vector<saved::Player*> neighbours(World& world) { return playersThat(world, isNeighbour); }

std::vector<saved::Player*> playersOn(World& world, int serverId)
{
    // A player without a name is left out, even on his own server.
    return playersThat(world, [serverId](const saved::Player& player) {
        return (isNeighbour(player) || player.serverid() == serverId) && !player.human().name().empty();
    });
}

saved::Player* playerCalled(World& world, int serverId, const std::string& name)
{
    const std::vector<saved::Player*> players = playersOn(world, serverId);
    // The list's order decides between several matches; a current name has no precedence over a
    // former one.
    const auto found = std::ranges::find_if(players, [&](const saved::Player* player) {
        const auto isIt = [&](const std::string& each) { return isSameName(each, name); };
        return isIt(player->human().name()) || std::ranges::any_of(player->GetRepeatedExtension(saved::formerNames), isIt);
    });
    return found == players.end() ? nullptr : *found;
}

int headquartersOf(World& world, const saved::Player& player)
{
    // His level has to serve, because his buildings may not exist yet.
    if (isNeighbour(player)) return 1 + (player.human().level() - 1) / kLevelsForEachHeadquarters;
    return static_cast<int>(levelOf(world, player, Headquarters));
}

saved::Player& withBase(World& world, saved::Player& player)
{
    // Somebody who is connected is left alone here.
    if (!world.clientOf(player.human().id())) finishWorksUnseen(world, player);
    if (!isNeighbour(player)) return player;
    // The call that builds a base does not fill its stores as well.
    if (player.buildings().empty()) buildBase(world, player, headquartersOf(world, player), static_cast<uint32_t>(player.human().id()));
    else fillStores(world, player);
    world.players.changed();
    return player;
}

void settleNeighbours(World& world)
{
    // One neighbour is enough to skip this, so a name added to the list later does not reach a
    // world already settled.
    if (!neighbours(world).empty()) return;
    for (int index = 0; index < static_cast<int>(std::size(kNames)); ++index) {
        // The ids rise with the index, and Players::load() sorts by id, so the order from weak to
        // strong outlasts a restart.
        saved::Player& neighbour = world.players.add("");
        neighbour.set_serverid(kEveryServer);
        describe(*neighbour.mutable_human(), index);
    }
}

} // namespace server
