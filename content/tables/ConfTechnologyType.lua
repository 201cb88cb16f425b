-- The military technologies. The core knows by the number what one raises.
local function kind(sn, name, icon, agency, effect)
    return { sn = sn, effectType = sn, name = name, icon = icon, laboratoryLevel = agency, effectInfo = effect }
end

return {
    kind(1, "Deep shafts", "icon_res_gold.png", 3, "Gold mines' output +%d%%"),
    kind(2, "Blast furnaces", "icon_res_steel.png", 3, "Steel works' output +%d%%"),
    kind(3, "Fire control", "icon_attr_range.png", 4, "Defences' damage +%d%%"),
    kind(4, "Body armour", "icon_attr_hp.png", 1, "Army's hit points +%d%%"),
    kind(5, "Ballistics", "icon_attr_damage.png", 2, "Army's damage +%d%%"),
    kind(6, "Hardened concrete", "icon_attr_safe.png", 9, "Buildings' hit points +%d%%"),
}
