-- The research screen stays open while stocks change.
local wire = require "wire"

wire.on("SCCharacterLoginResult", function() varn.ServerConfig:Instance():setSwitch("tech_close_by_role_prop", "false") end)
