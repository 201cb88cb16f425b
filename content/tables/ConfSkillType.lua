-- The skills that a building unlocks, each by its first level.
local OF_WEAPON_COMMAND = 1
local rows = {}
for _, skill in ipairs((require "tables.ConfSkill").researched()) do
    if skill.level == 1 then
        rows[#rows + 1] = { sn = #rows + 1, buildingType = skill.barrackBuildingType, skillType = skill.skillType, name = skill.name,
                            skillSn = skill.sn, type = OF_WEAPON_COMMAND }
    end
end
return rows
