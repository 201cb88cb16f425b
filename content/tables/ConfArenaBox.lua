-- The boxes that a season brings, by tier and rank. Each tier's are one size larger than those of the tier below.
local TIERS = 4

-- first rank, last rank, size in the first tier, how many
local bands = { { 1, 1, 3, 2 }, { 2, 3, 3, 1 }, { 4, 6, 2, 2 }, { 7, 10, 2, 1 }, { 11, 100, 1, 1 } }

local rows = {}
for tier = 1, TIERS do
    for _, band in ipairs(bands) do
        local box = band[3] + tier - 1
        rows[#rows + 1] = { sn = #rows + 1, ArenaSn = tier, rankMin = band[1], rankMax = band[2], boxSn = box,
                            boxIcon = "arena_box_" .. box .. ".png", boxNum = band[4] }
    end
end
return rows
