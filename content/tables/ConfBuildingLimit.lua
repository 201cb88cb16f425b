-- How many buildings of each type a headquarters of a level allows.
local first = { [1] = 1, [2] = 2, [5] = 1, [8] = 25, [11] = 1, [21] = 2, [22] = 2, [23] = 1, [24] = 0, [25] = 0, [27] = 1,
                [31] = 1, [37] = 0, [41] = 1, [42] = 1, [43] = 1, [51] = 2, [52] = 1, [71] = 0 }
-- from which headquarters level on there is one more
local more = { [2] = 3, [3] = 2, [8] = 2, [21] = 3, [22] = 3, [23] = 4, [24] = 2, [25] = 2, [37] = 4, [41] = 5, [42] = 5, [43] = 5, [51] = 2, [52] = 4, [71] = 4 }

local rows = {}
for level = 1, 10 do
    local counts = {}
    for type = 1, 73 do
        local count = first[type] or 0
        if more[type] and level >= more[type] then
            local growing = type == 8 and 25 * (level - 1) or type == 51 and level - 1 or 1
            count = count + growing
        end
        counts[type] = count
    end
    rows[level] = { sn = level, attackCost = 50 * level, buildingNum = table.concat(counts, ",") }
end
return rows
