-- The city as a list: the player's name and stocks, every building with its level and what is being done to it, and a
-- button that upgrades it.
local modules, wire, builders = require "modules", require "wire", require "features.builders"
local CITY = 2
local UPGRADING = 2
local ROW_HEIGHT = 76
local STOCKS = { [2] = "diamond", [3] = "gold", [4] = "oil", [5] = "steel", [6] = "crystal", [7] = "power" }
local human = {}                -- the player's record, as the server keeps it up to date

local show = varn.DisplayUtil
local function text(key, ...) return string.format(varn.LangManager:Instance():getStr(key), ...) end

-- ---- What the tables say of a building

local rowsBySn
local function rowOf(sn)
    if not rowsBySn then
        rowsBySn = {}
        for i = 1, TemplateData.ConfBuilding.size do rowsBySn[TemplateData.ConfBuilding[i].sn] = TemplateData.ConfBuilding[i] end
    end
    return rowsBySn[sn]
end

local function priceOf(row)
    local price = {}
    for i = 1, 4 do
        if row["upgradeCost" .. i] > 0 then table.insert(price, { kind = row["upgradeResource" .. i], amount = row["upgradeCost" .. i] }) end
    end
    return price
end

local function isPayable(price)
    for _, part in ipairs(price) do
        if tonumber(human[STOCKS[part.kind]] or 0) < part.amount then return false end
    end
    return true
end

-- ---- The upgrade: price, builder, request. The answer comes as messages.

local function upgrade(building)
    local row = rowOf(building.confid)
    if not isPayable(priceOf(row)) then return builders.notice("not_enough_resources") end
    varn.MainCityModel:Instance():checkWorker(function() wire.send("CSUpgradeBuilding", { id = building.id, mode = 0 }) end)
end

-- ---- The panel

local panel                     -- while it is shown: { module, root, ends = {building id = when its work is done} }

local function iconOf(kind) return "icon_res_" .. STOCKS[kind] .. ".png" end

local function showStocks()
    show.SetTextString(panel.root, "txt_name", (human.name or "") ~= "" and human.name or text("nameless_commander"))
    show.SetTextString(panel.root, "txt_level", text("player_level", human.level or 1))
    for kind, name in pairs(STOCKS) do
        show.SetImageViewImg(show.GetChildByName(panel.root, "stock_" .. name .. ".icon"), iconOf(kind))
        show.SetTextString(panel.root, "stock_" .. name .. ".txt_num", tostring(human[name] or 0))
    end
end

local function showCountdowns()
    local now = varn.TimeUtil:getCurTime()
    for id, line in pairs(panel.lines) do
        local left = (panel.ends[id] or 0) - now
        local busy = left > 0
        show.SetTextString(line, "txt_time", busy and ("%d:%02d"):format(left / 60000, left / 1000 % 60) or "")
        show.SetNodeVisible(line, "btn_upgrade", not busy and panel.upgradable[id])
    end
end

local function addLine(building, list, index, height)
    local row = rowOf(building.confid)
    if not row then return end
    local line = engine.LayoutLoader.load("csd/city/gate_row.csb")
    list:addChild(line)
    line:setPosition(0, height - index * ROW_HEIGHT)
    show.SetTextString(line, "txt_name", row.name)
    show.SetTextString(line, "txt_level", text("building_level", row.level))
    local price = priceOf(row)
    for i = 1, 2 do
        show.SetNodeVisible(line, "price_" .. i, price[i] ~= nil)
        if price[i] then
            show.SetImageViewImg(show.GetChildByName(line, "price_" .. i .. ".icon"), iconOf(price[i].kind))
            show.SetTextString(line, "price_" .. i .. ".txt_num", tostring(price[i].amount))
        end
    end
    panel.upgradable[building.id] = row.nextLevelSn > 0
    show.AddClickEventListener(line, "btn_upgrade", function() upgrade(building) end)
    panel.lines[building.id] = line
end

local function showBuildings()
    local list = show.GetChildByName(panel.root, "scroll")
    list:removeAllChildren()
    panel.lines, panel.upgradable = {}, {}
    local buildings = varn.MainCityModel:Instance():getBuildingList()
    table.sort(buildings, function(a, b) return a.confid < b.confid end)
    local height = math.max(#buildings * ROW_HEIGHT, list:contentSize().height)
    list:setInnerSize({ width = list:contentSize().width, height = height })
    for index, building in ipairs(buildings) do addLine(building, list, index, height) end
    showCountdowns()
end

-- When each work ends, from the moment that the server told how long it takes.
local function noteWork(workers)
    if not panel then return end
    for _, worker in ipairs(workers) do
        for id, builder in pairs(panel.builders) do
            if builder == worker.id then panel.ends[id], panel.builders[id] = nil, nil end
        end
        if tonumber(worker.leftTime) > 0 then
            local id = tostring(worker.buildingId)
            panel.ends[id] = varn.TimeUtil:getCurTime() + tonumber(worker.leftTime)
            panel.builders[id] = worker.id
        end
    end
    showCountdowns()
end

local function refresh()
    if not panel then return end
    showStocks()
    showBuildings()
end

modules.make[CITY] = function(type)
    local module = varn.BaseUIModule:create(type)
    local root = engine.LayoutLoader.load("csd/city/gate.csb")
    module:addChild(root)
    panel = { module = module, root = root, ends = {}, builders = {}, lines = {}, upgradable = {} }
    show.AddClickEventListener(root, "btn_logout", function() varn.ModuleManager:cleanDatas() end)
    varn.ModuleManager:Instance():addSceneModule(module, type, varn.LayerManager:Instance():getSceneLayer())
    noteWork(varn.MainCityModel:Instance():getWorkerQueue())
    refresh()
    module:schedule(showCountdowns, "countdowns", 1)
    return module
end

require "on" ("REMOVE_BASE_UI_MODULE", function(gone)
    if gone.type == CITY then panel = nil end
end)

wire.on("SCInitData", function(message) human = message.human end)
wire.on("SCHumanInfoChange", function(message)
    for field, value in pairs(message.human or {}) do human[field] = value end
    refresh()
end)
wire.on("SCCommonBuilding", refresh)
wire.on("SCBuildingHeadQuarters", refresh)
wire.on("SCChangeNameAndPhoto", refresh)
wire.on("SCBuildingQueue", function(message) noteWork(message.workers) end)
wire.on("SCBuildingWorker", function(message) noteWork({ message.workers }) end)
