-- The city and its buildings.
return {
    nameless_commander = "New commander",
    player_level = "Level %d",
    building_level = "Level %d",
    upgrade = "Upgrade",
    log_out = "Log out",
    not_enough_resources = "You can't pay that yet.",
    no_idle_builder = "All builders are busy.",
}
