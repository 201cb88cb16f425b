// Anna with an army, a radar and things that the map's menus use; and the places that she finds there, in every state.
#pragma once

#include "server/Calendar.h"
#include "server/world/Places.h"
#include "tests/support/Bases.h"

namespace test {

enum PlaceId : int32_t {
    kOwnBase = 0,
    kGarrison = 1001001,
    kMine = 1001002,
    kStranger = 1001003,
    kVassal = 1001004,
    kRematch = 1001006,
    kSubject = 1001007,
    kBesieged = 1001008,
    kInvader = 1001009,
    kSite = 1002001,
    kFreeLand = 1002002,
    kOthersLand = 1002003,
    kOwnLand = 1002004,
    kDen = 1002005,
    kSpentDepot = 1002006,
    kLordsCloud = 1004000,
    kLord = 1004001,
};
constexpr int32_t kTailwind = 70001, kForcedMarch = 70002, kScoutingOrder = 70010;

// Her headquarters has the level 5: a place brings her 350 an hour.
inline Base commander(bool withArmy = true)
{
    Base base;
    base.human = "level: 12 diamond: 500 gold: 5000 oil: 5000 steel: 100 crystal: 0 power: 100 itemBagNumMax: 50";
    base.more = "items { itemId: 901 sn: 70002 num: 1 } items { itemId: 902 sn: 70001 num: 2 } items { itemId: 903 sn: 70010 num: 1 }";
    base.add(1, 5, 26, 17).add(30, 1, 12, 12).add(19, 5, 16, 12).add(21, 5, 20, 12).add(24, 5, 32, 12).add(28, 5, 36, 12);
    for (int yard = 0; withArmy && yard < 3; ++yard)
        base.add(2, 5, 40, 18 + 5 * yard, "place: " + std::to_string(yard + 1) + Base::soldiers(1003, 4));
    return base;
}

// Before she sees the map she has beaten a commander, marched on another, looked for a third and raided a depot bare.
inline void campaign(server::World& world, server::saved::Player& anna)
{
    const auto place = [&](int32_t id) -> server::Place& { return *server::findPlace(world, anna, id); };
    place(kRematch).set_relation(server::Rematch);
    place(kRematch).set_rematchlefttime(world.now() + 6 * server::kHour);
    place(kBesieged).set_invadestatus(server::Outgoing);
    place(kBesieged).set_rematchlefttime(world.now() + 12 * server::kHour);
    place(kVassal).set_leftfortresstimestamp(world.now() + server::kHour);
    place(kSpentDepot).set_count(0);
}

} // namespace test
