-- The titles that the server gives; a later one outranks an earlier one. Their ribbons lie in layouts/dress/title.
local function title(sn, name, deed) return { sn = sn, title = name, titleQuality = sn, titleGetWayDesc = deed, titleRCsd = name:lower() .. ".csb" } end

return {
    title(1, "Sculptor", "Have three statues."),
    title(2, "Raider", "Win 40 attacks."),
    title(3, "Patron", "Reach VIP 5."),
    title(4, "Legend", "Hold 800 medals."),
}
