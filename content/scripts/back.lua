-- The back key answers the dialogs that are open. Without one it asks whether to quit.
local dialogs = require "dialogs"
local CLOSE_DIALOGS = 980702

return function(key, pressed)
    if not pressed or key ~= engine.Key.Back and key ~= engine.Key.Escape then return end
    local layers = varn.LayerManager:Instance()
    -- The tutorial would take the answer's touch, and may be pointing at the dialog.
    if layers and layers:getGuideLayer() and layers:getGuideLayer():childByName("guide") then return end
    if dialogs.isCoreAsking() then
        varn.ResponderManager.dispatchInLua(CLOSE_DIALOGS)
    elseif dialogs.isOpen() then
        dialogs.answerNo()
    elseif layers then
        layers:onBackCancle()       -- another question may have taken the last one's place unanswered
        layers:onBack()
    end
end
