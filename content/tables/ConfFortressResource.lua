-- What a place on the world map brings a headquarters of a level.
local rows = {}
for level = 1, 10 do rows[level] = { sn = level, resourcePerHour = 100 + 50 * level } end
return rows
