-- What holds for all levels of a building: the area of the map that it stands in, and whether it may be moved. How many
-- there may be depends on the headquarters, or for ships on the dock.
local BY_HEADQUARTERS, BY_DOCK = 1, 2
local GROUND, SEA, BEACH, PORT, STATUES = 32, 64, 128, 256, 1024
local OBSTACLE, STATUE, DOCK, LANDING_SHIP, HARBOUR_YARD = 26, 45, 71, 72, 73
local areas = { [STATUE] = STATUES, [DOCK] = PORT, [LANDING_SHIP] = BEACH, [HARBOUR_YARD] = SEA }

-- In a battle: its behaviour tree.
local SHOOTS, STANDS, EXPLODES = 4, 5, 6
local WALL, SHORT_BAR, LONG_BAR = 8, 1, 2
local function treeOf(building) return (building.weapon1 or 0) == 0 and STANDS or (building.deathDelay or 0) > 0 and EXPLODES or SHOOTS end

local trees = {}
local names = { [OBSTACLE] = "Obstacle", [STATUE] = "Statue" }
for _, building in ipairs(require "tables.ConfBuilding") do
    local type = building.buildingType1
    names[type], trees[type] = names[type] or building.name, treeOf(building)
end

local rows = {}
for type, name in pairs(names) do
    rows[#rows + 1] = {
        sn = type, name = name, orderSn = type, buildingLimitType = type > DOCK and BY_DOCK or BY_HEADQUARTERS,
        areaValue = areas[type] or GROUND, landCanMove = (areas[type] or type == OBSTACLE) and 0 or 1, scale = 1,
        aiTypeDef = trees[type] or STANDS, checkHp = 1, checkBullet = 1, bloodBarType = type == WALL and SHORT_BAR or LONG_BAR,
        seaBuildingBase = trees[type] == SHOOTS and "sea_base.csb" or nil, seaBuildingWater = trees[type] == SHOOTS and "sea_water.csb" or nil,
    }
end
table.sort(rows, function(a, b) return a.sn < b.sn end)
return rows
