-- The VIP levels: the points that each needs and what it gives. "{effectValueN}" in its text is the Nth of its values.
local PLAIN_LEVELS, LAST_LEVEL = 10, 15

-- The effect, its value at a level, its words.
local privileges = {
    { 4001, function(level) return 2 * level end, "Always:%s%% more from your mines" },
    { 1001, function(level) return level >= 2 and level end, "Always:%s%% more gold on top" },
    { 8001, function(level) return 3 + level end, "With time:%s%% more loot" },
    { 22001, function(level) return 30 * level end, "With time: building is free%ss sooner" },
    { 22002, function(level) return level >= 2 and 30 * level end, "With time: research is free%ss sooner" },
    { 15001, function(level) return level >= 5 and 1 end, "With time: room for%smore statue" },
}

local rows = { { sn = 0, grade = 0, vipName = "VIP0" } }
for level = 1, LAST_LEVEL do
    local values, lines = {}, { "Reached with{grade}points" }
    for _, privilege in ipairs(privileges) do
        local value = privilege[2](level)
        if value then
            values[#values + 1] = privilege[1] .. "," .. value
            lines[#lines + 1] = privilege[3]:format("{effectValue" .. #values .. "}")
        end
    end
    rows[#rows + 1] = { sn = level, grade = 100 * level * level, vipName = level > PLAIN_LEVELS and "SVIP" .. level - PLAIN_LEVELS or "VIP" .. level,
                        vipShopItemSn = level, vipValue = table.concat(values, ","), desc = table.concat(lines, "\n") }
end
return rows
