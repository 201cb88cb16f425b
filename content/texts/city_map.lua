-- The signs on a city's map.
return {
    free = "Free",
    tech_can_update = "Research",
    army_can_trainning = "Train",
    titanium_can_build = "Cast",
    statue_place_title = "Ready",
    command_title = "Give orders",
    command_exe_title = "New order",
    building_headtip_guild = "Ask for help",
    statue_strength_time_tip = "Boosted for %s",
    deco_seconde_attribute_plus = "%d of a kind: +%d%%",

    tips_res_full = "Your stores are full.",
    tips_no_res_get = "There was nothing to unload.",
    res_collect_offerings = "-%d for your lord",

    base_ship_tips = "To sea",
    cannot_goto_sea = "The ferry sails once you have a dock.",
    activity_onlineTime_haveBonus = "Supplies!",
    activity_onlineTime_received = "Tomorrow",

    scout_tips_level = "Level %d",
    scout_tips_hp = "Hit points: %d",
    scout_tips_damage = "Damage: %d",
    scout_tips_power_time = "Powered up for %s",
}
