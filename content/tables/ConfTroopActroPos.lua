-- How the units of a category stand on their yard: as near to a square as their number allows.
local HOUSING, YARD, SHIPS_APART = 20, 144, 120        -- the last two in points of the flat map, 40 to a cell
local DOCK, FACING = 71, 115

local rows = {}
for _, actor in ipairs(require "tables.ConfActor") do
    if actor.level == 1 and (actor.barrackBuildingType or 0) > 0 then
        local count = math.floor(HOUSING / actor.population)
        local lines = math.ceil(math.sqrt(count))
        local row = { sn = actor.category, row = math.ceil(count / lines), line = lines, orientation = FACING }
        row.w, row.h = math.floor(YARD / row.row), math.floor(YARD / lines)
        -- The rows of ships are counted from beside their yard; with two of them they lie round its middle.
        if actor.barrackBuildingType == DOCK then row.row, row.line, row.w, row.h = 2, math.ceil(count / 2), SHIPS_APART, SHIPS_APART end
        rows[#rows + 1] = row
    end
end
return rows
