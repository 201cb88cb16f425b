-- Which building houses which kind of unit.
local ASSEMBLY_YARD, HARBOUR_YARD = 2, 73
local DOCK = 71

local rows = {}
for _, actor in ipairs(require "tables.ConfActor") do
    if actor.level == 1 and (actor.barrackBuildingType or 0) > 0 then
        rows[#rows + 1] = { sn = #rows + 1, buildingType = actor.barrackBuildingType == DOCK and HARBOUR_YARD or ASSEMBLY_YARD,
                            actorType = actor.category, name = actor.name, actorSn = actor.sn, showTraining = true }
    end
end
return rows
