-- The core asks for a screen that is not shown yet.
local on, modules = require "on", require "modules"
local ENTER_GAME = 151

on("showModuleHOOK", function(question)
    local module = modules.show(question.moduleId)
    if module or question.moduleId ~= ENTER_GAME then return module end
    -- A core without login screens still shows where it begins.
    varn.LayerManager:Instance():getSceneLayer():addChild(engine.LayoutLoader.load("csd/login/sdk_login.csb"))
end)
