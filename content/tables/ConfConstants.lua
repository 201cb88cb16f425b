-- Single values, found by their number or by their field name. Switches are 1 or 0.
return {
    { sn = 37, field = "NAME_LENGTH", value = "11" },
    -- leagues: the most letters of what is typed, what a new league asks of its members, an advertisement's price in diamonds
    { sn = 69, field = "LEAGUE_SEARCH_LENGTH", value = "20" },
    { sn = 70, field = "LEAGUE_NAME_LENGTH", value = "20" },
    { sn = 71, field = "LEAGUE_DESCRIPTION_LENGTH", value = "100" },
    { sn = 73, field = "LEAGUE_NOTICE_LENGTH", value = "120" },
    { sn = 135, field = "LEAGUE_ADVERTISEMENT_LENGTH", value = "60" },
    { sn = 75, field = "LEAGUE_NEED_MEDAL", value = "0" },
    { sn = 76, field = "LEAGUE_NEED_LEVEL", value = "1" },
    { sn = 136, field = "LEAGUE_ADVERTISEMENT_PRICE", value = "100" },
    -- on the world map: the diamonds for more raids on a limited point, and the item that finds another opponent
    { sn = 123, field = "FORTRESS_RESET_PRICE", value = "20" },
    { sn = 199, field = "CHANGE_OPPONENT_ITEM", value = "70010" },
    -- the VIP levels for the three ways to strengthen a skill
    { sn = 138, field = "SKILL_POWER_VIP_1", value = "0" },
    { sn = 139, field = "SKILL_POWER_VIP_2", value = "1" },
    { sn = 140, field = "SKILL_POWER_VIP_3", value = "1" },
    { sn = 247, field = "CITY_OPENING_SCALE", value = "0.6" },
    { sn = 285, field = "DEFAULT_ACTOR", value = "1001" },
    -- rows of ConfResCsb: what a hit that came back shows, a submarine's diving and surfacing, and the layouts of heroes' skills
    { sn = 337, field = "COUNTER_EFFECT", value = "502" },
    { sn = 1401, field = "BATTLE_SUBMARINE_UNDER_EFF", value = "504" },
    { sn = 1402, field = "BATTLE_SUBMARINE_ON_EFF", value = "105" },
    { sn = 1403, field = "HERO_SKILL_EFFECT_IDS", value = "521,522" },
    -- how a battle at sea opens: seconds of waiting, flying and waiting again, and the camera's two places
    { sn = 1404, field = "SEA_BATTLE_MAP_ACTION_INFO", value = "0.6,1.2,0.1,-930,-530,-560,-350" },
    -- how many members can answer one call for help, and the percent of its worth in diamonds that a late gift costs
    { sn = 94, field = "LEAGUE_HELP_TIMES", value = "5" },
    { sn = 98, field = "LEAGUE_GIFT_LATE_PERCENT", value = "50" },
    -- a league battle: its hours, after how many the attacker may end it, and the lead that ends it for either side
    { sn = 104, field = "LEAGUE_BATTLE_HOURS", value = "4" },
    { sn = 110, field = "LEAGUE_BATTLE_LEAST_HOURS", value = "2" },
    { sn = 111, field = "LEAGUE_BATTLE_ATTACKER_LEAD", value = "100" },
    { sn = 112, field = "LEAGUE_BATTLE_DEFENDER_LEAD", value = "100" },
    { sn = 339, field = "BLACKLIST_SIZE", value = "50" },
    { sn = 1001, field = "GROUND_CITY_OFFSET", value = "0, 24" },
    -- the arenas' hours by the server's clock; they may run over midnight
    { sn = 1701, field = "ARENA_START_TIME", value = "1" },
    { sn = 1702, field = "ARENA_END_TIME", value = "24" },
    { sn = 1002, field = "DECO_FUNC_OPEN", value = "1" },
    { sn = 1003, field = "BASE_MAP_SN", value = "1" },
    { sn = 1101, field = "MAIN_CITY_SCALE_RANGE", value = "0.25,1.00" },
    { sn = 1102, field = "DEFAULT_CENTER_POS", value = "2780,1890" },
    -- the paid functions whose missing resources native code offers for diamonds; the others are left to the scripts
    { sn = 1004, field = "SCAlertNotEnoughCurrencysCppTypes", value = "6, 8, 9, 12, 14, 17, 20, 21, 23, 24, 25, 26, 30" },
}
