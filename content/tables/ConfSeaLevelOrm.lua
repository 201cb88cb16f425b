-- What landing ships carry at each level of the dock: three more kinds, and the earlier ones a level higher.
local LANDING_SHIP = 72
local DOCK_LEVELS, KINDS_A_LEVEL = 5, 3

local rows = {}
for dock = 1, DOCK_LEVELS do
    local kinds, levels = {}, {}
    for _, train in ipairs(require "tables.ConfTrain") do
        if train.buildingType == LANDING_SHIP then
            levels[#kinds + 1] = math.max(0, dock - math.floor(#kinds / KINDS_A_LEVEL))
            kinds[#kinds + 1] = train.actorType
        end
    end
    rows[dock] = { sn = dock, dockLevel = dock, actorType = table.concat(kinds, ","), actorLevel = table.concat(levels, ",") }
end
return rows
