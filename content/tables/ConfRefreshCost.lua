-- What a day's first, second ... refresh of the arena shop costs.
local rows = {}
for number, price in ipairs { 10, 20, 40, 60, 100 } do rows[number] = { sn = number, needDiamond = price } end
return rows
