-- The tutorial. What its speakers say stands in ConfPlot.
return {
    guide_skip = "Skip the tutorial",
    guide_skip_film = "Skip",
    guide_next = "What lies ahead",
    guide_next_text = "Raise your headquarters to unlock all this. In a league, others help you get there sooner.",
    guide_next_level = "HQ level",
    guide_join = "Find a league",
    guide_carry_on = "Carry on",
    film_line_1 = "One by one, the islands have fallen to the Iron Pact.",
    film_line_2 = "By night, a last convoy slips through the blockade.",
    film_line_3 = "One harbour still holds out. It needs a commander.",
    film_title = "YOUR COMMAND BEGINS",
}
