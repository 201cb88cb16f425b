-- The core asks for a screen that is not shown yet.
local on, modules = require "on", require "modules"

on("showModuleHOOK", function(question)
    if varn.ModuleManager.createSceneModule then return modules.show(question.moduleId) end
    -- Without native screens the way in is a picture of itself.
    varn.LayerManager:Instance():getSceneLayer():addChild(engine.LayoutLoader.load("csd/login/sdk_login.csb"))
end)
