-- The days of a league's calendar. Type 1 is a currency (2 diamonds, 3 gold, 4 oil, 5 crystal), type 2 an item.
local rows = {}
for week = 1, 4 do
    for _, day in ipairs {
        { 1, 3, 2000 * week }, { 1, 4, 2000 * week }, { 2, 20001, 2 * week }, { 1, 5, 100 * week },
        { 2, 10003, week }, { 2, 20002, week }, { 1, 2, 20 * week },
    } do
        table.insert(rows, { sn = #rows + 1, type = day[1], rewardType = day[2], count = day[3] })
    end
end
return rows
