-- What the garrison of a resource point guards, under its key in ConfMissionNpc: much of the point's own resource, and some oil.
local POINT, LIMITED = 1, 4
local columns = { [3] = "goldResource", [4] = "petroleumResource", [5] = "steelResource", [6] = "crystalResource" }
local amounts = { [3] = 800, [4] = 800, [5] = 300, [6] = 20 }

local rows = {}
for _, place in ipairs(require "tables.ConfFortress") do
    if place.type == POINT or place.type == LIMITED then
        local row = { sn = place.npc, petroleumResource = 150 * place.level }
        row[columns[place.resourceType]] = amounts[place.resourceType] * place.level
        table.insert(rows, row)
    end
end
return rows
