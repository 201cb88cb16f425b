-- Who lacks resources for a purchase may pay for the rest with diamonds. The core finds out before it asks the server,
-- or the server when it is asked; either way the function is sent again as an exchange.
local dialogs, handovers, wire = require "dialogs", require "handovers", require "wire"
local MISSING, GOLD_ROW, STEEL_ROW, OIL_ROW = 8, 9, 10, 11
local DIAMOND, LOAD, BAG, RESOURCE_ASK = 2, 8, 113, 808
local BUY_BUILDING, TRAIN, CHANGE_TROOPS, ESCAPE, PLACING_CANCELLED = 1, 7, 18, 20, 170002

local function offer(funcType, params, resources, onYes, onNo)
    local price = 0
    for _, resource in ipairs(resources) do
        if resource.currency == LOAD then return dialogs.notice "tips_power_not_enough" end
        if resource.currency == DIAMOND then return dialogs.offerCharge() end
        price = price + varn.CurrencyModel:Instance():convertDiamond(resource.currency, resource.amount)
    end
    if price == 0 then return dialogs.notice "not_enough_resources" end
    dialogs.ask {
        text = dialogs.text "buy_resources", resources = resources, price = price, onNo = onNo,
        onYes = function()
            wire.send("CSExchangeFunc", { funcType = funcType, params = params })
            if onYes then onYes() end
        end,
    }
end

handovers.onOffer(MISSING, function(data)
    local funcType, params, resources = tonumber(data.funcType), {}, {}
    for value in data.params:gmatch "[^,]+" do table.insert(params, value) end
    for currency, amount in data.currencys:gmatch "(%d+),(%d+)" do
        table.insert(resources, { currency = tonumber(currency), amount = tonumber(amount) })
    end
    local trained = (funcType == TRAIN or funcType == CHANGE_TROOPS) and data.objects and data.objects[1]
    offer(funcType, params, resources, trained and function() trained:doFunc() end,
          funcType == BUY_BUILDING and function() varn.ResponderManager.dispatchInLua(PLACING_CANCELLED) end)
end)

local function isTheCoresOwn(funcType)
    for _, row in ipairs(TemplateData.ConfConstants) do
        if row.field == "SCAlertNotEnoughCurrencysCppTypes" then return row.value:find("%f[%d]" .. funcType .. "%f[%D]") ~= nil end
    end
end

-- Function 0 can't be repeated, and a building that was refused has left the map.
wire.on("SCAlertNotEnoughCurrencys", function(alert)
    if isTheCoresOwn(alert.type) then return end
    local resources = {}
    for _, missing in ipairs(alert.currencys or {}) do table.insert(resources, { currency = missing.key, amount = tonumber(missing.value) }) end
    local onlyDiamonds = #resources == 1 and resources[1].currency == DIAMOND
    if (alert.type == 0 or alert.type == BUY_BUILDING) and not onlyDiamonds then return dialogs.notice "not_enough_resources" end
    offer(alert.type, alert.params or {}, resources)
end)

-- A lord's ransom is named first, on the map and among the orders; both have noted his city.
wire.on("SCFuncNeedResource", function(quote)
    if quote.funcType ~= ESCAPE then return end
    local params, prices = { varn.WorldModel:Instance():getLastClickCityId() }, {}
    for _, price in ipairs(quote.infos or {}) do table.insert(prices, { type = price.type, amount = tonumber(price.amount) }) end
    local dialog = varn.ModuleManager:Instance():showModule(RESOURCE_ASK)
    dialog:setResData(prices)
    dialog:setCallbacks(function()
        local missing = {}
        for _, price in ipairs(prices) do
            local lack = price.amount - varn.PlayerModel:Instance():getResByType(price.type)
            if lack > 0 then table.insert(missing, { currency = price.type, amount = lack }) end
        end
        if #missing > 0 then offer(ESCAPE, params, missing)
        else wire.send("CSExchangeFunc", { funcType = ESCAPE, params = params }) end
    end)
end)

-- The plus of a counter: supplies lie in the bag.
for _, row in ipairs { GOLD_ROW, STEEL_ROW, OIL_ROW } do
    handovers.onOffer(row, function() varn.ModuleManager:Instance():showModule(BAG) end)
end
