-- The overlay over the city, and what the scripts say on it.
return {
    screen_closed = "This is not open yet.",
    sea_closed = "The sea is too rough today.",
    nobody_needs_help = "Nobody in your league needs help now.",
    finish_for_builder = "Spend %d diamonds to finish his work now, and go on?",
    finish_research = "Spend %d diamonds to finish the research now?",
    nothing_researched = "Nothing is being researched.",
    all_lines_busy = "All laboratories are busy",
    tips_speedup_tech = "Finish the research",
    speed_up_use_item = "Use item",
    tips_power_not_enough = "The grid can't carry more. Build or upgrade a power store.",
}
