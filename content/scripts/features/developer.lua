-- The way to the developers' panel, shown when the server says at the login that it obeys commands; and the panel's
-- buttons that grow a base, that give the account another commander, and that let attacks ask about the super weapon, which
-- the sample never uses up.
local on, dialogs, handovers, modules, wire = require "on", require "dialogs", require "handovers", require "modules", require "wire"
local press, show = require "press", varn.DisplayUtil
local FACE, DEVELOPER_PANEL, FACE_IS_IN = 4, 400, 980104
local PROFESSION, MADE = 1002, 1

local obeys, warns = false, false

on("superWeaponNeedCheck", function() return engine.String.create(tostring(warns)) end)

local function showButton()
    local face = varn.ModuleManager:Instance():getModule(FACE)
    if face then show.SetNodeVisible(face:getCSBNode(), "node_right_down.node_gm", obeys) end
end

wire.on("SCCharacterLoginResult", function() obeys = false end)
wire.on("SCPrompt", function(prompt)
    if prompt.type ~= DEVELOPER_PANEL then return end
    obeys = true
    showButton()
end)
handovers.onEvent(FACE_IS_IN, showButton)

modules.onMade(DEVELOPER_PANEL, function(panel)
    press(panel:getCSBNode(), "scroll.btn_grow", function()
        wire.send("CSDebugCommand", { content = "!grow" })
        panel:removeFromParent()
    end)
    press(panel:getCSBNode(), "scroll.btn_warn", function()
        warns = not warns
        dialogs.notice(warns and "gm_warns" or "gm_warns_not")
    end)
    press(panel:getCSBNode(), "scroll.btn_role", function()
        wire.send("CSCharacterCreate", { name = "Trial" .. varn.TimeUtil:getCurTime() % 1e7, profession = PROFESSION })
    end)
end)

-- At the login the core has asked for it, and goes on by itself.
wire.on("SCCharacterCreateResult", function(result)
    if not varn.ModuleManager:Instance():isModuleShow(DEVELOPER_PANEL) then return end
    dialogs.plainNotice(result.resultCode == MADE and dialogs.text "gm_role_made" or result.resultReason)
end)
