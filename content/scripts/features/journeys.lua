-- Between city, world and battle: the core tells what to do when the old view is covered, and what afterwards. Once the
-- new one stands, pictures that nobody shows any more are let go. Whoever asks for one again gets it again.
local on, handovers = require "on", require "handovers"
local WAIT, ON_WORLD_MAP, FACE_IS_IN = 11, 2, 980104
local SETTLED = 2               -- seconds

-- A sheet goes when two journeys in a row have found it unused: who goes to and fro need not wait for it each time. A
-- battle has far more of them than any other view, and leaves its effects behind: all that goes with the journey home.
local idle, fought = {}, false
local function unload()
    local fights = varn.BattleManager:Instance():getState() ~= 0
    local homeFromBattle = fought and not fights
    if homeFromBattle then varn.BattleEffectPoolManager:Instance():releaseEffectNode(0) end
    local unused = {}
    for _, list in ipairs(varn.ResManager:Instance():getUnusedPlist()) do
        if homeFromBattle or idle[list] then engine.FrameCache.removeList(list) else unused[list] = true end
    end
    idle, fought = unused, fights
    engine.TextureCache.removeUnused()
end

local function unloadSoon() varn.Game:Instance():getStage():scheduleOnce(unload, SETTLED, "unload") end

on("VIEWMODULE_SHOW", unloadSoon)
on("VIEWMODULE_REMOVE", unloadSoon)
handovers.onEvent(FACE_IS_IN, unloadSoon)

on("showDeepReleaseLoading", function(journey)
    journey.frontFuncRef:doFunc()
    journey.tailFuncRef:doFunc()
    -- Nothing is loaded here, so the spinner that the way to the world has put up would only darken the arrival.
    local manager = varn.ModuleManager:Instance()
    if manager:getFaceName() == ON_WORLD_MAP then manager:removeModule(WAIT) end
    unloadSoon()
end)
