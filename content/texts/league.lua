-- Leagues: invitations, applications, the calendar.
return {
    guild_invate_tips = "The invitation is on its way.",
    guild_apply_tips = "Your application has been sent.",
    guild_in_tips = "You are a member of this league now.",
    tanhe_com = "The leader has been impeached.",
    league_not_have_ask = "You are in no league yet. Do you want to find one?",
    not_search_guild = "No league has such a name.",
    join = "Join",
    guild_all_mail = "Everyone in the league",

    guild_job1 = "Leader",
    guild_job2 = "Deputy",
    guild_job3 = "Marshal",
    guild_job4 = "Envoy",
    guild_job5 = "Veteran",
    guild_job6 = "Elite",
    guild_job7 = "Member",

    guild_sign_title = "Calendar",
    guild_sign_days = "Days that you came",
    guild_sign_members = "Members here today",
    guild_sign_people = "When ",
    guild_sign_reward_content = "%d members come on one day",
}
