-- The city and its buildings.
return {
    nameless_commander = "New commander",
    player_level = "Level %d",
    building_level = "Level %d",
    upgrade = "Upgrade",
    highest_level = "Highest level",
    needs_headquarters = "Needs headquarters level %d",
    idle_builders = "Idle builders: %d of %d",
    entering_city = "Opening the gate ...",
    needs_rename_card = "A new name takes a rename card.",
    switch_server = "Switch server",
    log_out = "Log out",
    not_enough_resources = "You can't pay that yet.",
    no_idle_builder = "All builders are busy.",
}
