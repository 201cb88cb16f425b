-- The first script. The core only knows it and "config.init"; it starts the game and lets the features answer.
function __G__TRACKBACK__(message)
    print("script error: " .. tostring(message) .. "\n" .. debug.traceback())
end

-- A feature that fails is missing; the others and the game go on.
for _, name in ipairs(require "feature_list") do xpcall(require, __G__TRACKBACK__, "features." .. name) end

varn.Game:Instance():init()

local config, device = varn.GameConfig:Instance(), varn.DeviceTools.getInfoFromDevice
config:setClientVersion(device "game_clientver")
config:setDeviceInfo(device "device_type", device "device_version", device "device_mac", device "device_imei",
                     device "device_connect_type", device "device_guid")

varn.ViewSizeManager:Instance():setSpecialScreen(device "device_notch" == "1")
varn.ViewSizeManager:Instance():setView()
varn.Game:Instance():runStage()
varn.Game:Instance():getStage():onKeys(require "back")
