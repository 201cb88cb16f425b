-- Between city, world and battle: the core tells what to do when the old view is covered, and what afterwards.
local on = require "on"

on("showDeepReleaseLoading", function(journey)
    journey.frontFuncRef:doFunc()
    journey.tailFuncRef:doFunc()
end)
