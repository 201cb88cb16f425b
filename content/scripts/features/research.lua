-- What the research agency's panels leave to the scripts.
local handovers, wire = require "handovers", require "wire"
local ITEM_SOURCES, ITEM_SOURCE_ASKED = 133, 980730

-- The research screen stays open while stocks change.
wire.on("SCCharacterLoginResult", function() varn.ServerConfig:Instance():setSwitch("tech_close_by_role_prop", "false") end)

handovers.onEvent(ITEM_SOURCE_ASKED, function(item)
    varn.ModuleManager:Instance():showModule(ITEM_SOURCES):setData(tonumber(item))
end)
