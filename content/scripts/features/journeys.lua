-- Between city, world and battle: the core tells what to do when the old view is covered, and what afterwards.
local on = require "on"
local WAIT, ON_WORLD_MAP = 11, 2

on("showDeepReleaseLoading", function(journey)
    journey.frontFuncRef:doFunc()
    journey.tailFuncRef:doFunc()
    -- Nothing is loaded here, so the spinner that the way to the world has put up would only darken the arrival.
    local manager = varn.ModuleManager:Instance()
    if manager:getFaceName() == ON_WORLD_MAP then manager:removeModule(WAIT) end
end)
