return {
    world_your_city = "Your base",
    world_your_conquer_res_land = "Your %s",
    world_owner_conquer_res_land = "%s's %s",
    world_cloud_explore = "Explore",
    world_tips_open_cloud_level_tip1 = "Explore the nearer regions first.",
    world_sea_north = "N O R T H E R N   S E A",
    world_sea_west = "G U L L   S O U N D",
    world_sea_south = "A M B E R   G U L F",
}
