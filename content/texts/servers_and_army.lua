-- The server list, and the army button of the troop buildings.
return {
    server_list_get_failed = "The server list can't be read. Please try again.",
    tips_res_full_title = "Stores full",
    tips_res_full_content_army = "Do you want to cancel the training of %s? Half of its price comes back all the same.",
    tips_speedup_army_cancel = "Cancel training",
    tips_speedup_army_cancel_content = "Do you want to cancel the training in the %s? Half of its price comes back.",
}
