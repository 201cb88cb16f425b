-- The back key answers the dialogs that are open. Without one it asks whether to quit.
local dialogs = require "dialogs"
local CLOSE_DIALOGS = 980702
local DIALOGS = { 800, 801, 802, 803, 804, 805, 806, 807, 808, 810 }

local function dialogIsOpen()
    local manager = varn.ModuleManager:Instance()
    for _, type in ipairs(manager and DIALOGS or {}) do
        local dialog = manager:getModule(type)
        if dialog and dialog:isVisible() then return true end       -- a battle hides those that were there before it
    end
    return false
end

return function(key, pressed)
    if not pressed or key ~= engine.Key.Back and key ~= engine.Key.Escape then return end
    local layers = varn.LayerManager:Instance()
    -- The tutorial would take the answer's touch, and may be pointing at the dialog.
    if layers and layers:getGuideLayer() and layers:getGuideLayer():childByName("guide") then return end
    if dialogIsOpen() then
        varn.ResponderManager.dispatchInLua(CLOSE_DIALOGS)
    elseif dialogs.isOpen() then
        dialogs.answerNo()
    elseif layers then
        layers:onBackCancle()       -- another question may have taken the last one's place unanswered
        layers:onBack()
    end
end
