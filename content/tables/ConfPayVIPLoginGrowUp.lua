-- The VIP points of a day's first login, by the days in a row. The last row holds for all further days.
local rows = { { sn = 0, grade = 0 } }
for days = 1, 7 do rows[days + 1] = { sn = days, grade = 5 + 5 * days } end
return rows
