-- A league battle and its report.
return {
    guild_battle_title = "League battle",
    guild_battle_button = "Contest",
    guild_battle_rule = "Every battle that a member wins counts for his league.",
    guild_battle_pool = "Prize",
    guild_battle_members = "Members",
    guild_battle_targets = "Targets",
    guild_battle_name = "Name",
    guild_battle_victories = "Victories",
    guild_battle_exploits = "Exploits",
    guild_battle_won = "Victory",
    guild_battle_lost = "Defeat",
    guild_battle_honour = "Honour",
    guild_readying0 = "Begins in %s",
    guild_readying1 = "Ends in %s",
    guild_say_win = "Claim victory",
    guild_say_lose = "Give up",
}
