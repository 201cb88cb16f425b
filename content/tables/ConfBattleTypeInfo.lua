-- An attack on a base, the arenas, the defence against waves, the boss, and the two at sea.
local SEA = "csd/battle/report/battle_report_sea_view.csb"
return {
    { sn = 1, isSea = false },
    { sn = 4, isSea = false },
    { sn = 7, isSea = false },
    { sn = 8, isSea = false },
    { sn = 13, isSea = true, winCsb = SEA, failCsb = SEA },
    { sn = 14, isSea = true, winCsb = SEA, failCsb = SEA },
}
