-- Work on a building needs a builder who is idle. The core asks here before it builds or upgrades.
local on, dialogs, wire = require "on", require "dialogs", require "wire"
local IDLE, LAST_SECOND, HIRED, TWO_PRICES, BUILDING = 0, 1000, 2, 805, 1
local WALL, ROW_OF_WALLS = 8, 40

-- The building whose work ends first, and what its end costs now. Only of builders whose contract still runs: the others would
-- begin nothing new. No building and a price of 0 while one of them is idle.
local function nextBuilder()
    local city = varn.MainCityModel:Instance():getCity()
    local first, least
    for _, builder in pairs(varn.MainCityModel:Instance():getWorkerQueue()) do
        local employed = tonumber(builder.lifeTime) == 0 or tonumber(builder.leftLifeTime) > LAST_SECOND
        if employed and builder.status == IDLE then return nil, 0 end
        local site = employed and city:getBuildingUnitByStrID(builder.buildingId)
        local seconds = site and site:getUpgradeLeftTime()
        if seconds and (not least or seconds < least) then first, least = builder.buildingId, seconds end
    end
    if not first then return nil end
    return first, least <= varn.BuildingUnit.freeSeconds(BUILDING) and 0 or varn.CurrencyModel:Instance():speedDiamond(least)
end

-- His contract, for a player who has none.
local function secondBuilder()
    if #varn.MainCityModel:Instance():getWorkerQueue() > 1 then return nil end
    for _, row in ipairs(TemplateData.ConfWorker) do
        if row.sn == HIRED then return row end
    end
end

local function offerToHireToo(contract, offer, finish, andThen)
    local dialog = varn.ModuleManager:Instance():showModule(TWO_PRICES)
    local function fill(text, price)
        dialog:setContentText(dialogs.text "trade_title", price > 0 and dialogs.text "finish_or_hire" or text, tostring(price),
                              tostring(contract.cost), dialogs.text("hire_for_days", contract.time), dialogs.text "finish_his_work")
    end
    fill(offer())
    dialog:setCallbacks(finish, function()
        if not dialogs.hasDiamonds(contract.cost) then return dialogs.offerCharge() end
        if not wire.isUnderWay "CSBuyBuildingQueue" then wire.send "CSBuyBuildingQueue" end
        andThen:doFunc()
    end)
    dialogs.follow(offer, dialog, fill, dialog.remove)
end

-- The server takes the two requests in their order: the builder is free when the second one comes.
local function withBuilder(andThen)
    local building, price = nextBuilder()
    if not price then return dialogs.notice "no_idle_builder" end
    local function finish()
        local first, cost = nextBuilder()
        if first and (first == building or cost == 0) and not wire.isUnderWay("CSCompleteBuildingWorker", first) then
            if not dialogs.hasDiamonds(cost) then return dialogs.offerCharge() end
            if cost > 0 then wire.send("CSCompleteBuildingWorker", { buildingId = first, workerId = 0 })
            else wire.send("CSFreeCompleteBuilding", { id = first }) end
        end
        andThen:doFunc()
    end
    if price == 0 then return finish() end
    local function offer()
        local first, cost = nextBuilder()
        if cost == 0 then return dialogs.text "builder_can_start", cost end
        if first ~= building then return nil end
        local site = varn.MainCityModel:Instance():getCity():getBuildingUnitByStrID(first)
        return dialogs.text("finish_for_builder", cost, site:getConf().name), cost
    end
    local contract = secondBuilder()
    if contract then return offerToHireToo(contract, offer, finish, andThen) end
    dialogs.ask { offer = offer, onYes = finish }
end

-- Walls rise at once, so nobody has to be free for them.
local function raisesWalls()
    local unit = varn.MainCityModel:Instance():getCurrentSelectBuilding()
    local type = unit and unit:getConf().buildingType1
    return type == WALL or type == ROW_OF_WALLS
end

on("LUA_CHECK_WORKER", function(question)
    if raisesWalls() then question.yesFuncRef:doFunc() else withBuilder(question.yesFuncRef) end
end)
