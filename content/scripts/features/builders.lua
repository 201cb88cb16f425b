-- Work on a building needs a builder who is idle. The core asks here before it builds or upgrades, and so do the
-- screens of the scripts.
local on, wire = require "on", require "wire"
local IDLE = 0

local builders = {}
local works = {}                -- by builder: { building, length, ends }

-- How many have nothing to do.
function builders.idle()
    local count = 0
    for _, builder in pairs(varn.MainCityModel:Instance():getWorkerQueue()) do
        if builder.status == IDLE then count = count + 1 end
    end
    return count
end

-- Milliseconds that the work at a building still takes, and how many it took when the server told of it.
function builders.workAt(building)
    for _, work in pairs(works) do
        if work.building == building then return math.max(0, work.ends - varn.TimeUtil:getCurTime()), work.length end
    end
    return 0, 0
end

function builders.notice(key)
    varn.ModuleManager:Instance():showNotice(varn.LangManager:Instance():getStr(key), { r = 255, g = 255, b = 255 })
end

local function noteWork(builder)
    local length = tonumber(builder.leftTime or 0)
    works[builder.id] = length > 0 and { building = tostring(builder.buildingId), length = length, ends = varn.TimeUtil:getCurTime() + length } or nil
end

wire.on("SCBuildingWorker", function(message) noteWork(message.workers) end)
wire.on("SCBuildingQueue", function(message)
    works = {}
    for _, builder in ipairs(message.workers or {}) do noteWork(builder) end
end)

on("LUA_CHECK_WORKER", function(question)
    if builders.idle() > 0 then question.yesFuncRef:doFunc()
    else builders.notice("no_idle_builder") end
end)

return builders
