-- What is heard when a building is touched (audioType 1, id = building type) and when a resource is collected
-- (audioType 4, id = currency).
local rows = {}
local function add(audioType, sounds)
    for id, sound in pairs(sounds) do rows[#rows + 1] = { sn = audioType * 1000 + id, audioType = audioType, id = id, Audio1 = sound } end
end

add(1, { [1] = "touch_base", [2] = "touch_yard", [5] = "touch_lab", [21] = "touch_works", [22] = "touch_works", [23] = "touch_works",
         [24] = "touch_works", [25] = "touch_works", [41] = "touch_store", [42] = "touch_store", [43] = "touch_store", [51] = "touch_tower", [52] = "touch_tower" })
add(4, { [3] = "collect_gold", [4] = "collect_oil", [5] = "collect_steel", [6] = "collect_crystal", [7] = "collect_power" })
table.sort(rows, function(a, b) return a.sn < b.sn end)
return rows
