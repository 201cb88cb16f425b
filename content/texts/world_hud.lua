-- The overlay over the world map, and its boxes.
return {
    currency_26 = "Boxes",
    hud_reports = "Reports",
    hud_help = "Guide",
    num_cur_max_t = "%d / %d",

    world_box_store = "Box store",
    copper_box = "Green keys",
    silver_box = "Blue keys",
    gold_box = "Violet keys",
    world_box_tips = "New boxes turn up on the map every few hours, and don't stay long. A coloured box opens with its key or for diamonds. Tap one that you have no key for, and it is carried here, as long as there is room.",
    tips_world_box_not_has = "You have no such box. Look for one on the map.",
}
