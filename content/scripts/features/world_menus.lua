-- The menus on the world map: the core fills them and says so, and what it leaves open is done here.
local dialogs, handovers, press, wire = require "dialogs", require "handovers", require "press", require "wire"
local show = varn.DisplayUtil
local ATTACK, CONQUER_MY, OPPONENT, PLANE_VIEW = 0, 1, 4, 9     -- kinds of city menus
local OTHER_LAND, OWN_LAND = 1, 2                               -- and of the others
local MARCH_ITEMS, MARCH_ITEMS_PANEL = 5, 149
local ESCAPE_ASKED, ESCAPE = 19000, 20

local function isShown(content, path) return show.GetChildByName(content, path):isVisible() end

-- Unless an invader's march locks it.
local function allowAttack(content)
    if isShown(content, "node_attack.txt_1") then return end
    local button = show.GetChildByName(content, "node_attack.btn_attack")
    button:setEnabled(true)
    show.SetButtonShader(button, true)
end

-- Setting a subject free costs nothing.
local function priceOnlyRevolt(content) show.SetNodeVisible(content, "node_attack", isShown(content, "btn_attack")) end

-- The core has turned that button off.
local function dropPowerTip(content)
    for _, gauge in ipairs(show.GetChildByName(content, "node_power"):children()) do show.SetNodeVisible(gauge:children()[1], "node_content.btn_tips", false) end
end

-- The report takes the place of the menu, so it points where that one's pointer does.
local function offerReport(content, menus)
    press(content, "btn_report", function()
        local PLACE_BELOW, PLACE_ABOVE = { x = 16, y = -4 }, { x = 16, y = 59 }
        local below = isShown(content, "world_dialog_line")
        local pointer = show.GetChildByName(content, below and "world_dialog_line" or "world_dialog_line_up")
        menus:showInvasionReportMenu(0, pointer:toWorld(below and PLACE_BELOW or PLACE_ABOVE))
    end)
end

local function showOutput(content)
    local level = varn.MainCityModel:Instance():getHeadquartersLevel()
    for _, row in ipairs(TemplateData.ConfFortressResource) do
        if row.sn == level then show.SetTextString(content, "node_res_1.txt_res", dialogs.text("world_res_per_hour", row.resourcePerHour)) end
    end
end

local function makeWith(name, finishes)
    handovers.onNode(name, function()
        local menus = varn[name]:create()
        if not menus then return nil end
        menus:setLuaFunction("sendLuaViewUpdate", function(_, kind)
            local menu, finish = menus:getMenuByType(tonumber(kind)), finishes[tonumber(kind)]
            if menu and finish then finish(show.GetChildByName(menu, "node_content"), menus) end
        end)
        return menus
    end)
end

makeWith("WorldCityMenuUi", { [ATTACK] = allowAttack, [CONQUER_MY] = priceOnlyRevolt, [OPPONENT] = dropPowerTip, [PLANE_VIEW] = offerReport })
makeWith("WorldResCityMenuUi", { [OTHER_LAND] = showOutput, [OWN_LAND] = showOutput })

handovers.onOffer(MARCH_ITEMS, function(data)
    local panel = varn.ModuleManager:Instance():showModule(MARCH_ITEMS_PANEL)
    if panel then panel:setTarget(tonumber(data.targetId)) end
end)

-- The server names the ransom.
handovers.onRequest(ESCAPE_ASKED, function()
    local world = varn.WorldModel:Instance()
    local lord = world:getLordCity()
    if not lord then return end
    world:setLastClickCityId(lord.id)
    wire.send("CSFuncNeedResource", { funcType = ESCAPE, params = { lord.id } })
end)
