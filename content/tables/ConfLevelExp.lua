-- What a player needs for the next level.
local rows = {}
for level = 1, 60 do rows[level] = { sn = level, exp = 20 * level * level } end
return rows
