local rows = {}
for level = 1, 5 do rows[level] = { sn = level, attackCost = 100 * level, landBuildingTypes = "72,73", landBuildingNum = math.ceil(level / 2) .. "," .. level } end
return rows
