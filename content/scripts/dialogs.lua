-- The scripts' own ways to speak to the player; of the core's dialogs only 805 and 808 can be filled from here.
--
--     dialogs.notice("no_idle_builder")                               -- a language key, and the values of its text
--     dialogs.ask { text = dialogs.text("key", 3), onYes = function() ... end }
--
-- A question may also have a title, yes and no (the buttons' words), onNo, resources = { { currency, amount } ... }, a
-- price in diamonds, which is checked before onYes, and other = { words, function } in place of the no button. In place of
-- text and price it may have offer, a function that answers both as they are now, and nothing when what it asks about has
-- ended: that takes the question along. One is open at a time: the next one answers it with no.
local press, show = require "press", varn.DisplayUtil
local QUESTION, CHARGE, DIAMOND = 899, 142, 2
local OF_CORE = { 800, 801, 802, 803, 804, 805, 806, 807, 808, 810 }
local SLOTS, SLOT_WIDTH, MIDDLE = 4, 120, 568

local dialogs = {}
local open                      -- { module, question }

function dialogs.text(key, ...)
    local text = varn.LangManager:Instance():getStr(key)
    return select("#", ...) > 0 and string.format(text, ...) or text
end

function dialogs.plainNotice(text) varn.ModuleManager:Instance():showNotice(text, { r = 255, g = 255, b = 255 }) end
function dialogs.notice(key, ...) dialogs.plainNotice(dialogs.text(key, ...)) end

-- A disconnect takes it away unanswered.
function dialogs.isOpen() return open ~= nil and varn.ModuleManager:Instance():isModuleShow(QUESTION) end

-- One of the core's dialogs is.
function dialogs.isCoreAsking()
    local manager = varn.ModuleManager:Instance()
    for _, type in ipairs(manager and OF_CORE or {}) do
        local dialog = manager:getModule(type)
        if dialog and dialog:isVisible() then return true end       -- a battle hides those that were there before it
    end
    return false
end

local function close()
    local was = dialogs.isOpen() and open
    open = nil
    if was then was.module:removeFromParent() end
    return was and was.question or {}
end

function dialogs.answerNo()
    local question = close()
    if question.onNo then question.onNo() end
end

function dialogs.offerCharge()
    dialogs.ask { text = dialogs.text "goto_charge", onYes = function() varn.ModuleManager:Instance():showModule(CHARGE) end }
end

function dialogs.hasDiamonds(price) return varn.PlayerModel:Instance():isCurrencyEnough(DIAMOND, price) end

local function answerYes()
    local question = close()
    if not question.price or dialogs.hasDiamonds(question.price) then return question.onYes and question.onYes() end
    if question.onNo then question.onNo() end
    dialogs.offerCharge()
end

local function showResources(root, resources)
    local count = math.min(#resources, SLOTS)
    for i = 1, SLOTS do
        local slot = show.GetChildByName(root, "node_res_" .. i)
        slot:setVisible(i <= count)
        if i <= count then
            slot:setPositionX(MIDDLE + (i - (count + 1) / 2) * SLOT_WIDTH)
            varn.MainCityModel:setupResIcon(slot, "img_res", resources[i].currency)
            show.SetTextString(slot, "txt_res", tostring(resources[i].amount))
        end
    end
end

function dialogs.follow(offer, dialog, fill, close)
    dialog:schedule(function()
        local text, price = offer()
        if text then fill(text, price) else close(dialog) end
    end, "stands")
end

function dialogs.ask(question)
    dialogs.answerNo()
    local module, root = varn.BaseUIModule:create(QUESTION), engine.LayoutLoader.load("csd/common/script_question.csb")
    module:addChild(root)
    module:doNormalPanelInit()
    local function fill(text, price)
        question.price = price
        show.SetTextString(root, question.resources and "txt_above" or "txt_tips", text)
        show.SetTextString(root, "btn_yes.price.txt", tostring(price or ""))
    end
    if question.offer then fill(question.offer()) else fill(question.text, question.price) end
    show.SetTextString(root, "txt_title", question.title or dialogs.text "tip_title")
    show.SetNodeVisible(root, "txt_above", question.resources ~= nil)
    show.SetTextString(root, "btn_no.txt", question.other and question.other[1] or question.no or dialogs.text "cancel")
    show.SetTextString(root, "btn_yes.txt", question.price and "" or question.yes or dialogs.text "ok")
    show.SetNodeVisible(root, "btn_yes.price", question.price ~= nil)
    showResources(root, question.resources or {})
    press(root, "btn_yes", answerYes)
    press(root, "btn_no", question.other and function() close().other[2]() end or dialogs.answerNo)
    press(root, "btn_close", dialogs.answerNo)
    module:onBack(dialogs.answerNo)
    varn.ModuleManager:Instance():addLogicModule(module, QUESTION, varn.LayerManager:Instance():getTopLayer())
    open = { module = module, question = question }
    if question.offer then dialogs.follow(question.offer, module, fill, close) end
end

return dialogs
