-- What a strengthened form of a skill costs and how long it lasts. Each stronger one needs a higher weapon command.
local POWER = 7

local rows = {}
for _, variant in ipairs((require "tables.ConfSkill").variants()) do
    local skill = variant.of
    rows[#rows + 1] = { sn = variant.sn, skillId = skill.sn, barrackBuildingType = skill.barrackBuildingType,
                        barrackLevel = math.min(skill.barrackLevel + variant.option - 1, 10),
                        resource1 = POWER, cost1 = (15 + 5 * skill.level) * variant.option, duration = 1800 }
end
return rows
