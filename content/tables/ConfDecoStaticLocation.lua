-- Statues stand in a row beside the base: a pair of plinths for each kind.
local rows = {}
for kind = 1, 4 do
    for number = 1, 2 do
        rows[#rows + 1] = { sn = #rows + 1, buildingType1 = 45, buildingType2 = kind, building = number, gridX = 59, gridY = 21 + 7 * kind + 3 * number }
    end
end
return rows
