return {
    guild_sign_title = "Calendar",
    guild_sign_days = "Days that you came",
    guild_sign_members = "Members here today",
    guild_sign_people = "When ",
    guild_sign_reward_content = "%d members come on one day",
}
