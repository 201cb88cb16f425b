-- The build menu: every building that can be bought, for the price of its first step.
local pages = { [2] = 3, [3] = 2, [7] = 4, [8] = 4, [10] = 2, [11] = 2, [12] = 3 }       -- building class = page

local rows = {}
for _, building in ipairs(require "tables.ConfBuilding") do
    if building.level == 1 and pages[building.buildingClass] then
        local row = {
            sn = building.buildingType1, turn = building.buildingType1, name = building.name, Info1 = building.infoDesc,
            shopType = pages[building.buildingClass], buildingID = building.sn, buildingType = building.buildingType1,
            buildTime = math.floor(building.upgradeTime / 2), imageScaleX = 1, imageScaleY = 1,
        }
        for i = 1, 4 do
            row["buyResource" .. i] = building["upgradeResource" .. i]
            row["buyCost" .. i] = building["upgradeCost" .. i]
        end
        rows[#rows + 1] = row
    end
end
return rows
