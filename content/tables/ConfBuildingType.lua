-- buildingLimitType 2: how many there may be depends on the dock, not on the headquarters.
local rows = {}
for _, type in ipairs { 1, 2, 3, 5, 8, 11, 21, 22, 23, 24, 25, 27, 31, 37, 41, 42, 43, 51, 52, 71, 72, 73 } do
    rows[#rows + 1] = { sn = type, buildingLimitType = type > 71 and 2 or 1, orderSn = type, landCanMove = 1, scale = 1 }
end
return rows
