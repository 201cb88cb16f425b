-- The garrisons of the world map, each under the key of its place.
local attack = require("tables.ConfAttackCost")[1]
local rows = {}
for _, place in ipairs(require "tables.ConfFortress") do
    if place.npc ~= 0 then
        table.insert(rows, { sn = place.npc, level = place.level, name = place.name, medal = place.level, mapId = 2,
                             attResType = attack.attResType, attackCost = attack.attackCost })
    end
end
return rows
