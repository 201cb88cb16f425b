-- The lines of research, each by its first level.
local SKILL = 3

local rows = {}
for _, tech in ipairs(require "tables.ConfTech") do
    if tech.level == 1 then
        rows[#rows + 1] = { sn = tech.sn, techName = tech.techName, techType = tech.techType, pageSign = tech.pageSign, order = tech.order, showTech = true,
                            showSkill = tech.techType == SKILL }
    end
end
return rows
