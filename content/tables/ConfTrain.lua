-- Which building houses which kind of unit.
local ASSEMBLY_YARD, HARBOUR_YARD = 2, 73

local rows = {}
for i, kind in ipairs(require "tables.ConfActorType") do
    rows[i] = { sn = i, buildingType = kind.landSea == 1 and HARBOUR_YARD or ASSEMBLY_YARD, actorType = kind.sn, name = kind.name, actorSn = kind.actorSn, showTraining = true }
end
return rows
