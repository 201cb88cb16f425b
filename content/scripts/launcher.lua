-- The first script: starts the application object and answers its questions.
function __G__TRACKBACK__(message)
    print("script error: " .. tostring(message) .. "\n" .. debug.traceback())
end

local events = varn.ScriptEventManager:Instance()

events:setEventName("showModuleHOOK", function(question)
    local panel = engine.LayoutLoader.load("csd/login/sdk_login.csb")
    varn.Game:Instance():getStage():addChild(panel)
    return nil
end)

varn.Game:Instance():init()
varn.Game:Instance():runStage()
