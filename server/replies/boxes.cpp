// Supply boxes. They are laid out on a player's map a batch at a time, and lie there for a while. The plain one opens
// for nothing; the others want their key or its price in diamonds, and may wait in the store until then.
#include "server/Bag.h"
#include "server/Calendar.h"
#include "server/Purse.h"
#include "server/world/Clouds.h"

#include <kept/reports.pb.h>
#include <world.pb.h>

#include <random>

namespace server {

namespace {

// Keeps two lists in an extension of the player's record: boxes lying at spots on his map, and the
// types of those in his store. bringUpToDate clears away boxes whose time is up and has layOut
// replace the whole batch when the next is due; it runs when the map is shown and as time passes.
// Opening and picking up take a box out of its list, and tellBoxes then sends both lists anew.
constexpr const char* kKinds = "ConfBoxType";
constexpr const char* kSpots = "ConfBoxPosition";
// A request with position 0 means the store, so a spot numbered 0 could not be opened on the map.
constexpr int kPlainBox = 1, kInStore = 0;
constexpr int64_t kBetweenBatches = 4 * kHour;

saved::Boxes& boxesOf(saved::Player& player) { return *player.MutableExtension(saved::boxes); }
int storedOf(const saved::Boxes& boxes, int type) { return static_cast<int>(std::ranges::count(boxes.stored(), type)); }

void tellBoxes(Client& client, saved::Player& player)
{
    const saved::Boxes& boxes = boxesOf(player);
    msg::SCBoxInfo all;
    for (const saved::Box& box : boxes.lying()) {
        msg::DBox& shown = *all.add_boxes();
        shown.set_type(box.type());
        shown.set_postion(box.position());
        shown.set_lefttime(box.ends() - client.world.now());
    }
    for (const auto& [type, row] : client.world.tables.rows(kKinds)) {
        if (type == kPlainBox) continue;
        msg::DBoxStore& shelf = *all.add_store();
        shelf.set_type(type);
        shelf.set_amount(storedOf(boxes, type));
    }
    // The functions that alter the lists leave it to this call to report the change, so each of
    // them has to be followed by tellBoxes.
    client.world.players.changed();
    client.send(all);
}

// ---- Coming and going

// "refreshNum" of each kind, as far as there are spots in sight. Each batch begins at another spot.
void layOut(World& world, saved::Player& player)
{
    Tables& tables = world.tables;
    saved::Boxes& boxes = boxesOf(player);
    std::vector<int> spots;
    for (const auto& [spot, row] : tables.rows(kSpots))
        if (hasOpened(player, field(tables, kSpots, spot, "cloud"))) spots.push_back(spot);
    // The first batch takes the spots in the table's order; later ones are shuffled.
    if (boxes.has_nextat()) std::ranges::shuffle(spots, std::mt19937(static_cast<uint32_t>(world.players.newId())));
    // The time counts from now, so a long absence brings one batch and not those that were missed.
    boxes.set_nextat(world.now() + kBetweenBatches);
    boxes.clear_lying();
    // The number of boxes laid so far is also the index of the next free spot, so no spot is used
    // twice. With 5 spots and kinds that want 3, 2 and 2, the third kind gets none.
    for (const auto& [type, row] : tables.rows(kKinds))
        for (int count = field(tables, kKinds, type, "refreshNum"); count > 0 && boxes.lying_size() < std::ssize(spots); --count) {
            const int spot = spots[static_cast<size_t>(boxes.lying_size())];
            saved::Box& box = *boxes.add_lying();
            box.set_position(spot);
            box.set_type(type);
            box.set_ends(world.now() + tables.number(kKinds, type, "disappearTime") * kSecond);
        }
}

// True when boxes have gone or come.
bool bringUpToDate(World& world, saved::Player& player)
{
    saved::Boxes& boxes = boxesOf(player);
    // A new batch replaces whatever still lies there, so single boxes need no check in this case.
    if (world.now() >= boxes.nextat()) {
        layOut(world, player);
        return true;
    }
    auto& lying = *boxes.mutable_lying();
    const auto gone = std::remove_if(lying.begin(), lying.end(), [&](const saved::Box& box) { return box.ends() <= world.now(); });
    if (gone == lying.end()) return false;
    lying.erase(gone, lying.end());
    return true;
}

void showBoxes(Client& client, saved::Player& player)
{
    bringUpToDate(client.world, player);
    tellBoxes(client, player);
}

void passTime(Client& client, saved::Player& player)
{
    // The map is tested first, so without one no batch is laid out and the old one stays as it is.
    if (client.hasMap && bringUpToDate(client.world, player)) tellBoxes(client, player);
}

// ---- Taking them

void payContents(Client& client, saved::Player& player, int type)
{
    Tables& tables = client.world.tables;
    std::mt19937 chance(static_cast<uint32_t>(client.world.players.newId()));
    // Both ends can be drawn. The upper one is raised to the lower if need be, as the distribution
    // requires an ordered range.
    const int least = field(tables, kKinds, type, "diamondLower"), most = std::max(least, field(tables, kKinds, type, "diamonUpper"));
    const int diamonds = std::uniform_int_distribution(least, most)(chance);
    Purse(client).add(Diamond, diamonds);
    std::string found = "Found: " + std::to_string(diamonds) + " diamonds";
    for (const char* column : {"itemId1", "itemId2", "itemId3"}) {
        const int item = field(tables, kKinds, type, column);
        if (!tables.has(kItems, item)) continue;
        giveItems(client, player, item, 1);
        found += ", " + tables.text(kItems, item, "name");
    }
    // This is no refusal: the contents have been given, and the same call merely carries the text
    // to the player.
    client.refuse(found);
}

bool unlock(Client& client, saved::Player& player, int type, bool withKey)
{
    if (type == kPlainBox) return true;
    const int key = field(client.world.tables, kKinds, type, "unlockItem");
    if (!withKey) return Purse(client).payDiamonds(client.world.tables.number("ConfBoxConstant", key, "keyPrice"));
    if (takeItems(client, player, key, 1)) return true;
    client.refuse("You have no key for this box.");
    return false;
}

// The type that the game names counts only in the store.
void open(Client& client, saved::Player& player, const msg::CSOpenBox& request)
{
    saved::Boxes& boxes = boxesOf(player);
    const auto lying = std::ranges::find(boxes.lying(), request.position(), &saved::Box::position);
    const auto stored = std::ranges::find(boxes.stored(), request.type());
    const bool inStore = request.position() == kInStore;
    if (inStore ? stored == boxes.stored().end() : lying == boxes.lying().end()) return client.refuse("This box is gone.");
    const int type = inStore ? *stored : lying->type();
    // The box stays where it is if key or diamonds are lacking. The iterators are used again
    // below, so nothing that unlock calls may alter the lists of boxes.
    if (!unlock(client, player, type, request.usekey())) return;
    if (inStore) boxes.mutable_stored()->erase(stored);
    else boxes.mutable_lying()->erase(lying);
    payContents(client, player, type);
    tellBoxes(client, player);
}

void pickUp(Client& client, saved::Player& player, const msg::CSPickUpBox& request)
{
    saved::Boxes& boxes = boxesOf(player);
    const auto box = std::ranges::find(boxes.lying(), request.position(), &saved::Box::position);
    if (box == boxes.lying().end()) return client.refuse("This box is gone.");
    if (storedOf(boxes, box->type()) >= field(client.world.tables, kKinds, box->type(), "limit"))
        return client.refuse("There is no room for another such box.");
    // The type is stored before the erase, which ends the use of box. No key is asked for until
    // the box is opened.
    boxes.add_stored(box->type());
    boxes.mutable_lying()->erase(box);
    tellBoxes(client, player);
}

const Replies supplyBoxes{&open, &pickUp, &passTime};
const AtMap onMap{&showBoxes};

} // namespace

} // namespace server
