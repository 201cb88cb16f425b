-- The main screen's way to the league battle. Who has no league is shown the leagues.
local dialogs, handovers, modules, press, wire = require "dialogs", require "handovers", require "modules", require "press", require "wire"
local FACE, LEAGUE, BATTLE, NO_BATTLE, FACE_IS_IN = 4, 154, 171, 179, 980104

local function manager() return varn.ModuleManager:Instance() end

handovers.onEvent(FACE_IS_IN, function()
    local face, path = manager():getModule(FACE):getCSBNode(), "node_right_down.node_guild_map.btn_1"
    press(face, path, function()
        if tonumber(varn.PlayerModel:Instance():getHuman().unionId) > 0 then wire.send "CSEnterLeagueBattle"
        else manager():showModule(LEAGUE) end
    end)
    varn.DisplayUtil.GetChildByName(face, path):restWhile(function() return wire.isUnderWay "CSEnterLeagueBattle" end)
end)

-- It binds all members.
modules.make[NO_BATTLE] = function()
    dialogs.ask {
        title = dialogs.text "guild_battle_title", text = dialogs.text "guild_battle_ask",
        yes = dialogs.text "guild_battle_begin", onYes = function() wire.send "CSStartLeagueBattle" end,
    }
end

-- The local server sends it only when it is asked.
wire.on("SCLeagueBattle", function() manager():showModule(BATTLE) end)

-- Who watches a battle sees how it ends. Who has ended it gets the report unasked.
wire.on("SCLeagueBattleEnd", function()
    if not manager():isModuleShow(BATTLE) or wire.isUnderWay "CSLeagueBattleDirectAnnounced" then return end
    manager():removeModule(BATTLE)
    wire.send "CSEnterLeagueBattle"
end)
