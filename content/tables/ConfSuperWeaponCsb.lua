-- The layouts of layouts/battle/superweapon/; times in milliseconds.
return {
    { sn = 1, aniName = "drop", duration = 2500 },
    { sn = 2, aniName = "wait" },
    { sn = 3, aniName = "leave", duration = 600 },
    { sn = 4, aniName = "storm", duration = 1500, pauseBattle = true },
}
