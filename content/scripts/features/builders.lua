-- Work on a building needs a builder who is idle. The core asks here before it builds or upgrades.
local on, dialogs, wire = require "on", require "dialogs", require "wire"
local IDLE, LAST_SECOND, HIRED, TWO_PRICES = 0, 1000, 2, 805
local WALL, ROW_OF_WALLS = 8, 40

-- How many have nothing to do, and a contract that still runs.
local function idle()
    local count = 0
    for _, builder in pairs(varn.MainCityModel:Instance():getWorkerQueue()) do
        local employed = tonumber(builder.lifeTime) == 0 or tonumber(builder.leftLifeTime) > LAST_SECOND
        if builder.status == IDLE and employed then count = count + 1 end
    end
    return count
end

-- The building whose work ends first, and the seconds that are left of it.
local function firstToBeReady()
    local city = varn.MainCityModel:Instance():getCity()
    local first, least
    for _, builder in pairs(varn.MainCityModel:Instance():getWorkerQueue()) do
        local site = builder.status ~= IDLE and city:getBuildingUnitByStrID(builder.buildingId)
        local seconds = site and site:getUpgradeLeftTime()
        if seconds and (not least or seconds < least) then first, least = builder.buildingId, seconds end
    end
    return first, least
end

-- His contract, for a player who has never had one.
local function secondBuilder()
    if #varn.MainCityModel:Instance():getWorkerQueue() > 1 then return nil end
    for _, row in ipairs(TemplateData.ConfWorker) do
        if row.sn == HIRED then return row end
    end
end

local function someoneIsIdle() return idle() > 0 end

local function paying(price, deed)
    return function() (dialogs.hasDiamonds(price) and deed or dialogs.offerCharge)() end
end

local function offerToHireToo(contract, price, finish, andThen)
    local dialog = varn.ModuleManager:Instance():showModule(TWO_PRICES)
    dialog:setContentText(dialogs.text "no_idle_builder", dialogs.text "finish_or_hire", tostring(price), tostring(contract.cost),
                          dialogs.text("hire_for_days", contract.time), dialogs.text "finish_his_work")
    dialog:setCallbacks(paying(price, finish), paying(contract.cost, function()
        if not wire.isUnderWay "CSBuyBuildingQueue" then wire.send "CSBuyBuildingQueue" end
        andThen:doFunc()
    end))
    dialogs.closeWhen(someoneIsIdle, dialog, dialog.remove)
end

-- The server takes the two requests in their order: the builder is free when the second one comes.
local function offerToFinish(andThen)
    local building, seconds = firstToBeReady()
    if not building then return dialogs.notice "no_idle_builder" end
    local price = varn.CurrencyModel:Instance():speedDiamond(math.max(1, seconds))
    local function finish()
        if idle() == 0 and not wire.isUnderWay("CSCompleteBuildingWorker", building) then
            wire.send("CSCompleteBuildingWorker", { buildingId = building, workerId = 0 })
        end
        andThen:doFunc()
    end
    local contract = secondBuilder()
    if contract then return offerToHireToo(contract, price, finish, andThen) end
    dialogs.ask { title = dialogs.text "no_idle_builder", text = dialogs.text("finish_for_builder", price), price = price,
                  onYes = finish, isOver = someoneIsIdle }
end

-- Walls rise at once, so nobody has to be free for them.
local function raisesWalls()
    local unit = varn.MainCityModel:Instance():getCurrentSelectBuilding()
    local type = unit and unit:getConf().buildingType1
    return type == WALL or type == ROW_OF_WALLS
end

on("LUA_CHECK_WORKER", function(question)
    if idle() > 0 or raisesWalls() then question.yesFuncRef:doFunc()
    else offerToFinish(question.yesFuncRef) end
end)
