-- The city and its buildings.
return {
    upgrade = "Upgrade",
    not_enough_resources = "You can't afford that yet.",
    no_idle_builder = "All builders are busy.",
}
