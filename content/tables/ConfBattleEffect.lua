-- The frames behind the effects that weapons, units and buildings name: see models/shots.py and models/blasts.py.
local SIXTEEN_DIRECTIONS = 1
local directed = { "flash_gun", "flash_cannon" }
local plain = {
    "flash_launch", "flash_flames", "trail_smoke", "trail_dust",
    "hit_spark", "hit_shell", "hit_flak", "hit_blast", "hit_water", "hit_heal", "hit_rail", "hit_arc",
    "wreck_vehicle", "wreck_large", "wreck_ship", "wreck_wall", "wreck_air_mine",
    "collapse_2", "collapse_3", "collapse_4", "collapse_5", "collapse_6",
}

local rows = {}
for _, name in ipairs(directed) do rows[#rows + 1] = { sn = name, direction = SIXTEEN_DIRECTIONS, format = name .. "_%d" } end
for _, name in ipairs(plain) do rows[#rows + 1] = { sn = name, format = name .. "_0" } end
return rows
