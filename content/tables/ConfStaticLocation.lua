-- What stands at the coast and in the water has its place, by type and number.
local DOCK, LANDING_SHIP, HARBOUR_YARD = 71, 72, 73

local rows = {}
local function place(type, cells)
    for number, cell in ipairs(cells) do
        rows[#rows + 1] = { sn = #rows + 1, buildingType = type, building = number, gridX = cell[1], gridY = cell[2] }
    end
end
place(DOCK, { { 40, 15 } })
place(LANDING_SHIP, { { 24, 15 }, { 18, 15 }, { 12, 15 } })
place(HARBOUR_YARD, { { 36, 6 }, { 27, 6 }, { 45, 6 }, { 18, 6 }, { 54, 6 } })
return rows
