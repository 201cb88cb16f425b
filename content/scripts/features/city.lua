-- The city asks here for the unit of every building but walls and obstacles. While it is shown the line to the server
-- is watched, and a player who has no name is asked for one.
local on, wire = require "on", require "wire"

local CITY, NAMING = 2, 119
local GOLD_MINE, PING_SECONDS = 18, 10

-- The class of unit by building type, else by building class; every other building is a plain one.
local byType = { [1] = "HeadquarterUnit", [2] = "TroopUnit", [10] = "DomeUnit", [11] = "RallyUnit", [37] = "TitaniumUnit",
                 [72] = "LandingShipUnit", [73] = "NavyTroopUnit" }
local byClass = { [7] = "DefenceBuildingUnit", [10] = "ResourceBuildingUnit", [11] = "StorageUnit" }

local buildings
local function classOf(city, sn)
    if not buildings then
        buildings = {}
        for _, row in ipairs(TemplateData.ConfBuilding) do buildings[row.sn] = row end
    end
    local row = buildings[sn] or {}
    -- Only in the player's own city do trucks fetch ore.
    if row.buildingType1 == GOLD_MINE and city.buyBuilding then return varn.MineUnit end
    return varn[byType[row.buildingType1] or byClass[row.buildingClass] or "BuildingUnit"]
end

on("sendCreateBuildingUnitHOOK", function(question)
    local city, record = question.city, question.LuaBuildingData and question.LuaBuildingData:getData()
    if record then return classOf(city, record:getConfid()):create(city, record) end
    return classOf(city, question.id):create(city, question.id, { x = question.posX, y = question.posY })
end)

-- Only a request finds out that the server is gone.
local function ping()
    if varn.MsgManager:Instance():getConnected() then wire.send("CSPing") end
end

local cityIsComplete = false

local function cityModule() return varn.ModuleManager:Instance():getModule(CITY) end

-- The naming screen enters the city anew when it hears the end of the buildings: it opens only after that.
local function askForNameSoon()
    local module = cityModule()
    if not module or not cityIsComplete then return end
    module:scheduleOnce(function()
        local player = varn.PlayerModel:Instance()
        if player:isHumanDataReady() and player:getHuman().name == "" then varn.ModuleManager:Instance():showModule(NAMING) end
    end, 0, "askForName")
end

require("modules").onEntered(CITY, function(module)
    module:schedule(ping, "ping", PING_SECONDS)
    askForNameSoon()
end)

wire.on("SCCharacterLoginResult", function() cityIsComplete = false end)
wire.on("SCBuildingInfoEnd", function()
    cityIsComplete = true
    askForNameSoon()
end)
wire.on("SCInitData", askForNameSoon)
