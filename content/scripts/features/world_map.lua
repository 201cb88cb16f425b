-- The world map, which the core asks for once after each login.
local handovers = require "handovers"
local VICTORY_SHOWN = 970500
local NOWHERE = -1

handovers.onNode("WorldMap", function() return varn.WorldMap:create("csd/map/world_map.csb", 0) end)

-- The core leaves it to us to forget a battle that was won; else the place would go up again at the next return.
handovers.onEvent(VICTORY_SHOWN, function()
    local world = varn.WorldModel:Instance()
    world:setLastBattleCityId(NOWHERE)
    world:setLastBattleWin(false)
end)
