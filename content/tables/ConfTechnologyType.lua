-- The military technologies. The core knows by the number what one raises.
local function kind(sn, name, icon, agency, effect)
    return { sn = sn, effectType = sn, name = name, icon = icon, laboratoryLevel = agency, effectInfo = effect }
end

return {
    kind(3, "Fire control", "icon_attr_range.png", 4, "Defences' damage +%d%%"),
    kind(4, "Body armour", "icon_attr_hp.png", 1, "Army's hit points +%d%%"),
    kind(5, "Ballistics", "icon_attr_damage.png", 2, "Army's damage +%d%%"),
    kind(6, "Hardened concrete", "icon_attr_safe.png", 9, "Buildings' hit points +%d%%"),
}
