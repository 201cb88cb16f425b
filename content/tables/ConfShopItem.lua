-- The build menu: every building that can be bought, under the number of its type, for the price of its first step.
local DIAMOND, GOLD, OIL, STEEL, LOAD = 2, 3, 4, 5, 8
local ECONOMY, ARMY, DEFENCE, SPECIAL = 2, 3, 4, 8
local pages = { [2] = ARMY, [3] = ECONOMY, [6] = DEFENCE, [7] = DEFENCE, [9] = DEFENCE, [10] = ECONOMY, [11] = ECONOMY, [12] = ARMY, [18] = ARMY }
local loads = { [3] = 4, [7] = 6, [10] = 2, [18] = 4 }                      -- by class, as the pages
local diamonds = { [15] = 2 }                                               -- by type, in place of that price: the air mine
local slots = { [DIAMOND] = 1, [GOLD] = 2, [OIL] = 2, [STEEL] = 3, [LOAD] = 4 } -- where the menu shows a price

local function charge(row, resource, amount)
    local slot = amount and slots[resource]
    if slot then row["buyResource" .. slot], row["buyCost" .. slot] = resource, amount end
end

local rows = {}
for _, building in ipairs(require "tables.ConfBuilding") do
    if building.level == 1 and building.buildingType2 == 1 and pages[building.buildingClass] and building.upgradeCost1 then
        local seconds = math.floor(building.upgradeTime / 2)
        if seconds > 60 then seconds = seconds - seconds % 60 end -- the menu drops them from a minute on
        local row = {
            sn = building.buildingType1, turn = #rows + 1, name = building.name, Info1 = building.infoDesc,
            shopType = pages[building.buildingClass], buildingID = building.sn, buildingType = building.buildingType1,
            buildTime = seconds, needBuildQueue = seconds > 0 and 1 or 0, imageScaleX = 1, imageScaleY = 1,
        }
        charge(row, DIAMOND, diamonds[row.buildingType])
        for i = 1, row.buyCost1 and 0 or 4 do charge(row, building["upgradeResource" .. i], building["upgradeCost" .. i]) end
        charge(row, LOAD, loads[building.buildingClass])
        rows[#rows + 1] = row
    end
end

-- The way to the smelter's statues, of which VIP lets one more stand.
local STATUE = 45
local function statue(sn, name, place, about, picture, vip)
    rows[#rows + 1] = { sn = sn, turn = #rows + 1, name = name, Info1 = place, Info2 = about, shopType = SPECIAL, buildingID = picture,
                        buildingType = STATUE, imageScaleX = 1, imageScaleY = 1, needVIPLevel = vip }
end
statue(STATUE, "Statues", "Cast in the titanium smelter", "Each gives a lasting bonus.", 451002)
statue(101, "Extra statue", "With VIP 5", "Your base has room for one statue more while your VIP time runs.", 452003, 5)

-- A permit allows one beyond what the headquarters does.
rows[#rows + 1] = { sn = 102, turn = #rows + 1, name = "Gold mine", Info1 = "Needs a mining permit", shopType = SPECIAL, buildingID = 181001,
                    buildingType = 18, buildTime = 60, needBuildQueue = 1, needItemId = 40003, needItemCount = 1, imageScaleX = 1, imageScaleY = 1 }
return rows
