-- The gift of each VIP level. Every second level adds one more kind of item.
local items = { 50021, 50001, 20002, 10001, 50002, 50004, 20003, 50003 }

local rows = {}
for level = 1, #require "tables.ConfVIPPrivilege" - 1 do
    local row = { sn = level, price = 40 * level, originalPrice = 150 * level }
    for slot = 1, math.min(3 + math.floor(level / 2), #items) do row["itemID" .. slot], row["Num" .. slot] = items[slot], slot == 1 and 1 or 2 + level end
    rows[level] = row
end
return rows
