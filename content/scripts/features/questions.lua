-- A question of the core that comes without a title, or with the words of a button for one, gets the usual one.
local dialogs, modules = require "dialogs", require "modules"
local QUESTION, SPENDING, SECOND_QUESTION = 801, 804, 810

local function name(question, path, key)
    modules.onMade(question, function(dialog)
        -- It is filled after it has been shown.
        dialog:scheduleOnce(function()
            local title = varn.DisplayUtil.GetChildByName(dialog:getCSBNode(), path)
            if title:text() == "" or title:text() == dialogs.text("tips_complete") then title:setText(dialogs.text(key)) end
        end, 0, "title")
    end)
end

name(QUESTION, "txt_title", "tip_title")
name(SECOND_QUESTION, "txt_title", "tip_title")
name(SPENDING, "node_content.txt_title", "trade_title")
