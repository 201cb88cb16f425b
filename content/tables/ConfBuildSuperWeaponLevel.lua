-- How far the Colossus has come at each level of the weapon command: the local server lets it rise with every second one.
local rows = {}
for level = 1, 10 do
    rows[level] = { sn = level, buildingLevel = level, superWeaponLevelMax = math.max(0, math.floor((level - 1) / 2)) }
end
return rows
