// The commands of the developers' panel. They cost nothing and ask for no right, so only a server that was started for
// them obeys.
#include "server/Bag.h"
#include "server/Builders.h"
#include "server/Ground.h"
#include "server/Neighbours.h"
#include "server/Purse.h"
#include "server/Research.h"
#include "server/battle/Bases.h"
#include "server/battle/Battles.h"

#include <city.pb.h>
#include <kept/research.pb.h>
#include <session.pb.h>
#include <tech.pb.h>

#include <sstream>

namespace server {

namespace {

// Turns a typed line into a change of the player's record and a notice. obey() finds the command
// in kCommands and hands the rest of the line to its function; an empty answer makes it show how
// the command is written. Functions that replace units or whole buildings first tell the game to
// forget the old ones, then change the record, and call sendAnew() at the end.
constexpr int kGrownLevel = 8, kLevelsForEachHeadquarters = 3, kSomeItems = 20, kMostItems = 9999;
constexpr int64_t kGrownDiamonds = 5000, kMostMoney = 1'000'000'000'000;

// What is left of the line after the command's own words. The answer is the notice that the player gets.
using Words = std::istringstream;
using Answer = std::string (*)(Client&, saved::Player&, Words&);

// The game's overlay draws itself anew on the player's record, so that comes last.
void sendAnew(Client& client, saved::Player& player)
{
    // The load is reckoned afresh from the player's present state, and the second record gets the
    // same value so that the two agree.
    player.mutable_human()->set_load(loadOf(client.world, player));
    player.mutable_untold()->set_load(player.human().load());
    client.world.players.changed();
    sendCity(client, player);
    sendProgress(client, player);
}

// The game adds no units to a building that it knows already, and changes none.
void forgetBuildings(Client& client, const saved::Player& player, bool (*which)(const saved::Building&))
{
    // Only the game forgets them; the server's record stays as it is. The caller has to send the
    // city afterwards, or the buildings are gone from the screen.
    msg::SCRemoveBuilding removed;
    for (const saved::Building& building : player.buildings())
        if (which(building)) removed.add_ids(building.common().id());
    client.send(removed);
}

// ---- Stocks

std::string giveMoney(Client& client, saved::Player&, Words& words)
{
    int currency = 0;
    int64_t amount = 0;
    // Load is no stock that can be given: sendAnew() reckons it. Wrong or missing values give an
    // empty answer, which obey() turns into a hint.
    if (!(words >> currency >> amount) || currency == Load || amount < 1 || amount > kMostMoney) return {};
    Purse purse(client);
    const int64_t before = purse.stock(currency);
    // The limit is for the stock, not only for the gift: someone 10 short of it who is given 50
    // gets 10. A stock already above it gets 0, not a negative amount.
    purse.add(currency, std::min(amount, std::max<int64_t>(0, kMostMoney - before)));
    // Measured by the stock itself, since the purse may have taken less than it was offered.
    return purse.stock(currency) == before ? "Nothing was added." : std::to_string(purse.stock(currency) - before) + " were added.";
}

void giveSomeOfAll(Client& client, saved::Player& player)
{
    // A full stack of each, but from 1 to 20: a stack of 999 gives 20, and one of 0 still gives 1.
    for (const auto& [sn, row] : client.world.tables.rows(kItems))
        giveItems(client, player, sn, std::clamp(field(client.world.tables, kItems, sn, "overlap"), 1, kSomeItems));
}

// Names may hold blanks and digits: the longest one that the line begins with is meant.
std::string giveItem(Client& client, saved::Player& asker, Words& words)
{
    std::string line;
    std::getline(words >> std::ws, line);
    saved::Player* named = nullptr;
    // The blank added on both sides makes a name end where a word ends, so "Ann" isn't found in
    // "Anna 5". All names that fit begin the same line, and of two such names the longer one
    // compares as greater. So with players "Max" and "Max 2", the line "Max 2 101 5" means the
    // second.
    for (saved::Player* player : playersOn(client.world, asker.serverid()))
        if ((line + ' ').starts_with(player->human().name() + ' ') && (!named || player->human().name() > named->human().name()))
            named = player;
    // The receiver has to be in the game, for the items are given through his own connection, not
    // the asker's.
    Client* receiver = named ? client.world.clientOf(named->human().id()) : nullptr;
    if (!receiver) return "Nobody of that name is in the game.";

    Words rest(line.substr(named->human().name().size()));
    // Nothing after the name means some of every item. The count is never optional: an item number
    // alone gives the hint.
    if ((rest >> std::ws).eof()) return giveSomeOfAll(*receiver, *named), "Some of every item are in the bag.";
    int sn = 0, count = 0;
    if (!(rest >> sn >> count) || count < 1 || count > kMostItems) return {};
    if (!client.world.tables.has(kItems, sn)) return "There is no such item.";
    giveItems(*receiver, *named, sn, count);
    return "The items are in the bag.";
}

// ---- Research

// Landing ships carry what the dock allows, and keep that.
void promoteTroops(Tables& tables, saved::Player& player)
{
    for (saved::Building& building : *player.mutable_buildings()) {
        if (building.common().type() == LandingShip) continue;
        // The units of a building are taken to be of one kind: the first one decides the level for
        // all. Those still in training are raised too.
        for (auto* units : {building.mutable_actors(), building.mutable_trainees()})
            if (!units->empty()) std::ranges::fill(*units, researchedLevelOf(tables, player, units->Get(0)));
    }
}

// After his technologies were set: no line works on an old level, and every kind of unit is activated.
void settleResearch(Tables& tables, saved::Player& player)
{
    for (msg::DResearchWorker& line : *player.mutable_lines()) {
        // Technology 0 is what marks a line as idle, so the other fields must not keep anything of
        // the old work.
        line.set_techid(0);
        line.set_hasspeedup(false);
        line.clear_lefttimestamp();
    }
    saved::Research& research = *player.MutableExtension(saved::research);
    // Built anew from the technologies, so these have to be set before this is called. Only units
    // with a price in unlock items are entered, and by their category, so that the entry holds for
    // every level.
    research.clear_activated();
    for (const int tech : player.techs())
        if (field(tables, kActors, tech, "unlockItemNum") > 0) research.add_activated(field(tables, kActors, tech, "category"));
    promoteTroops(tables, player);
}

std::string researchAll(Client& client, saved::Player& player, Words&)
{
    Tables& tables = client.world.tables;
    player.clear_techs();
    // Each row stands for one technology and names its highest level, so the list ends up with one
    // entry for each.
    for (const auto& [first, row] : tables.rows("ConfTechIndex")) player.add_techs(field(tables, kTechs, first, "maxLevelSn"));
    settleResearch(tables, player);
    // Sent before sendAnew(), as the game would otherwise keep the old units in the buildings it
    // knows.
    forgetBuildings(client, player, [](const saved::Building& building) { return !building.actors().empty(); });
    sendAnew(client, player);
    return "Everything is researched.";
}

// ---- Buildings

bool canRise(World& world, const saved::Player& player, const saved::Building& building)
{
    // A building at work or with units in training is left alone, as its row must not change under
    // them.
    if (building.common().status() != Idle || !building.trainees().empty()) return false;
    if (!world.tables.has(kBuildings, static_cast<int>(numberOf(world, building, "nextLevelSn")))) return false;
    // The headquarters has no limit but its last row; the others stay at or below its level.
    return building.common().type() == Headquarters || numberOf(world, building, "level") < levelOf(world, player, Headquarters);
}

// Those of one type by a level, or all others as high as the headquarters.
std::string raise(Client& client, saved::Player& player, Words& words)
{
    std::string which;
    if (!(words >> which)) return {};
    int raised = 0;
    for (saved::Building& building : *player.mutable_buildings()) {
        const int type = building.common().type();
        // A type is compared as text, so a word that is no number fits nothing and the answer is 0
        // buildings raised.
        if (which == "all" ? type == Headquarters : which != std::to_string(type)) continue;
        if (!canRise(client.world, player, building)) continue;
        // Each pass moves the building one row up, and canRise() reads the new row. So the loop
        // ends at the headquarters' level or where no next row exists.
        while (which == "all" && canRise(client.world, player, building)) {
            // What was produced so far is settled while the building still has its old row.
            settleOutput(client.world, player, building);
            building.mutable_common()->set_confid(static_cast<int>(numberOf(client.world, building, "nextLevelSn")));
        }
        // With "all" the rows were changed directly, and the building is sent once at its final
        // level. A single type goes up one level by way of workAtOnce().
        if (which == "all") sendBuilding(client, building);
        else workAtOnce(client, player, building, Upgrading);
        ++raised;
    }
    client.world.players.changed();
    sendProgress(client, player);
    return "Buildings raised: " + std::to_string(raised) + ".";
}

std::string buildAll(Client& client, saved::Player& player, Words&)
{
    const int before = player.buildings_size();
    completeBase(client.world, player);
    sendAnew(client, player);
    return "Buildings added: " + std::to_string(player.buildings_size() - before) + ".";
}

bool isScenery(const saved::Building& building)
{
    // grow() and inherit() both rely on this: what counts as scenery isn't forgotten by the game
    // at first, and is then either kept or felled.
    return building.common().type() == SceneObject || building.common().type() == Decoration;
}

// Heroes, power-ups and boosts belong to a building, so a new one takes over from the old one of its type and number. Statues
// stay, and so do the trees that are not in the way.
void inherit(Client& client, saved::Player& player, const saved::Player& old)
{
    msg::SCRemoveBuilding felled;
    for (const saved::Building& before : old.buildings()) {
        const msg::DCommonBuilding& common = before.common();
        // The place is tested against the new base, so buildHome() has to have run. Trees carried
        // over earlier in the loop are in the list by now as well.
        if (common.type() == SceneObject && !isFree(client.world, player, SceneObject, common.confid(), {common.x(), common.y()})) {
            // The game still shows this tree, because grow() has left scenery out of what it was
            // to forget.
            felled.add_ids(common.id());
        } else if (isScenery(before)) {
            saved::Building& kept = *player.add_buildings() = before;
            // The builders were released before, so nobody is left to finish a work on it.
            kept.mutable_common()->set_status(Idle);
        } else {
            for (saved::Building& heir : *player.mutable_buildings())
                if (heir.common().type() == common.type() && heir.place() == before.place()) {
                    // With the old id, whatever refers to the building by its id finds the new
                    // one. Type and place together tell apart several buildings of one type.
                    heir.mutable_common()->set_id(common.id());
                    heir.set_boost(before.boost());
                    heir.set_boostends(before.boostends());
                }
        }
    }
    client.send(felled);
}

void fillStocks(World& world, saved::Player& player)
{
    constexpr int kFullPercent = 60;
    // Only ever raises a stock. Both records get the same value: the second pass takes the maximum
    // again, which changes nothing.
    const auto atLeast = [&player](int currency, int64_t amount) {
        for (msg::DHuman* record : {player.mutable_human(), player.mutable_untold()})
            setStock(*record, currency, std::max(amount, stockOf(player.human(), currency)));
    };
    // Reckoned from the stores of the new base: a capacity of 50,000 is filled up to 30,000.
    // Diamonds and Zhanji are brought to a fixed number instead.
    for (const int currency : {Gold, Oil, Steel, Crystal, Power})
        atLeast(currency, capacityOf(world, player, currency) * kFullPercent / 100);
    for (const int currency : {Diamond, Zhanji}) atLeast(currency, kGrownDiamonds);
}

std::string grow(Client& client, saved::Player& player, Words& words)
{
    World& world = client.world;
    int level = kGrownLevel;
    // The level may be left out, which gives level 8. Something unreadable or out of range ends
    // here, before anything has been changed.
    if (!(words >> std::ws).eof() && (!(words >> level) || level < 1 || level > kStrongestBase)) return {};
    // Has to happen while the buildings that the builders work on still exist.
    for (msg::DBuildingWorker& worker : *player.mutable_workers())
        if (worker.status() != Idle) releaseWorker(client, worker);
    // Reads the old buildings, so it stands before the swap.
    forgetBuildings(client, player, [](const saved::Building& building) { return !isScenery(building); });

    saved::Player old;
    // Moves the old base out without copying it and leaves the player with an empty list for
    // buildHome().
    old.mutable_buildings()->Swap(player.mutable_buildings());
    buildHome(world, player, level);
    inherit(client, player, old);
    // After the new base stands, since it also sets the level of the units in it.
    settleResearch(world.tables, player);
    fillStocks(world, player);
    // Level 8 asks for at least 8 * 3 = 24. A player who is already at 30 keeps his 30.
    player.mutable_human()->set_level(std::max(player.human().level(), level * kLevelsForEachHeadquarters));
    player.mutable_untold()->set_level(player.human().level());
    giveSomeOfAll(client, player);
    sendAnew(client, player);
    return "Your base has grown.";
}

std::string attackSelf(Client& client, saved::Player& player, Words&)
{
    // The same player stands on both sides, and Spoils::None leaves nothing to be taken from him.
    msg::SCBattleInfo battle = newBattle(client.world, CityBattle);
    addAttacker(client.world, battle, player);
    addDefender(client.world, battle, player, Spoils::None);
    return beginBattle(client, battle) ? "A drill: nothing is won or lost." : "There is no drill.";
}

// ---- Reading a line

struct Command {
    std::string_view name;
    // Shown behind the name, both in the list and in the hint after wrong values, so it begins
    // with a blank.
    const char* values;
    Answer answer; // empty when the values are wrong
};
// clang-format off
constexpr Command kCommands[] = {
    {"!grow",               " [level 1-10]",      grow},
    {"!givemoney",          " currency amount",   giveMoney},
    {"!giveitem",           " name [item count]", giveItem},
    {"!building upgrade",   " type|all",          raise},
    {"!building build all", "",                   buildAll},
    {"!tech",               "",                   researchAll},
    {"!battle attack",      "",                   attackSelf},
};
// clang-format on

void listCommands(Client& client)
{
    constexpr int kAsDialog = 1;
    msg::SCErrorNotice list;
    list.set_type(kAsDialog);
    // The separator is left out before the first command, when the content is still empty.
    for (const Command& command : kCommands)
        list.mutable_content()->append(list.content().empty() ? "" : ",  ").append(command.name).append(command.values);
    client.send(list);
}

void obey(Client& client, saved::Player& player, const msg::CSDebugCommand& request)
{
    // The only check of a right: any player on a server with this option may use every command.
    if (!client.world.options.commands) return client.refuse("This server takes no commands.");
    // The blank at the end lets a command without values match, while "!growth" isn't taken for
    // "!grow".
    const std::string line = request.content() + ' ';
    const auto command =
        std::ranges::find_if(kCommands, [&](const Command& each) { return line.starts_with(std::string(each.name) + ' '); });
    if (command == std::end(kCommands)) return listCommands(client);
    // Starts at the blank behind the name. Functions that read by words skip it; giveItem() drops
    // it itself before it reads the whole line.
    Words words(line.substr(command->name.size()));
    const std::string notice = command->answer(client, player, words);
    // An empty notice means wrong values, and the player reads for example "Write: !grow [level
    // 1-10]".
    client.notify(notice.empty() ? "Write: " + std::string(command->name) + command->values : notice);
}

// The scripts show the way to the panel on a prompt with its number.
void offerCommands(Client& client, saved::Player&)
{
    constexpr int kDeveloperPanel = 400;
    // Without the option the prompt isn't marked, in keeping with obey(), which would refuse.
    if (client.world.options.commands) client.mark(kDeveloperPanel, 1);
}

const AtLogin offering{&offerCommands};
const Replies commands{&obey};

} // namespace

} // namespace server
