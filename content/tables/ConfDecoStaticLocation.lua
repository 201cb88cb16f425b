-- Statues stand in a row beside the base.
local rows = {}
for number = 1, 6 do
    rows[number] = { sn = number, buildingType1 = 45, buildingType2 = 1, building = number, gridX = 59, gridY = 26 + 5 * number }
end
return rows
