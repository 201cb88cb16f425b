// The bits of Event::PlayerDataChanged: which parts of the player's record the server changed.
#pragma once

#include <cstdint>

namespace varn::PlayerPart {

// Parts are combined with | into the one int32_t that the event carries: Level and Gold together
// give 1 + 16 = 17. Bit 6 has no name here. The highest is bit 28, so no combination reaches the
// sign bit.
enum : int32_t {
    Level = 1 << 0,
    Experience = 1 << 1,
    Power = 1 << 2,
    Diamonds = 1 << 3,
    Gold = 1 << 4,
    Oil = 1 << 5,
    VipLevel = 1 << 7,
    Crystal = 1 << 8,
    BagPlaces = 1 << 9,
    BagMostPlaces = 1 << 10,
    Steel = 1 << 11,
    Properties = 1 << 12,
    LeaguePoints = 1 << 13,
    Load = 1 << 14,
    MostLoad = 1 << 15,
    Image = 1 << 16,
    Flag = 1 << 17,
    Medals = 1 << 18,
    CombatPower = 1 << 19,
    VipPoints = 1 << 20,
    VipTime = 1 << 21,
    League = 1 << 22,
    LeagueRole = 1 << 23,
    MedalRank = 1 << 24,
    CrystalTime = 1 << 25,
    TechPoints = 1 << 26,
    ArenaCoins = 1 << 27,
    LeagueCoins = 1 << 28,
};

} // namespace varn::PlayerPart
