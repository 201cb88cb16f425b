-- What the chat and the mail leave to the scripts.
local dialogs, modules, wire = require "dialogs", require "modules", require "wire"
local press, show = require "press", varn.DisplayUtil
local MAIL_WRITER, CHAT, LEAGUE_HELP, CHAT_SETTINGS = 117, 157, 182, 184
local CHAT_RECEIVED, HELP_TAB, LAST_BATTLE, ON_LAND = 1501, 5, 0, 1
local CHANNELS = { [1] = true, [2] = true, [8] = true }

local function manager() return varn.ModuleManager:Instance() end
local function contentOf(panel) return panel:getBgNode "node_content.node_content" end
local function blackList() return varn.BlackListModel:Instance() end

-- The core keeps a single line without a word.
wire.on("SCInformMsg", function(line)
    if CHANNELS[line.channel] and not blackList():isInBlackList(line.sendHumanId or 0) then
        varn.ResponderManager.dispatchInLua(CHAT_RECEIVED)
    end
end)

-- The first message after the player's record, and before any line.
wire.on("SCHumanGuide", function() blackList():init(false) end)

modules.make[LEAGUE_HELP] = function()
    local window = manager():showModule(CHAT)
    if window then window:showTab(HELP_TAB) end
end

-- ---- Mails. The writer has closed by the time of the answer.

local function confirm(answer)
    if answer.result then dialogs.notice "mail_tip_3" end
end
wire.on("SCSendLeagueMail", confirm)
wire.on("SCSendMail", function(answer)
    if not manager():isModuleShow(MAIL_WRITER) then confirm(answer) end
end)

-- ---- Sharing the last battle

local function sharer(toWorld, toLeague)
    return function()
        wire.send("CSShareBattleReport",
                  { battleId = LAST_BATTLE, comments = dialogs.text "chat_share_1", toWorld = toWorld, toLeague = toLeague, battleLand = ON_LAND })
    end
end

modules.onMade(CHAT, function(window)
    press(contentOf(window), "btn_share", function()
        dialogs.ask {
            title = dialogs.text "chat_share_title", text = dialogs.text "chat_share_ask",
            yes = dialogs.text "chat_channel_tab1", onYes = sharer(1, 0),
            other = { dialogs.text "chat_channel_tab2", sharer(0, 1) },
        }
    end)
end)

-- ---- Unblocking those whose lines are gone

modules.onMade(CHAT_SETTINGS, function(panel)
    local root, blocked = contentOf(panel), {}
    for _, item in pairs(blackList():getAll()) do table.insert(blocked, item:getId()) end
    show.SetNodeVisible(root, "btn_unblock", #blocked > 0)
    show.SetTextString(root, "btn_unblock.txt", dialogs.text("chat_unblock_all", #blocked))
    press(root, "btn_unblock", function()
        for _, id in ipairs(blocked) do blackList():remove(id) end
        show.SetNodeVisible(root, "btn_unblock", false)
        dialogs.notice "chat_unblocked_all"
    end)
end)
