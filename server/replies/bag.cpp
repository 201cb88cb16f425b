// The bag. The game gets it with the player's record at every login.
#include "server/Bag.h"

#include <algorithm>

namespace server {

namespace {

// A few of everything that a beginner may use.
void fillBag(World& world, saved::Player& player)
{
    constexpr int64_t kFew = 3;
    for (const auto& [sn, row] : world.tables.rows(kItems)) {
        if (world.tables.number(kItems, sn, "needHumanLevel") > player.human().level()) continue;
        msg::DItem& item = *player.add_items();
        item.set_itemid(world.players.newId());
        item.set_sn(sn);
        item.set_num(static_cast<int>(std::clamp<int64_t>(world.tables.number(kItems, sn, "overlap"), 1, kFew)));
        item.set_type(static_cast<int>(world.tables.number(kItems, sn, "type")));
        item.set_position(player.items_size() - 1);
    }
}

const Replies bag{&fillBag};

} // namespace

} // namespace server
