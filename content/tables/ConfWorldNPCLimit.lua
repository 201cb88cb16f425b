-- How many cities on the world map a headquarters of a level may hold.
local rows = {}
for level = 1, 10 do rows[level] = { sn = level, npcLimit = 2 + level, playerLimit = 1 + level, flushCount = 3 } end
return rows
