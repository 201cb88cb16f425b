// What a player carries, and what using it does. A feature names the function of its items in its own file:
//
//     const ItemUse renaming{ItemFunction::Rename, &useRenameCard};
//
// Its answer gets a copy of a stack that holds as many as are asked for, and takes those that it uses up.
#pragma once

#include "server/Reply.h"

namespace varn::msg {
class CSItemUse;
class DItem;
} // namespace varn::msg

namespace server {

constexpr const char* kItems = "ConfItem";

// "func" of an item's row.
namespace ItemFunction {
enum { Supplies = 1, Buff = 2, Rename = 3, VipPoints = 20, VipTime = 21 };
} // namespace ItemFunction

// Answers CSItemUse.
struct ItemUse {
    using Answer = void (*)(Client&, saved::Player&, const msg::DItem& stack, const msg::CSItemUse&);
    ItemUse(int function, Answer answer);
};

int64_t countItems(const saved::Player& player, int sn);
// All or none. The game is told, as by giveItems().
bool takeItems(Client& client, saved::Player& player, int sn, int count);
// Fills the stacks that are there, then begins new ones.
void giveItems(Client& client, saved::Player& player, int sn, int count);
// A notice of what he has just got, where no panel shows it.
void tellItems(Client& client, int sn, int count, int diamonds = 0);

} // namespace server
