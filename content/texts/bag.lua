-- The bag.
return {
    bag_title = "Bag",
    resource = "Supplies",
    bag_material_tab = "Materials",
    bag_buff_tab = "Boosts",
    bag_other_tab = "Other",
    bag_nothing = "You have nothing of this kind.",
    bag_pick = "Tap an item to learn more about it.",
    bag_use = "Use",
    bag_sell = "Sell",
    bag_sells_for = "Sells for",
    bag_not_for_sale = "Can't be sold",
    bag_use_tip = "How many will you use? (%s)",
    bag_tip_use_title = "Not enough room",
    bag_tip_use_content = "Your stores can't take all of it, and the rest will be lost. Go on?",
    bag_tip_cannot_use = "Your stores are full.",
}
