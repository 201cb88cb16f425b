-- What the city's overlay and the buttons of a building leave to the scripts.
local on, dialogs, handovers, modules, wire = require "on", require "dialogs", require "handovers", require "modules", require "wire"
local press, show = require "press", varn.DisplayUtil
local FACE, RESEARCH_SCREEN, SPEED_UP_ITEMS, ACHIEVEMENTS, MISSIONS, FINISH_RESEARCH = 4, 107, 114, 121, 190, 632
local BUTTONS_LAID_OUT, ALL_LINES_BUSY, FACE_IS_IN, SAILED = 2, 2, 980104, 997000
local RESEARCH_AGENCY, STATUE, RESEARCHING, RESEARCH = 5, 45, 3, 4

local function manager() return varn.ModuleManager:Instance() end
local function city() return varn.MainCityModel:Instance() end
local function selected() return city():getBuildingDataById(city():getCurrentSelectBuildingId())[1] or {} end

-- ---- Screens that this content does not have

-- The way to sea is the harbour raid.
handovers.onEvent(SAILED, function()
    city():setIsFacein(false)
    manager():showModule(FACE)
    manager():showModule(MISSIONS)
end)

-- Heroes, refining and the attributes of statues.
handovers.onRequest(BUTTONS_LAID_OUT, function()
    local strip = manager():getBuildingInfoModule()
    local row = strip and strip:getContentNode("btn_node")
    if not row then return end
    for _, name in ipairs { "btn_refine", "btn_build_hero", "btn_build_defend", "btn_build_qianghua", "btn_build_xilian" } do
        show.SetNodeVisible(row, name, false)
    end
    if selected().type == STATUE then show.SetNodeVisible(row, "btn_info", false) end
end)

-- ---- Buttons that lead elsewhere here than the core thinks

handovers.onEvent(FACE_IS_IN, function()
    local root = manager():getModule(FACE):getCSBNode()
    press(root, "node_left.node_btns.node_achieve.btn_achieve", function() manager():showModule(ACHIEVEMENTS) end)
end)

-- ---- Finishing a research

-- Items shorten the first line that is at work.
local function isShortened(tech)
    for _, line in ipairs(city():getResearchWorkers()) do
        if line.upgradingId > 0 then return line.upgradingId == tech end
    end
end

local function holdsResearchItems()
    for _, use in ipairs(TemplateData.ConfBuildingItemUse) do
        if use.buildingState == RESEARCHING and varn.ItemModel:Instance():getItemNumBySnId(use.sn) > 0 then return true end
    end
end

local function rowOf(tech)
    for _, row in ipairs(TemplateData.ConfTech) do
        if row.sn == tech then return row end
    end
end

-- What a line works on, and the price of its end now: a given technology, or the one that is done first. Where another waits,
-- a rented line must last for the milliseconds that it needs.
local function researched(wanted, needed)
    local tech, ends
    local now = varn.TimeUtil:getCurTime()
    for _, line in ipairs(city():getResearchWorkers() or {}) do
        local lineEnds = tonumber(line.upgradeTimeEnd)
        local lasts = not needed or line.isEverLine or tonumber(line.lineLifeTime) > now + needed
        local isMeant = lasts and line.upgradingId > 0 and lineEnds > now and line.upgradingId == (wanted or line.upgradingId)
        if isMeant and (not ends or lineEnds < ends) then tech, ends = line.upgradingId, lineEnds end
    end
    if not tech then return nil end
    local seconds = math.ceil((ends - now) / 1000)
    return tech, seconds <= varn.BuildingUnit.freeSeconds(RESEARCH) and 0 or varn.CurrencyModel:Instance():speedDiamond(seconds)
end

-- Another one may wait for its line.
local function finish(tech, waiting)
    local _, price = researched(tech)
    if price == 0 then wire.send("CSFreeCompleteTechUpgrade", { techId = { tech } })
    elseif price then wire.send("CSFinishUpgradeTech", { techId = tech }) end
    if waiting then wire.send("CSUpgradeTech", { techId = waiting }) end
end

local function askToFinish(title, wanted, waiting)
    local needed = waiting and rowOf(waiting).upgradeTime * 1000
    local tech, price = researched(wanted, needed)
    if not tech then return dialogs.notice "nothing_researched" end
    if wire.isUnderWay("CSFinishUpgradeTech", tech) then return end
    if price == 0 then return finish(tech, waiting) end
    local name, withItems = (rowOf(tech) or {}).techName, selected().type == RESEARCH_AGENCY and isShortened(tech) and holdsResearchItems()
    dialogs.ask {
        title = dialogs.text(title), onYes = function() finish(tech, waiting) end,
        offer = function()
            local _, cost = researched(tech, needed)
            if cost then return dialogs.text("tips_speedup_tech_content", cost, name), cost end
        end,
        other = withItems and { dialogs.text "speed_up_use_item", function() manager():showModule(SPEED_UP_ITEMS) end },
    }
end

modules.make[FINISH_RESEARCH] = function()
    local screen = manager():getModule(RESEARCH_SCREEN)
    askToFinish("tips_speedup_tech", screen and screen:getAskedTech())
end
handovers.onOffer(ALL_LINES_BUSY, function(data) askToFinish("all_lines_busy", nil, tonumber(data.techId)) end)

-- ---- The rolling notice. "[RRGGBB]" colours its text.

on("sendRichText", function(question)
    local line = varn.RichTextEx:create()
    show.ParseRichText(line, question.text, "", 20)
    line:setFitsContent(true)
    line:formatNow()
    line:setAnchor(0, 0)
    return line
end)
