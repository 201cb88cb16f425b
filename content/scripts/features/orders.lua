-- The orders panel lists cities of the world map, also for a player who has not been out there yet.
local modules, wire = require "modules", require "wire"
local ORDERS = 148

local hasMap = false
wire.on("SCCharacterLoginResult", function() hasMap = false end)
wire.on("SCFortress", function() hasMap = true end)

modules.onMade(ORDERS, function()
    if not hasMap then wire.send("CSEnterWorld") end
end)
