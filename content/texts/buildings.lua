-- Buildings, builders and troops.
return {
    building_upgrade_title = "%s, level %d",
    building_detail_title = "%s, level %d",
    building_upgrade_unlock = "Locked",
    building_upgrade_unlock_1 = "Needs a headquarters of level %d",
    building_upgrade_unlock_2 = "Needs a dock of level %d",
    tips_speedup = "Finish now",
    tips_speedup_build = "Finish",
    tips_speedup_content = "Spend %d diamonds to finish the %s now?",
    tips_add_Actors = "Fill the ranks",
    tips_add_Actors_content = "Spend %d to replace the units you lost?",

    -- How long something takes; the numbered ones are for narrow places.
    time_day = "%d d",
    time_hour = "%d h",
    time_minutes = "%d min",
    time_second = "%d s",
    time_day_1 = "%dd",
    time_hour_1 = "%dh",
    time_minutes_1 = "%dm",
    time_second_1 = "%ds",
    time_day_2 = "%d",
    time_hour_2 = "%d",
    time_minutes_2 = "%d",
    time_second_2 = "%d",
}
