-- How the units of a category stand on their yard: as near to a square as the number allows that the largest holds.
local SIDE, SHIPS_APART = 144, 120        -- in points of the flat map, 40 to a cell
local YARD, DOCK, HARBOUR_YARD, FACING = 2, 71, 73, 115

local housing = {}
for _, home in ipairs(require "tables.ConfBuilding") do
    housing[home.buildingType1] = math.max(housing[home.buildingType1] or 0, home.housingSpace or 0)
end

local rows = {}
for _, actor in ipairs(require "tables.ConfActor") do
    if actor.level == 1 and (actor.barrackBuildingType or 0) > 0 then
        local count = math.floor(housing[actor.barrackBuildingType == DOCK and HARBOUR_YARD or YARD] / actor.population)
        local lines = math.ceil(math.sqrt(count))
        local row = { sn = actor.category, row = math.ceil(count / lines), line = lines, orientation = FACING }
        row.w, row.h = math.floor(SIDE / row.row), math.floor(SIDE / lines)
        -- The rows of ships are counted from beside their yard; with two of them they lie round its middle. A third line closes up.
        if actor.barrackBuildingType == DOCK then
            row.row, row.line, row.w = 2, math.ceil(count / 2), SHIPS_APART
            row.h = math.min(SHIPS_APART, 1.5 * SHIPS_APART / (row.line - 0.5))
        end
        rows[#rows + 1] = row
    end
end
return rows
