-- Polish doubles a statue's effect for eight hours. By the statue's grade.
local POLISH = 50004

local rows = {}
for grade = 1, 3 do rows[grade] = { sn = grade, strengthenItemId = POLISH, strengthenItemNum = grade, coefficient = 2, durationTime = 8 * 3600 } end
return rows
