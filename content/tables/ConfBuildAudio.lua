-- What is heard when a building is touched (audioType 1, id = building type) and when a resource is collected
-- (audioType 4, id = currency).
local rows = {}
local function add(audioType, sounds)
    for id, sound in pairs(sounds) do rows[#rows + 1] = { sn = audioType * 1000 + id, audioType = audioType, id = id, Audio1 = sound } end
end

local ofClass = { "touch_base", "touch_yard", "touch_lab", [7] = "touch_tower", [10] = "touch_works", [11] = "touch_store" }
local ofType = {}
for _, building in ipairs(require "tables.ConfBuilding") do ofType[building.buildingType1] = ofClass[building.buildingClass] or "touch_yard" end
add(1, ofType)
add(4, { [3] = "collect_gold", [4] = "collect_oil", [5] = "collect_steel", [6] = "collect_crystal", [7] = "collect_power" })
table.sort(rows, function(a, b) return a.sn < b.sn end)
return rows
