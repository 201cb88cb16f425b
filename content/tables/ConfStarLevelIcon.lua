-- How many stars a defence shows, by its star level plus one.
local rows = {}
for stars = 0, 5 do rows[stars + 1] = { sn = stars + 1, starIcon = "icon_star_small", starLevel = stars } end
return rows
