-- The levels of the military technologies, from 0 on: the experience that leads to the next, and what one injection costs.
local TOP = 10

local rows = {}
for _, kind in ipairs(require "tables.ConfTechnologyType") do
    for level = 0, TOP do
        local sn = 100 * kind.sn + level
        rows[#rows + 1] = { sn = sn, technologyType = kind.sn, effectType = kind.sn, level = level, needHumanLevel = 1 + 2 * level,
                            nextSn = level < TOP and sn + 1 or 0, maxLevelSn = sn - level + TOP,
                            needResCount = 200 * (level + 1), injectionResCount = 25 + 15 * level, effectNum = 2 * level }
    end
end
return rows
