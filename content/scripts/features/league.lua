-- The league window has its pages made and refreshed by the scripts. The ways to it, and to its table of rights.
local handovers, modules, press = require "handovers", require "modules", require "press"
local show = varn.DisplayUtil
local FACE, LEAGUE, FACE_IS_IN, RIGHTS_TAB = 4, 154, 980104, 4
local PAGES = {
    "GuildCreateTab", "GuildInfoTab", "GuildSearchTab", "GuildMsgTab", "GuildPromptlyDirectedInfoTab", "GuildPlayerSearchTab",
    "GuildInfoTabOther", "GuildEditTab",
}

local function offerRights(window, page)
    show.SetNodeVisible(page:getCSBNode(), "node_content.btn_rights", true)
    press(page:getCSBNode(), "node_content.btn_rights", function() window:showTab(RIGHTS_TAB) end)
end

modules.onMade(LEAGUE, function(window)
    for _, name in ipairs(PAGES) do
        local page
        window:setLuaFunction(name, function()
            page = varn[name]:create()
            if page and name == "GuildInfoTab" then offerRights(window, page) end
            return page
        end)
        window:setLuaFunction(name .. "_updateView", function()
            if page then page:updateView() end
        end)
    end
end)

-- The core marks the way to the league's battles. What it tells of is read in the window, so that mark has no picture.
handovers.onEvent(FACE_IS_IN, function()
    local manager = varn.ModuleManager:Instance()
    local face = manager:getModule(FACE):getCSBNode()
    local mark = show.GetChildByName(face, "node_right_down.node_guild_map.icon_notice")
    press(face, "node_left.node_btns.node_guild.btn_1", function() manager:showModule(LEAGUE) end)
    face:schedule(function() show.SetNodeVisible(face, "node_left.node_btns.node_guild.icon_notice", mark:isVisible()) end, "league mark")
end)
