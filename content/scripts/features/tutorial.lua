-- The scripts' part of the tutorial: typing its stories, and the steps that ask how things stand.
--
-- Such a step's "smallTarget" is a list of rules, of which the first that holds counts. With none it is asked again.
--
--     finish_button               the hand points at that
--     calm+radar_stands>14000     when all of these hold, that step starts
--     idle=22001                  when it holds, that step ends
local on, modules, wire = require "on", require "modules", require "wire"
local dialogs, handovers = require "dialogs", require "handovers"
local show = varn.DisplayUtil
local CITY, WORLD, FACE, BATTLE, UPGRADE, UNLOCKED, SOLDIERS, FIREPOWER = 2, 3, 4, 5, 101, 102, 106, 144
local WHAT_NEXT, RESULT, WORLD_FACE, STORY = 153, 200, 300, 809
local WORLD_CLOSED, CHAIN_OVER = 210003, 980701
local HEADQUARTERS_1, GOLD_MINE_1, RADAR_1, YARD, WEAPON_COMMAND, BORDER_POST = 11001, 181001, 301001, 2, 27, 1001001
local UNDER_CONSTRUCTION = 1
local GRID = 2 -- a layer of the map
local AWAITS_RESULT = 16015
local TAUGHT = { "CSBuyBuilding", "CSUpgradeBuilding", "CSBuildActors", "CSCompleteBuildingActors", "CSAttackFortress" }
local LETTER_SECONDS = 1 / 45

local function manager() return varn.ModuleManager:Instance() end
local function guide() return varn.GuideManager:Instance() end
local function model() return varn.MainCityModel:Instance() end

-- ---- Stories

local function typeOut(label, text, done)
    local ends, time = {}, 0
    for after in text:gmatch "[^\128-\191][\128-\191]*()" do ends[#ends + 1] = after - 1 end
    label:setText("")
    label:schedule(function(seconds)
        time = time + seconds
        local letters = math.floor(time / LETTER_SECONDS)
        if letters >= #ends then return done() end
        label:setText(text:sub(1, ends[letters] or 0))
    end, "typing", 0)
end

-- The guide puts it on its overlay.
modules.make[STORY] = function(type)
    local dialog = manager():creatLogicModule(type)
    if not dialog then return nil end
    dialog:setLuaHandler(function(deed, line)
        local label = show.GetChildByName(line.chatNode, "kuang.txt")
        local function showWhole()
            label:unschedule("typing")
            label:setText(line.txt)
            dialog:setRunningAction(false)
        end
        if deed == "extendPlotTxt" then typeOut(label, line.txt, showWhole) else showWhole() end
    end)
    return dialog
end

-- ---- How things stand

local function shownIn(node, name)
    if not node or not node:isShown() then return nil end
    if node:name() == name then return node end
    for _, child in ipairs(node:children()) do
        local found = shownIn(child, name)
        if found then return found end
    end
end

local function isShown(type)
    local module = manager():getModule(type)
    return module ~= nil and module:isShown()
end

local function city() return manager():getModule(CITY):getCity() end
local function atHome() return isShown(CITY) and isShown(FACE) and model():isFacein() and not city():isLocked() end
local function radar() return city():getBuildingByConfId(RADAR_1) end
local function isBought(building) return building ~= nil and building:getData() ~= nil end

local function yard()
    for _, record in ipairs(model():getTroopData()) do
        if record.type == YARD then return record end
    end
    return { actors = {}, leftTime = 0 }
end

local inGuidedBattle = false
local facts = {}

function facts.always() return true end
function facts.named() return varn.PlayerModel:Instance():getHuman().name ~= "" end

-- A question or a message is read first.
local function isAsked() return dialogs.isOpen() or dialogs.isCoreAsking() end

-- The build menu is a part of the overlay, its choice is placed on the map, and the grid shows while a building is moved.
local function isBuilding()
    return manager():getModule(FACE):childByName("BuildingModule"):isVisible() or city():getBuildingBuildUI():isShown() or
        city():getMapLayer(GRID):isVisible()
end

function facts.idle()
    return atHome() and not isBuilding() and not manager():isHaveModuleShowOnMainFace() and not manager():isModuleShow(UNLOCKED) and
        not manager():isModuleShow(FIREPOWER)
end

-- Nothing comes any more of what the player has asked for: it was refused, or he has thought better.
function facts.answered()
    for _, request in ipairs(TAUGHT) do
        if wire.isUnderWay(request) then return false end
    end
    return not isAsked()
end

-- What has opened by itself would be in the way, and the base is not on the map.
function facts.calm()
    if isAsked() then return false end
    if facts.in_world() then
        manager():removeModule(WORLD)
        varn.ResponderManager.dispatchInLua(WORLD_CLOSED)
    end
    if atHome() and manager():isHaveModuleShowOnMainFace() then manager():removeNormalModules() end
    return atHome()
end

-- The camera goes back to where it stands after a login.
function facts.overview()
    city():moveToCenter()
    return true
end

function facts.radar_begun() return isBought(radar()) end
function facts.radar_in_hand() return radar() ~= nil and not isBought(radar()) end
function facts.radar_stands() return isBought(radar()) and radar():getData():getStatus() ~= UNDER_CONSTRUCTION end
function facts.yard_rests() return city():getBuildingByType(YARD, true) end
function facts.weapons_rest() return city():getBuildingByType(WEAPON_COMMAND, true) end
function facts.headquarters_raised() return city():getBuildingByConfId(HEADQUARTERS_1) == nil end
function facts.army_trains() return tonumber(yard().leftTime) > 0 end
function facts.army_stands() return #yard().actors > 0 and not facts.army_trains() end
function facts.won() return (varn.PlayerModel:Instance():getHuman().attackWinAmount or 0) > 0 end
function facts.in_world() return isShown(WORLD_FACE) and not isShown(BATTLE) and not manager():getModule(WORLD):getMap():isInAnyAni() end

function facts.battle()
    inGuidedBattle = isShown(BATTLE)
    return inGuidedBattle
end

function facts.gold_bubble()
    local mine = city():getBuildingByConfId(GOLD_MINE_1)
    return mine and shownIn(mine:getNodeByVarStr("m_ui_node"), "btn_collect")
end

function facts.place_ok() return atHome() and facts.answered() and shownIn(city():getBuildingBuildUI(), "btn_yes") end
function facts.headquarters() return atHome() and city():getBuildingByConfId(HEADQUARTERS_1) end
function facts.upgrade_button() return shownIn(manager():getBuildingInfoModule(), "btn_update") end
function facts.upgrade_now() return shownIn(shownIn(manager():getModule(UPGRADE), "node_BuildingUpgradeBtn"), "btn_yes") end
function facts.train_button() return shownIn(manager():getBuildingInfoModule(), "btn_add_army") end
function facts.first_soldier() return shownIn(manager():getModule(SOLDIERS), "btn_produce") end
function facts.list_closed() return not manager():getModule(SOLDIERS) end           -- it opens out of sight
function facts.world_button() return atHome() and shownIn(manager():getModule(FACE), "btn_attack") end
function facts.border_post()
    return facts.in_world() and shownIn(manager():getModule(WORLD):getMap():getCityUiById(BORDER_POST):getNode(), "btn_1")
end
function facts.finish_button() return shownIn(manager():getBuildingInfoModule(), "btn_finishnow") end
function facts.spending_ok() return shownIn(manager():getTipsPanelTradeModule(), "btn_yes") end
function facts.attack_button() return shownIn(manager():getModule(WORLD_FACE), "btn_attack") end
function facts.result_button() return shownIn(manager():getModule(RESULT), "btn_close") end
function facts.unlocked_ok() return shownIn(manager():getModule(UNLOCKED), "btn_yes") end
function facts.what_next_ok() return shownIn(manager():getModule(WHAT_NEXT), "btn_yes") end

local function lastOfAll(names)
    local fact
    for name in names:gmatch "[^+]+" do
        fact = assert(facts[name], name)()
        if not fact then return nil end
    end
    return fact
end

on("getGuideTarget", function(question)
    for names, deed, step in question.guideid:gmatch "([%a_+]+)([>=]?)(%d*)" do
        local fact = lastOfAll(names)
        if fact and deed == ">" then return guide():startGuide(tonumber(step)) end
        if fact and deed == "=" then return guide():endGuide(tonumber(step), false) end
        if fact then return fact end
    end
end)

local function leaveGuidedBattle() inGuidedBattle = false end

-- A battle does not wait for a player who lingers over its steps. Who has skipped them, or has left it before the server's
-- word, is done with them.
wire.on("SCBattleResult", function()
    if inGuidedBattle and isShown(BATTLE) then guide():startGuide(AWAITS_RESULT) end
    leaveGuidedBattle()
end)
wire.on("SCCharacterLoginResult", leaveGuidedBattle)
handovers.onEvent(CHAIN_OVER, leaveGuidedBattle)
