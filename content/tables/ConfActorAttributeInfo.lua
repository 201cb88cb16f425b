-- The lines of a unit's panels. The core knows by the number which value a line shows.
local function line(sn, info, image) return { sn = sn, info = info, image = image } end

return {
    line(1, "Hit points", "icon_attr_hp"),
    line(14, "Damage", "icon_attr_damage"),
    line(20, "Healing", "icon_attr_hp"),
    line(34, "Room that it takes", "icon_attr_troops"),
    line(35, "Seconds to train", "icon_attr_time"),
    line(68, "Speed", "icon_attr_speed"),
}
