-- The sounds of buildings follow from their weapons and their size.
local weapons = require "tables.ConfWeapon"

local rows = {}
for _, building in ipairs(require "tables.ConfBuilding") do
    if building.level == 1 then
        local first, second = weapons.soundsOf(building.weapon1), weapons.soundsOf(building.weapon2)
        rows[#rows + 1] = { sn = building.sn, buildingType1 = building.buildingType1, buildingType2 = building.buildingType2,
                            w1FireAudio = first.shot, w2FireAudio = second.shot, hitAudio = first.hit, openAudio = "dome_open",
                            activationAudio = building.triggerRadius and "mine_armed", deathAudio = building.width > 1 and "collapse" or "hit_heavy" }
    end
end
return rows
