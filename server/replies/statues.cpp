// Statues: the smelter casts one at a time for metal, and it draws one of its effects. Placed on a plinth of its kind it
// gives that bonus, for a while a greater one when it is polished.
#include "server/Statues.h"
#include "server/battle/Battles.h"

#include "server/Bag.h"
#include "server/Bonuses.h"
#include "server/Builders.h"
#include "server/Calendar.h"
#include "server/Ground.h"
#include "server/Purse.h"

#include <battle.pb.h>
#include <city.pb.h>
#include <kept/player.pb.h>
#include <monument.pb.h>

#include <random>

namespace server {

namespace {

// Leads a statue from the smelter to its plinth. cast takes the metal, draws the effect and sets
// the time; when that is over the statue can be melted down or placed, and a placed one can be
// polished for a while. The player's record holds the one casting and, by building id, the
// standing statues, while "being cast" and "ready" are reckoned from the clock. tellWhenCast and
// endStrength notice that a time has run out and send the news. Whatever changes a standing statue
// renews the bonuses afterwards.
constexpr const char *kOffers = "ConfBuyDeco", *kAttributes = "ConfSparAttribute", *kEffects = "ConfSparEffect";

const saved::Statues& statuesOf(const saved::Player& player) { return player.GetExtension(saved::statues); }
// Marks the players as changed at each call, so reading goes through statuesOf.
saved::Statues& changeStatues(Client& client)
{
    client.world.players.changed();
    return *client.player()->MutableExtension(saved::statues);
}

const saved::Building* smelterOf(const saved::Player& player)
{
    const auto found = std::ranges::find_if(player.buildings(), [](const saved::Building& building) {
        // Any status other than UnderConstruction will do, which is why cast asks for an idle
        // smelter itself.
        return building.common().type() == TitaniumFactory && building.common().status() != UnderConstruction;
    });
    return found == player.buildings().end() ? nullptr : &*found;
}

int64_t timeLeft(const World& world, const saved::Player& player)
{
    // With no casting, or after readyat was cleared, the stamp is 0 and the result is 0 as well.
    // Hence isCast must also ask whether there is a casting.
    return std::max<int64_t>(0, statuesOf(player).casting().readyat() - world.now());
}
bool isCasting(const World& world, const saved::Player& player) { return timeLeft(world, player) > 0; }
bool isCast(const World& world, const saved::Player& player) { return statuesOf(player).has_casting() && !isCasting(world, player); }

// The number of the first free plinth for the statue in the smelter; 0 when it may not be placed.
int plinthFor(World& world, const saved::Player& player)
{
    const saved::Building* smelter = smelterOf(player);
    const int kind = field(world.tables, kDecorations, statuesOf(player).casting().statue(), "buildingType2");
    std::vector<int> taken;
    int standing = 0;
    for (const saved::Building& building : player.buildings()) {
        if (building.common().type() != Decoration) continue;
        // Every decoration counts towards the limit, but only those of the same kind take up its
        // plinths.
        ++standing;
        if (building.common().sub() == kind) taken.push_back(building.place());
    }
    if (!smelter || standing >= numberOf(world, *smelter, "statueMaxNum") + bonusOf(player, Effect::MoreStatues)) return 0;
    // Finds gaps: with 1 and 3 taken it stops at 2.
    int number = 1;
    while (std::ranges::count(taken, number) > 0) ++number;
    // The kind may have fewer plinths than the limit allows statues. A number is returned only if
    // its plinth exists, so place can use the cell without asking again.
    return plinthOf(world, kind, number) ? number : 0;
}

// By the weights of its effects; 0 for a statue that has none.
int drawAttribute(World& world, int statue)
{
    Tables& tables = world.tables;
    std::vector<int> lots;
    // Each effect gets as many lots as its weight: weights of 3 and 1 make four lots, and the
    // first is drawn three times in four.
    for (const auto& [sn, row] : tables.rows(kAttributes))
        if (field(tables, kAttributes, sn, "miracleID") == statue)
            lots.insert(lots.end(), static_cast<size_t>(tables.number(kEffects, field(tables, kAttributes, sn, "effectId"), "weight")), sn);
    // The new id keeps two castings at the same moment from sharing a seed.
    std::mt19937_64 chance(static_cast<uint64_t>(world.now() + world.players.newId()));
    return lots.empty() ? 0 : lots[chance() % lots.size()];
}

void emptySmelter(Client& client, saved::Player& player)
{
    // The casting goes even if no smelter is found; only the message needs one.
    changeStatues(client).clear_casting();
    const saved::Building* smelter = smelterOf(player);
    if (!smelter) return;
    msg::SCClearPlaceMonument emptied;
    emptied.set_id(smelter->common().id());
    client.send(emptied);
}

// ---- In the smelter

void cast(Client& client, saved::Player& player, const msg::CSBuyMonument& request)
{
    Tables& tables = client.world.tables;
    const int statue = request.id(), metal = field(tables, kOffers, statue, "buyItemID");
    const saved::Building* smelter = smelterOf(player);
    if (!tables.has(kOffers, statue)) return client.refuse("There is no such statue.");
    if (!smelter) return client.refuse("You have no smelter.");
    if (smelter->common().status() != Idle) return client.refuse("Builders are at work there.");
    if (statuesOf(player).has_casting()) return client.refuse("The smelter holds a statue already.");
    // The last condition, as it takes the metal when there is enough.
    if (!takeItems(client, player, metal, field(tables, kOffers, statue, "buyItemNum")))
        return client.refuse("You have too little metal for it. Victories bring more.");
    saved::Statues::Casting& casting = *changeStatues(client).mutable_casting();
    casting.set_statue(statue);
    // Drawn already at the start, but describeCasting sends 0 until the statue is ready.
    casting.set_attribute(drawAttribute(client.world, statue));
    casting.set_readyat(client.world.now() + tables.number(kOffers, statue, "upgradeTime") * kSecond);
    sendCasting(client, player);
}

void tellWhenCast(Client& client, saved::Player& player)
{
    // A readyat that is still set means the game has not been told. Clearing it makes this happen
    // once per statue, and the statue still counts as cast.
    if (!statuesOf(player).casting().has_readyat() || isCasting(client.world, player)) return;
    changeStatues(client).mutable_casting()->clear_readyat();
    sendCasting(client, player);
}

void finishNow(Client& client, saved::Player& player, const msg::CSCompleteMonument&)
{
    if (!isCasting(client.world, player)) return client.refuse("No statue is being cast.");
    // Paid by whole seconds: with 2.5 seconds left he pays for 2.
    if (!Purse(client).payDiamonds(diamondsFor(client.world.tables, kSeconds, timeLeft(client.world, player) / kSecond))) return;
    // Set to now, not cleared, because tellWhenCast does nothing without a readyat.
    changeStatues(client).mutable_casting()->set_readyat(client.world.now());
    tellWhenCast(client, player);
}

void cancel(Client& client, saved::Player& player, const msg::CSCancelMonument&)
{
    if (!isCasting(client.world, player)) return client.refuse("No statue is being cast.");
    // The statue's number is captured by value, since the casting is already gone when the refund
    // is looked up.
    const auto of = [&, statue = statuesOf(player).casting().statue()](const char* name) {
        return field(client.world.tables, kOffers, statue, name);
    };
    emptySmelter(client, player);
    giveItems(client, player, of("cancelBuyItemID"), of("cancelBuyItemNum"));
}

void giveMetalOf(Client& client, saved::Player& player, int statue)
{
    Tables& tables = client.world.tables;
    giveItems(client, player, field(tables, kDecorations, statue, "removeGetID"), field(tables, kDecorations, statue, "removeGetNum"));
}

void meltDown(Client& client, saved::Player& player, const msg::CSRemoveMonument&)
{
    if (!isCast(client.world, player)) return client.refuse("No statue is ready.");
    // Read before the smelter is emptied, which clears it.
    const int statue = statuesOf(player).casting().statue();
    emptySmelter(client, player);
    giveMetalOf(client, player, statue);
}

// ---- In the city

// Its plinth is not the player's to choose.
void place(Client& client, saved::Player& player, const msg::CSPlaceMonument&)
{
    World& world = client.world;
    const int plinth = isCast(world, player) ? plinthFor(world, player) : 0;
    msg::SCPlaceMonumentResult result;
    result.set_success(plinth != 0);
    client.send(result);
    // The result has gone out in either case; the refusal adds the reason.
    if (plinth == 0) return client.refuse(isCast(world, player) ? "There is no room for this statue." : "No statue is ready.");

    const saved::Statues::Casting casting = statuesOf(player).casting();
    const Cell cell = *plinthOf(world, field(world.tables, kDecorations, casting.statue(), "buildingType2"), plinth);
    saved::Building& statue = addBuilding(world, player, Decoration, casting.statue(), cell);
    // plinthFor reads this number to see which plinths are taken.
    statue.set_place(plinth);
    (*changeStatues(client).mutable_standing())[statue.common().id()].set_attribute(casting.attribute());
    sendBuilding(client, statue);
    // Only now, after the attribute has passed to the standing statue.
    emptySmelter(client, player);
    sendProgress(client, player);
    renewBonuses(client, player);
}

void tellStrength(Client& client, saved::Player& player, int64_t id)
{
    // The id must be among the standing statues, as at() fails on a missing one; both callers make
    // sure of it.
    const saved::Statues::Standing& statue = statuesOf(player).standing().at(id);
    msg::SCBuildingDecoStrengthen news;
    news.set_id(id);
    news.set_strengthenid(statue.strengthening());
    news.set_lefttime(std::max<int64_t>(0, statue.stronguntil() - client.world.now()));
    client.send(news);
    renewBonuses(client, player);
}

void strengthen(Client& client, saved::Player& player, const msg::CSStrengthenMonument& request)
{
    constexpr const char* kMeans = "ConfSparStrengthen";
    Tables& tables = client.world.tables;
    const saved::Building* building = findBuilding(player, request.id());
    const auto means = static_cast<int>(building ? numberOf(client.world, *building, "gradeID") : 0);
    // A missing building gives a means of 0, and a statue without a row in the table is turned
    // away here before any polish is taken.
    if (!statuesOf(player).standing().contains(request.id()) || !tables.has(kMeans, means))
        return client.refuse("This can't be strengthened.");
    if (!takeItems(client, player, field(tables, kMeans, means, "strengthenItemId"), field(tables, kMeans, means, "strengthenItemNum")))
        return client.refuse("You have too little polish.");
    saved::Statues::Standing& statue = (*changeStatues(client).mutable_standing())[request.id()];
    statue.set_strengthening(means);
    // Counted from now: polishing again restarts the time and does not add to what was left.
    statue.set_stronguntil(client.world.now() + tables.number(kMeans, means, "durationTime") * kSecond);
    tellStrength(client, player, request.id());
}

void endStrength(Client& client, saved::Player& player)
{
    for (const auto& [id, statue] : statuesOf(player).standing()) {
        // The strengthening stays set until this has dealt with it, so each lapse is handled once.
        if (!statue.has_strengthening() || statue.stronguntil() > client.world.now()) continue;
        changeStatues(client).mutable_standing()->at(id).clear_strengthening();
        // Reckoned up to the moment the strength ran out, which can lie well before now, and ahead
        // of tellStrength, which renews the bonuses without it.
        reckonBonuses(client.world, player, statue.stronguntil());
        // One statue per call. If several have run out, the others wait for further calls.
        return tellStrength(client, player, id);
    }
}

template <class Message>
void describeEffect(const World& world, const saved::Player& player, int64_t id, Message& message)
{
    const auto& standing = statuesOf(player).standing();
    const auto statue = standing.find(id);
    message.set_attributeid(statue == standing.end() ? 0 : statue->second.attribute());
    // Polish that has run out is left out even if endStrength has not come to it yet.
    if (statue == standing.end() || statue->second.stronguntil() <= world.now()) return;
    message.set_strengthenid(statue->second.strengthening());
    message.set_lefttime(statue->second.stronguntil() - world.now());
}

const Replies statues{&cast, &finishNow, &cancel, &meltDown, &place, &strengthen, &tellWhenCast, &endStrength};

} // namespace

void describeCasting(World& world, const saved::Player& player, msg::SCBuildingTitaniumFactory& smelter)
{
    const bool done = isCast(world, player);
    smelter.set_monumentid(statuesOf(player).casting().statue());
    smelter.set_attributeid(done ? statuesOf(player).casting().attribute() : 0);
    // Tells whether it could be placed now, by the same test that place makes.
    smelter.set_place(done && plinthFor(world, player) != 0);
    smelter.set_monumentlefttime(timeLeft(world, player));
}

void describeStatue(World& world, const saved::Player& player, msg::SCBuildingDeco& statue)
{
    describeEffect(world, player, statue.building().id(), statue);
}

void describeStatue(World& world, const saved::Player& player, msg::DBuildingViewInfo& statue)
{
    describeEffect(world, player, statue.buildinginfo().id(), statue);
}

void sendCasting(Client& client, const saved::Player& player)
{
    // Sends the whole smelter building, and nothing when it holds no statue or there is no
    // smelter.
    if (const saved::Building* smelter = statuesOf(player).has_casting() ? smelterOf(player) : nullptr) sendBuilding(client, *smelter);
}

void retrieveStatue(Client& client, saved::Player& player, const saved::Building& statue)
{
    // A copy, because the building that the parameter refers to is removed by the next call, and
    // its id and row are needed after that.
    const msg::DCommonBuilding common = statue.common();
    removeBuilding(client, player, common.id());
    changeStatues(client).mutable_standing()->erase(common.id());
    giveMetalOf(client, player, common.confid());
    // Last, when the statue is out of the record and no longer counts.
    renewBonuses(client, player);
}

void payStatueSpoils(Client& client, int stars, msg::SCBattleResult& result)
{
    struct Spoil {
        int stars, item, count;
    };
    using namespace StatueItem;
    // The first number is the least stars for a spoil, and all that fit are paid: 2 stars bring 2
    // bronze, 1 silver and 1 polish, and a third adds 1 titanium.
    constexpr Spoil kSpoils[] = {{1, Bronze, 2}, {2, Silver, 1}, {2, Polish, 1}, {3, Titanium, 1}};
    if (!smelterOf(*client.player())) return;
    for (const Spoil& spoil : kSpoils)
        if (stars >= spoil.stars) payItems(client, spoil.item, spoil.count, result);
}

} // namespace server
