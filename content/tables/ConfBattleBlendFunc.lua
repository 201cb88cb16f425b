-- Frames that are added to what lies behind them, as light is. The factors are OpenGL's.
local SOURCE_ALPHA, ONE = 770, 1

local rows = {}
for direction = 0, 135, 9 do rows[#rows + 1] = { sn = "flash_gun_" .. direction, src = SOURCE_ALPHA, dst = ONE } end
return rows
