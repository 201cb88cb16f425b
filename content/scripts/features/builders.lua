-- Work on a building needs a builder who is idle. The core asks here before it builds or upgrades, and so do the
-- screens of the scripts.
local on = require "on"
local IDLE = 0

local builders = {}

function builders.idle()
    for _, builder in ipairs(varn.MainCityModel:Instance():getWorkerQueue()) do
        if builder.status == IDLE then return true end
    end
    return false
end

function builders.notice(key)
    varn.ModuleManager:Instance():showNotice(varn.LangManager:Instance():getStr(key), { r = 255, g = 255, b = 255 })
end

on("LUA_CHECK_WORKER", function(question)
    if builders.idle() then question.yesFuncRef:doFunc()
    else builders.notice("no_idle_builder") end
end)

package.loaded["features.builders"] = builders
return builders
