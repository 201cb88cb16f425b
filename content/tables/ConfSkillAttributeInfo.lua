-- The lines of a skill's panels. The core knows by the number which value a line shows.
local function line(sn, info, image) return { sn = sn, info = info, image = image } end

return {
    line(14, "Damage", "icon_attr_damage"),
    line(26, "Command points", "icon_attr_command"),
    line(27, "Healing", "icon_attr_hp"),
    line(28, "Reach", "icon_attr_range"),
    line(29, "Lasts for seconds", "icon_attr_time"),
    line(32, "Soldiers", "icon_attr_troops"),
    line(41, "More points for each use", "icon_attr_command"),
}
