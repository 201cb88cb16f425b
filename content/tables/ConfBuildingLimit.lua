-- How many buildings of each type a headquarters of a level allows.
local WALL, WALLS_A_LEVEL, LAST_TYPE = 8, 25, 73

-- type = the levels of the headquarters that each allow one more
local allowedFrom = {
    [1] = { 1 }, [2] = { 1, 1, 3, 5, 7, 9 }, [3] = { 2 }, [5] = { 1 }, [11] = { 1, 2, 5, 8 }, [27] = { 1 }, [30] = { 1 },
    [31] = { 1 }, [32] = { 2 }, [33] = { 4 }, [37] = { 4 }, [71] = { 4 },
    [18] = { 1, 1, 3, 5, 7, 9 }, [20] = { 1, 1, 3, 5, 7, 9 }, [25] = { 1, 4, 6, 8 }, [23] = { 2, 5, 8 }, [29] = { 2, 6 },
    [19] = { 1, 5, 8 }, [21] = { 1, 5, 8 }, [28] = { 1, 5, 9 }, [24] = { 1, 4, 7 }, [22] = { 3, 8 },
    [9] = { 1, 1, 2, 3, 5, 6, 8, 10 }, [14] = { 1, 2, 4, 6, 8, 10 }, [17] = { 2, 4, 7, 10 }, [38] = { 3, 5, 7, 9 }, [16] = { 3, 5, 7, 9 },
    [10] = { 4, 7, 10 }, [12] = { 1, 1, 2, 3, 4, 5, 6, 7, 8, 9 }, [15] = { 3, 4, 5, 6, 8, 10 },
}

local rows = {}
for level = 1, 10 do
    local counts = {}
    for type = 1, LAST_TYPE do
        counts[type] = 0
        for _, from in ipairs(allowedFrom[type] or {}) do
            if level >= from then counts[type] = counts[type] + 1 end
        end
    end
    counts[WALL] = WALLS_A_LEVEL * level
    rows[level] = { sn = level, attackCost = 50 * level, buildingNum = table.concat(counts, ",") }
end
return rows
