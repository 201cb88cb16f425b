-- What may be done with the buildings of a class.
local HEADQUARTERS, WALL, DEFENCE, MINE, OBSTACLE, STATUE = 1, 6, 7, 9, 13, 14
local names = { "Headquarters", "Army", "Common", [WALL] = "Wall", [DEFENCE] = "Defence", [MINE] = "Mine", [10] = "Production", [11] = "Storage",
                [12] = "Sea", [OBSTACLE] = "Obstacle", [STATUE] = "Statue", [18] = "Training" }

local function flag(holds) return holds and 1 or 0 end

local rows = {}
for sn, name in pairs(names) do
    local isBuilding = sn ~= OBSTACLE and sn ~= STATUE
    rows[#rows + 1] = {
        sn = sn, name = name, canBuy = flag(isBuilding and sn ~= HEADQUARTERS), canRemove = flag(not isBuilding),
        canUpgrade = flag(isBuilding and sn ~= MINE), block = flag(sn ~= MINE), attack = flag(isBuilding and sn ~= MINE),
        defence = flag(isBuilding), strengthen = flag(sn == DEFENCE), battleReport = flag(isBuilding and sn ~= WALL and sn ~= MINE),
        sendViewData = 1, sendBattleData = 1,
    }
end
table.sort(rows, function(a, b) return a.sn < b.sn end)
return rows
