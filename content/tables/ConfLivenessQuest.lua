-- The quests of every day. "condition" is the kind of deed, as the server numbers them.
local DIAMONDS, GOLD, OIL, STEEL = 2, 3, 4, 5
local OPENED, SOLD, COLLECTED, TRAINED, WORKS, RESEARCHED, WON, BOUGHT, ARENA, LADDER = 7, 8, 9, 10, 11, 12, 13, 14, 15, 16

-- title, deed, how often, headquarters, points, reward
local quests = {
    { "Collect from mines and plants", COLLECTED, 5, 3, 15, { GOLD, 1000 } },
    { "Buy something in a shop", BOUGHT, 1, 3, 15, { DIAMONDS, 5 } },
    { "Win battles", WON, 2, 3, 20, { STEEL, 400 } },
    { "Train troops", TRAINED, 10, 3, 15, { OIL, 1000 } },
    { "Have the builders finish works", WORKS, 2, 3, 15, { GOLD, 1500 } },
    { "Open supplies from the bag", OPENED, 1, 3, 10, { OIL, 500 } },
    { "Sell something from the bag", SOLD, 1, 3, 10, { GOLD, 500 } },
    { "Finish a research", RESEARCHED, 1, 4, 15, { STEEL, 300 } },
    { "Fight in the arena", ARENA, 1, 5, 15, { DIAMONDS, 5 } },
    { "Fight in the elite arena", LADDER, 2, 7, 20, { DIAMONDS, 10 } },
}

local rows = {}
for sn, quest in ipairs(quests) do
    local title, deed, times, level, points, reward = unpack(quest)
    rows[sn] = { sn = sn, title = title, sequenceNumber = sn, condition = deed, completionTimes = times, buildingLevel = level,
                 activePoint = points, type = reward[1], rewardType = reward[2] }
end
return rows
