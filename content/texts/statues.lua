-- Casting and placing statues.
return {
    statue_title = "Cast a statue",
    statue_defense_tab = "Defence",
    statue_attack_tab = "Attack",
    statue_resource_tab = "Resources",
    statue_tactic_tab = "Tactics",
    statue_place_info = "Statues in your base: %d/%d",
    statue_place_info2 = "Victories bring more metal.",
    statue_cast = "Cast",
    statue_help_msg = "It gets one of these effects, by chance.",
    statue_effect = "Its effect",
    statue_ready_in = "Ready in",
    statue_place_now = "Place",
    recycling_statue = "Melt down",
    statue_place_alert1 = "You have all the statues that your smelter allows. Melt one down to make room.",
    statue_place_alert2 = "Both plinths of this kind are taken. Melt one down first.",
}
