-- The build menu: every building that can be bought, under the number of its type, for the price of its first step.
local GOLD, OIL, STEEL, LOAD = 3, 4, 5, 8
local ECONOMY, ARMY, DEFENCE = 2, 3, 4
local pages = { [2] = ARMY, [3] = ECONOMY, [6] = DEFENCE, [7] = DEFENCE, [9] = DEFENCE, [10] = ECONOMY, [11] = ECONOMY, [12] = ARMY, [18] = ARMY }
local loads = { [3] = 2, [7] = 3, [10] = 1, [18] = 2 }                      -- by class, as the pages
local slots = { [GOLD] = 2, [OIL] = 2, [STEEL] = 3, [LOAD] = 4 }            -- where the menu shows a price

local function charge(row, resource, amount)
    local slot = amount and slots[resource]
    if slot then row["buyResource" .. slot], row["buyCost" .. slot] = resource, amount end
end

local rows = {}
for _, building in ipairs(require "tables.ConfBuilding") do
    if building.level == 1 and building.buildingType2 == 1 and pages[building.buildingClass] then
        local seconds = math.floor(building.upgradeTime / 2)
        if seconds > 60 then seconds = seconds - seconds % 60 end -- the menu drops them from a minute on
        local row = {
            sn = building.buildingType1, turn = #rows + 1, name = building.name, Info1 = building.infoDesc,
            shopType = pages[building.buildingClass], buildingID = building.sn, buildingType = building.buildingType1,
            buildTime = seconds, needBuildQueue = seconds > 0 and 1 or 0, imageScaleX = 1, imageScaleY = 1,
        }
        for i = 1, 4 do charge(row, building["upgradeResource" .. i], building["upgradeCost" .. i]) end
        charge(row, LOAD, loads[building.buildingClass])
        rows[#rows + 1] = row
    end
end

-- The way to the smelter's statues.
local STATUE, DECORATION = 45, 8
rows[#rows + 1] = { sn = STATUE, turn = #rows + 1, name = "Statues", Info1 = "Cast in the titanium smelter", Info2 = "Each gives a lasting bonus.",
                    shopType = DECORATION, buildingID = 451002, buildingType = STATUE, imageScaleX = 1, imageScaleY = 1 }
return rows
