-- The panels of an item's sources and of orders list places of the world map, also for a player who has not been out there yet.
local modules, wire = require "modules", require "wire"
local ITEM_SOURCES, ORDERS = 133, 148

local hasMap = false
wire.on("SCCharacterLoginResult", function() hasMap = false end)
wire.on("SCFortress", function() hasMap = true end)

local function fetchMap()
    if not hasMap then wire.send("CSEnterWorld") end
end
modules.onMade(ITEM_SOURCES, fetchMap)
modules.onMade(ORDERS, fetchMap)
