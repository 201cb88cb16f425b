-- How the red heroes look in a battle; the numbers are rows of ConfResCsb.
local rows = {}
for _, general in ipairs(require "tables.ConfGeneral") do
    if general.quality >= 5 then
        rows[#rows + 1] = { sn = general.sn, droopAniSn = 523, retreatAniSn = 524, retreatEndAniSn = 525, atkCircleAni = "526", defActorAni = "526",
                            defBuildingAni = "527", defBuildingIcon = general.icon, attackActorIcon = general.icon }
    end
end
return rows
