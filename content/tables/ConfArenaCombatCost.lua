-- What a day's first, second ... bought challenge costs. The last price holds for all after it.
local rows = {}
for number = 1, 30 do rows[number] = { sn = number, needDiamond = 10 + 10 * number } end
return rows
