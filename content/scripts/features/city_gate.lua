-- The city gate: the player's name and stocks, and every building with its level, what is being done to it and a
-- button that upgrades it. All that it shows is read from the core's models; the server's messages only say when.
local modules, wire, builders = require "modules", require "wire", require "features.builders"
local show = varn.DisplayUtil

local CITY, NAMING, RENAMING = 2, 119, 187
local HEADQUARTERS, IDLE, RENAME_CARD, DISCONNECT_QUIETLY = 1, 0, 30001, 1
local ROW_HEIGHT, PING_SECONDS = 76, 10
local STOCKS = { [2] = "diamond", [3] = "gold", [4] = "oil", [5] = "steel", [6] = "crystal", [7] = "power" }
local PAYABLE, LACKING = { r = 238, g = 242, b = 238 }, { r = 236, g = 141, b = 120 }

local panel                     -- while it is shown: { module, root, lines = { building id = { node, row } } }
local cityIsComplete = false

local function text(key, ...) return string.format(varn.LangManager:Instance():getStr(key), ...) end
local function player() return varn.PlayerModel:Instance() end
local function city() return varn.MainCityModel:Instance() end

local function setPicture(root, path, name) show.SetImageViewImg(show.GetChildByName(root, path), name) end

local function showAmount(root, path, currency, amount)
    setPicture(root, path .. ".icon", "icon_res_" .. STOCKS[currency] .. ".png")
    show.SetTextString(root, path .. ".txt_num", tostring(amount))
end

-- ---- What the tables say

local indexes = {}
local function rowOf(name, sn)
    if not indexes[name] then
        indexes[name] = {}
        for _, row in ipairs(TemplateData[name]) do indexes[name][row.sn] = row end
    end
    return indexes[name][sn]
end

local function priceOf(row)
    local price = {}
    for i = 1, 4 do
        if row["upgradeCost" .. i] > 0 then table.insert(price, { currency = row["upgradeResource" .. i], amount = row["upgradeCost" .. i] }) end
    end
    return price
end

-- Why a building can't be upgraded whatever is paid; nil when it can.
local function limitOf(row)
    if row.nextLevelSn == 0 then return text("highest_level") end
    if row.buildingType1 ~= HEADQUARTERS and row.townHallLevel > city():getHeadquartersLevel() then return text("needs_headquarters", row.townHallLevel) end
end

-- ---- The upgrade: price, builder, request. The server answers with the building, the builder and the stocks.

local function upgrade(id)
    for _, part in ipairs(priceOf(panel.lines[id].row)) do
        if not player():isCurrencyEnough(part.currency, part.amount) then return builders.notice("not_enough_resources") end
    end
    city():checkWorker(function() wire.send("CSUpgradeBuilding", { id = id, mode = 0 }) end)
end

-- ---- The panel

local function showPlayer()
    local human = player():getHuman()
    local head = rowOf("ConfHeadImg", human.imageId)
    if head then setPicture(panel.root, "img_head", head.HeadImg) end
    show.SetTextString(panel.root, "txt_name", human.name ~= "" and human.name or text("nameless_commander"))
    show.SetTextString(panel.root, "txt_level", text("player_level", human.level))
    for currency, name in pairs(STOCKS) do showAmount(panel.root, "stock_" .. name, currency, player():getResByType(currency)) end
end

local function showCountdowns()
    for id, line in pairs(panel.lines) do
        local left, whole = builders.workAt(id)
        show.SetTextString(line.node, "work.txt_time", varn.TimeUtil:GetFormatStr(left))
        show.SetLoadingBarValue(line.node, "work.bar", whole > 0 and 100 - 100 * left / whole or 100)
    end
    show.SetTextString(panel.root, "txt_builders", text("idle_builders", builders.idle(), #city():getWorkerQueue()))
end

local function showBuilding(line, building)
    local node, row = line.node, line.row
    local busy, limit = building.status ~= IDLE, limitOf(row)
    setPicture(node, "img_building", "building_" .. row.buildingType1 .. ".png")
    show.SetTextString(node, "txt_name", row.name)
    show.SetTextString(node, "txt_level", text("building_level", row.level))
    show.SetTextString(node, "txt_limit", not busy and limit or "")
    show.SetNodeVisible(node, "work", busy)
    show.SetNodeVisible(node, "offer", not busy and not limit)
    show.SetTextString(node, "offer.txt_duration", varn.TimeUtil:GetFormatStrOfSecondsChar(row.upgradeTime))
    local price = priceOf(row)
    for i = 1, 2 do
        local path, part = "offer.price_" .. i, price[i]
        show.SetNodeVisible(node, path, part ~= nil)
        if part then
            showAmount(node, path, part.currency, part.amount)
            show.SetTextColor(node, path .. ".txt_num", player():isCurrencyEnough(part.currency, part.amount) and PAYABLE or LACKING)
        end
    end
end

local function newLine(list, id)
    local node = engine.LayoutLoader.load("csd/city/gate_row.csb")
    node:setName("building_" .. id)
    list:addChild(node)
    show.AddClickEventListener(node, "offer.btn_upgrade", function(button)
        if show.ClickCheck(button, 8) then upgrade(id) end
    end)
    return { node = node }
end

-- Lines stay as long as their buildings, so that neither the list's place nor a finger on a button is lost.
local function showBuildings()
    local list, buildings = show.GetChildByName(panel.root, "scroll"), {}
    for _, building in pairs(city():getBuildingList()) do
        if rowOf("ConfBuilding", building.confid) then table.insert(buildings, building) end
    end
    table.sort(buildings, function(a, b) return a.type < b.type or a.type == b.type and a.id < b.id end)
    local view = list:contentSize()
    local height = math.max(#buildings * ROW_HEIGHT, view.height)
    list:setInnerSize({ width = view.width, height = height })

    local before = panel.lines
    panel.lines = {}
    for index, building in ipairs(buildings) do
        local line = before[building.id] or newLine(list, building.id)
        before[building.id], panel.lines[building.id] = nil, line
        line.row = rowOf("ConfBuilding", building.confid)
        line.node:setPosition(0, height - index * ROW_HEIGHT)
        showBuilding(line, building)
    end
    for _, gone in pairs(before) do gone.node:removeFromParent() end
end

local function isNameless() return player():getHuman().name == "" end

-- The naming screen enters the city anew when it hears the end of the buildings: it opens only after that.
local function refresh()
    panel.root:setVisible(cityIsComplete)
    show.SetNodeVisible(panel.root:parent(), "txt_waiting", not cityIsComplete)
    if not cityIsComplete then return end
    showPlayer()
    showBuildings()
    showCountdowns()
    if isNameless() and not panel.askedForName then varn.ModuleManager:Instance():showModule(NAMING) end
    panel.askedForName = true
end

-- One change comes as several messages.
local function refreshSoon()
    if panel then panel.module:scheduleOnce(refresh, 0, "refresh") end
end

local function onName()
    if isNameless() then varn.ModuleManager:Instance():showModule(NAMING)
    elseif varn.ItemModel:Instance():getItemNumBySnId(RENAME_CARD) > 0 then varn.ModuleManager:Instance():showModule(RENAMING)
    else builders.notice("needs_rename_card") end
end

-- Only a request finds out that the server is gone.
local function ping()
    if varn.MsgManager:Instance():getConnected() then wire.send("CSPing") end
end

modules.make[CITY] = function(type)
    local module = varn.BaseUIModule:create(type)
    local screen = engine.LayoutLoader.load("csd/city/gate.csb")
    local root = show.GetChildByName(screen, "node_city")
    module:addChild(screen)
    modules.setScene(module, type)
    panel = { module = module, root = root, lines = {} }
    root:setVisible(false)
    show.AddClickEventListener(root, "btn_name", onName)
    show.AddClickEventListener(screen, "btn_servers", function() varn.Game:Instance():reqDisconnect(DISCONNECT_QUIETLY) end)
    show.AddClickEventListener(screen, "btn_logout", function() varn.ModuleManager:cleanDatas() end)
    module:schedule(function() if cityIsComplete then showCountdowns() end end, "countdowns", 0.25)
    module:schedule(ping, "ping", PING_SECONDS)
    refreshSoon()
    return module
end

modules.onSceneEntered(function() panel = nil end)

wire.on("SCCharacterLoginResult", function() cityIsComplete = false end)
wire.on("SCBuildingInfoEnd", function() cityIsComplete = true end)
for _, name in ipairs {
    "SCBuildingInfoEnd", "SCHumanInfoChange", "SCBuildingWorker", "SCRemoveBuilding", "SCCommonBuilding", "SCBuildingHeadQuarters",
    "SCBuildingTroopTarmac", "SCBuildingResearchAgency", "SCBuildingRallyFlag", "SCBuildingWeaponCommand", "SCBuildingCommonDefence",
    "SCBuildingStockpile", "SCBuildingTitaniumFactory", "SCBuildingBunker", "SCBuildingDock", "SCBuildingSeaLandingShip", "SCBuildingSeaTroopTarmac",
} do wire.on(name, refreshSoon) end
