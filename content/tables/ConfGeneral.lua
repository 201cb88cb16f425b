-- The heroes. From quality 5 on a hero is "red": he fights in person, or lends his star to the towers that he leads.
-- The last one is no person: two of a clique bring it along.
local IRON_COMPANY = 1

local generals = {
    { "Major Stone", head = 1, quality = 4, clique = IRON_COMPANY },
    { "Captain Reyes", head = 2, quality = 4, clique = IRON_COMPANY },
    { "Doctor Lind", head = 3, quality = 3 },
    { "Viper", head = 4, quality = 5 },
    { "Warden Holt", head = 5, quality = 4 },
    { "Baroness Kessel", head = 6, quality = 5 },
    { "Iron Company", head = 7, quality = 4, sn = 101 },
}

for _, general in ipairs(generals) do
    general.name, general.image, general.icon = general[1], "hero_" .. general.head, "hero_" .. general.head .. ".png"
    general.head, general.iconBorder = nil, "icon_hero_" .. general.quality .. ".png"
end
return require "config.named" (generals)
