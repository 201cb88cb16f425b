-- A hero's skills: he has as many of them as he has stars.
local general = require("tables.ConfGeneral").snOf
local skill = require("tables.ConfHeroSkill").snOf
local STARS = 2

local heroes = {
    { "Major Stone", "Dig in", "Charge" },
    { "Captain Reyes", "Focus fire", "Charge" },
    { "Doctor Lind", "Field hospital" },
    { "Viper", "Vengeance", "Charge" },
    { "Warden Holt", "Barrage", "Suppression" },
    { "Baroness Kessel", "Dig in", "Barrage" },
    { "Iron Company", "Iron Company" },
}

local rows = {}
for _, hero in ipairs(heroes) do
    for star = 1, STARS do
        local row = { sn = #rows + 1, heroid = general(hero[1]), star = star }
        for slot = 1, math.min(star, #hero - 1) do row["skill" .. slot] = skill(hero[slot + 1]) end
        rows[row.sn] = row
    end
end
return rows
