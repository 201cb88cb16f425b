-- Each has three stages, and each stage pays "bonus1" diamonds. Its type says what the server counts.
local function award(sn, name, description, icon, targets, diamonds)
    return { sn = sn, achievementType = sn, achievementName = name, achievementDesc = description, icon = icon, starCount = 3,
             behavior1 = targets[1], behavior2 = targets[2], behavior3 = targets[3], bonus1 = diamonds, sort = sn }
end

return {
    award(1, "Seat of power", "Raise the level of your headquarters.", "mainui_x_upgrade", { 2, 5, 10 }, 30),
    award(2, "Old hand", "Reach a higher level as a commander.", "icon_attr_exp", { 5, 15, 40 }, 20),
    award(3, "Town planner", "Have more buildings in your base.", "face_build", { 25, 60, 100 }, 20),
    award(4, "Behind walls", "Have more pieces of wall.", "mainui_x_row", { 30, 100, 200 }, 15),
    award(5, "Standing army", "Have more troops under arms at once.", "icon_attr_troops", { 40, 100, 200 }, 20),
    award(6, "Campaigner", "Win stars in the campaign.", "face_attack", { 3, 9, 18 }, 40),
    award(7, "Quartermaster", "Open supplies from your bag.", "face_bag", { 3, 20, 100 }, 10),
    award(8, "Trader", "Sell items from your bag.", "face_shop", { 1, 10, 50 }, 10),
}
