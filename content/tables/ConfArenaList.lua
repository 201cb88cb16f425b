-- The tiers of the classic arena, by cups.
return {
    { sn = 1, arenaName = "Bronze", cupMin = 100, cupMax = 399, arenaIcon = "arena_tier_1.png" },
    { sn = 2, arenaName = "Silver", cupMin = 400, cupMax = 699, arenaIcon = "arena_tier_2.png" },
    { sn = 3, arenaName = "Gold", cupMin = 700, cupMax = 949, arenaIcon = "arena_tier_3.png" },
    { sn = 4, arenaName = "Champion", cupMin = 950, cupMax = 99999999, arenaIcon = "arena_tier_4.png" },
}
