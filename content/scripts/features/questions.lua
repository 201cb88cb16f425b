-- A question of the core that comes without a title gets the usual one.
local dialogs, modules = require "dialogs", require "modules"
local QUESTION, SECOND_QUESTION = 801, 810

local function nameLater(dialog)
    -- It is filled after it has been shown.
    dialog:scheduleOnce(function()
        local title = varn.DisplayUtil.GetChildByName(dialog:getCSBNode(), "txt_title")
        if title:text() == "" then title:setText(dialogs.text "tip_title") end
    end, 0, "title")
end

modules.onMade(QUESTION, nameLater)
modules.onMade(SECOND_QUESTION, nameLater)
