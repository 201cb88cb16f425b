-- The missions: a list from which every kind of battle starts. The server keeps how far the player has come, and tells
-- it as barriers: a base under its number with the stars won there, the other kinds under theirs with their level.
local modules, wire, dialogs, press = require "modules", require "wire", require "dialogs", require "press"
local show, text = varn.DisplayUtil, dialogs.text

local MISSIONS = 190
local BASES, STARS = 10, 3
local MISSION_TARGET, CITY_BATTLE = 2, 1
local WAVES, BOSS, HARBOUR, LAST_BATTLE = 101, 102, 103, 104
local ROW_HEIGHT = 76

local challenges = {
    { barrier = WAVES, name = "waves", request = "CSDefenseEnterChallenge", fields = { state = 0 } },
    { barrier = BOSS, name = "boss", request = "CSEnterManualBossBattle" },
    { barrier = HARBOUR, name = "harbour", request = "CSSeaStartBattle" },
}

local panel, content            -- while it is shown

local function isOpen() return panel ~= nil and varn.ModuleManager:Instance():isModuleShow(MISSIONS) end

local function close()
    if isOpen() then panel:removeFromParent() end
    panel, content = nil, nil
end

local function onTap(node, path, request, fields) wire.onTap(show.GetChildByName(node, path), request, fields) end

local function addBase(list, number, stars, isReached)
    local row = engine.LayoutLoader.load("csd/missions/base.csb")
    row:setName("mission_" .. number)
    row:setPosition(0, (BASES - number) * ROW_HEIGHT)
    list:addChild(row)
    show.SetTextString(row, "txt_number", tostring(number))
    show.SetTextString(row, "txt_name", text("mission_name_" .. number))
    -- What the first victory has brought is not promised again.
    show.SetTextString(row, "txt_hint", text(stars == 0 and "mission_hint_" .. number or "mission_won"))
    for star = 1, STARS do show.SetNodeVisible(row, "star_" .. star .. ".won", star <= stars) end
    show.SetNodeVisible(row, "btn_attack", isReached)
    show.SetNodeVisible(row, "img_lock", not isReached)
    onTap(row, "btn_attack", "CSBattleInfo", { targetId = number, targetType = MISSION_TARGET, battleType = CITY_BATTLE })
end

-- The next base to take is in view, below the last one taken.
local function showBases(states, reached)
    local list = show.GetChildByName(content, "scroll")
    local view = list:contentSize()
    list:removeAllChildren()
    list:setInnerSize({ width = view.width, height = BASES * ROW_HEIGHT })
    for number = 1, BASES do addBase(list, number, states[number] or 0, number <= reached) end
    list:jumpToPercentVertical(math.min(100, 100 * math.max(0, reached - 3) * ROW_HEIGHT / (BASES * ROW_HEIGHT - view.height)))
end

wire.on("SCDefenseActivityInfo", function(progress)
    if not isOpen() then return end
    local states = {}
    for _, barrier in ipairs(progress.passedBarrierInfos) do states[barrier.id] = barrier.state end
    showBases(states, progress.currBarrier)
    for _, challenge in ipairs(challenges) do
        show.SetTextString(content, challenge.name .. ".txt_level", text("mission_level", states[challenge.barrier]))
    end
    show.SetNodeVisible(content, "btn_replay", states[LAST_BATTLE] == 1)
end)

-- A battle hides it, and it shows the news when it comes back.
wire.on("SCBattleResult", function()
    if isOpen() then wire.send("CSDefenseActivityInfo") end
end)

modules.make[MISSIONS] = function(type)
    local module, root = varn.BaseUIModule:create(type), engine.LayoutLoader.load("csd/missions/list.csb")
    panel, content = module, show.GetChildByName(root, "node_content")
    module:addChild(root)
    module:doNormalPanelInit()
    show.SetTextString(root, "node_bg.node_content.node_title.lab_title", text "missions_title")
    press(root, "node_bg.node_content.node_title.btn_close", close)
    for _, challenge in ipairs(challenges) do onTap(content, challenge.name .. ".btn_fight", challenge.request, challenge.fields) end
    onTap(content, "btn_replay", "CSGetLastBattleReportView", { humanId = varn.PlayerModel:Instance():getHuman().id })
    varn.ModuleManager:Instance():addLogicModule(module, type, varn.LayerManager:Instance():getPanelLayer())
    wire.send("CSDefenseActivityInfo")
    return module
end
