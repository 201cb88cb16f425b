-- Which building houses which kind of unit: those of the land go to yards, flags and landing ships, the others to the harbour.
local ASSEMBLY_YARD, RALLY_FLAG, LANDING_SHIP, HARBOUR_YARD = 2, 11, 72, 73
local DOCK = 71

local rows = {}
for _, home in ipairs { ASSEMBLY_YARD, HARBOUR_YARD, RALLY_FLAG, LANDING_SHIP } do
    for _, actor in ipairs(require "tables.ConfActor") do
        local school = actor.barrackBuildingType or 0
        if actor.level == 1 and school > 0 and (school == DOCK) == (home == HARBOUR_YARD) then
            rows[#rows + 1] = { sn = #rows + 1, buildingType = home, actorType = actor.category, name = actor.name, actorSn = actor.sn,
                                showTraining = true }
        end
    end
end
return rows
