/*
 * Keeps a player's items in stacks and tells the client of each change. Using an item finds its
 * stack, reads the item's function from the tables and hands over to the feature that registered
 * for that function through ItemUse. takeItems() and giveItems() change the stacks, collect the
 * changes in one message, mark the players as changed and then send it.
 */
#include "server/Bag.h"

#include <bag.pb.h>

#include <algorithm>
#include <stdexcept>

namespace server {

namespace {

// A static inside a function is built on first use, so features may register from static objects
// of other files, whatever the order of their construction.
std::map<int64_t, ItemUse::Answer>& uses()
{
    static std::map<int64_t, ItemUse::Answer> all;
    return all;
}

void use(Client& client, saved::Player& player, const msg::CSItemUse& request)
{
    const auto& items = player.items();
    // The request names one stack by its id, not a kind of item, so the number asked for must fit
    // in that stack alone.
    const auto held = std::find_if(items.begin(), items.end(), [&](const msg::DItem& item) { return item.itemid() == request.id(); });
    if (held == items.end() || request.num() < 1 || request.num() > held->num()) return client.refuse("You don't have this.");
    const auto answer = uses().find(client.world.tables.number(kItems, held->sn(), "func"));
    if (answer == uses().end()) return client.refuse("This can't be used here.");
    // The answer gets a copy, because it may take items away and so delete the stack that held
    // points to.
    answer->second(client, player, msg::DItem(*held), request);
}

const Replies usingItems{&use};

} // namespace

ItemUse::ItemUse(int function, Answer answer)
{
    // emplace() keeps the first entry and reports the second, so a clash shows as soon as it is
    // registered.
    if (!uses().emplace(function, answer).second) throw std::logic_error("two features use items of function " + std::to_string(function));
}

int64_t countItems(const saved::Player& player, int sn)
{
    int64_t count = 0;
    for (const msg::DItem& item : player.items())
        if (item.sn() == sn) count += item.num();
    return count;
}

bool takeItems(Client& client, saved::Player& player, int sn, int count)
{
    // Checked before anything is touched, so either the full count is taken or nothing.
    if (countItems(player, sn) < count) return false;
    msg::SCItemChange change;
    auto& items = *player.mutable_items();
    // Goes backwards, so deleting a stack does not shift those still to be visited. Taking 4 from
    // stacks of 5 and 3 empties and deletes the last, then leaves 4 in the first.
    for (int i = items.size() - 1; i >= 0 && count > 0; --i) {
        msg::DItem& stack = items[i];
        if (stack.sn() != sn) continue;
        const int taken = std::min(count, stack.num());
        count -= taken;
        stack.set_num(stack.num() - taken);
        if (stack.num() > 0) {
            *change.add_mod() = stack;
            continue;
        }
        change.add_del(stack.itemid());
        items.DeleteSubrange(i, 1);
    }
    client.world.players.changed();
    client.send(change);
    return true;
}

void giveItems(Client& client, saved::Player& player, int sn, int count)
{
    Tables& tables = client.world.tables;
    if (count < 1 || !tables.has(kItems, sn)) return;
    // At least 1, or a new stack would take nothing and the loop below would never end.
    const auto most = static_cast<int>(std::max<int64_t>(1, tables.number(kItems, sn, "overlap")));
    // Puts in as much as fits and lowers the count: with room for 10, a stack of 8 takes 2 of 5,
    // and the other 3 go to the next.
    const auto fill = [&](msg::DItem& stack) -> const msg::DItem& {
        const int given = std::min(count, most - stack.num());
        count -= given;
        stack.set_num(stack.num() + given);
        return stack;
    };
    msg::SCItemChange change;
    int position = 0;
    for (msg::DItem& stack : *player.mutable_items()) {
        // Runs over every stack, also when nothing is left to give, so new stacks come after the
        // highest position in use.
        position = std::max(position, stack.position() + 1);
        if (count > 0 && stack.sn() == sn && stack.num() < most) *change.add_mod() = fill(stack);
    }
    while (count > 0) {
        msg::DItem& stack = *player.add_items();
        stack.set_itemid(client.world.players.newId());
        stack.set_sn(sn);
        stack.set_type(static_cast<int>(tables.number(kItems, sn, "type")));
        stack.set_position(position++);
        *change.add_add() = fill(stack);
    }
    client.world.players.changed();
    client.send(change);
}

// Only words the notice; the items and diamonds must be given elsewhere.
void tellItems(Client& client, int sn, int count, int diamonds)
{
    const std::string items = client.world.tables.text(kItems, sn, "name") + " x" + std::to_string(count);
    client.notify("Received: " + items + (diamonds > 0 ? " and " + std::to_string(diamonds) + " diamonds" : ""));
}

} // namespace server
