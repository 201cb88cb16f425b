-- The kinds of units, each with its first level. landSea 1: it goes by water.
local DOCK = 71

local rows = {}
for _, actor in ipairs(require "tables.ConfActor") do
    if actor.level == 1 then
        rows[#rows + 1] = { sn = actor.category, name = actor.name, actorSn = actor.sn, landSea = actor.barrackBuildingType == DOCK and 1 or 0, sizew = 1, sizeh = 1 }
    end
end
return rows
