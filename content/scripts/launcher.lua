-- The first script. The core only knows it and "config.init"; it starts the game and lets the features answer.
function __G__TRACKBACK__(message)
    print("script error: " .. tostring(message) .. "\n" .. debug.traceback())
end

for _, name in ipairs(require "feature_list") do require("features." .. name) end

varn.Game:Instance():init()
varn.ViewSizeManager:Instance():setView()
varn.Game:Instance():runStage()
varn.Game:Instance():getStage():onKeys(require "back")
