-- What the player's card and the VIP window leave to the scripts: logging out, another name, and the packs of points.
local dialogs, handovers, modules, press = require "dialogs", require "handovers", require "modules", require "press"
local CARD, VIP, VIP_POINTS, RENAMING, ACCOUNT_SWITCH = 110, 137, 138, 187, 980103
local RENAME_CARD = 30001

local function open(type) varn.ModuleManager:Instance():showModule(type) end
local function onClick(panel, path, deed) press(panel:getBgNode("node_content.node_content"), path, deed) end

handovers.onEvent(ACCOUNT_SWITCH, function()
    dialogs.ask {
        text = dialogs.text "playerinfo_log_out_question", yes = dialogs.text "playerinfo_log_out",
        onYes = function() varn.ModuleManager:cleanDatas() end,
    }
end)

modules.onMade(CARD, function(card)
    onClick(card, "txt_playername.btn_rename", function()
        if varn.ItemModel:Instance():getItemNumBySnId(RENAME_CARD) > 0 then open(RENAMING) else dialogs.notice "playerinfo_no_rename_card" end
    end)
end)

modules.onMade(VIP, function(window) onClick(window, "btn_points", function() open(VIP_POINTS) end) end)
