-- The gallery's own panel.
return {
    gallery_title = "The panel kit",
    gallery_ranks = "Ranking",
    gallery_stocks = "Stocks",
    gallery_widgets = "Widgets",
    gallery_commander = "Commander %d",
    gallery_name = "Your name",
    gallery_name_hint = "Tap to type",
    gallery_power = "Power",
    gallery_building = "Headquarters",
    gallery_finish = "Finish now",
    gallery_finish_ask = "Finish the headquarters now for %d diamonds?",
    gallery_finished = "The headquarters is ready",
}
