-- Messages between the scripts and the game server, by their names:
--
--     wire.send("CSUpgradeBuilding", {id = building.id, mode = 0})
--     wire.on("SCCommonBuilding", function(message) ... end)
--
-- An answer hears every message of its name, after the core has taken it in.
local on, listeners, ids, protobuf = require "on", require "listeners", require "message_ids", require "protobuf"

local PACKAGE, DRAG_POINTS = "varn.msg.", 8
local wire, names = {}, {}
local listen, tell = listeners()

-- The schema is large and not needed before the first message.
local function learn()
    protobuf.register(G_bsReadFile("msgCpp.desc"))
    learn = function() end
end

function wire.send(name, message)
    learn()
    local body = protobuf.encode(PACKAGE .. name, message or {})
    varn.MsgManager:Instance():sendLuaMsg(assert(ids[name], name), #body, body)
end

-- Whether it is still to be answered; for that thing, or for any.
function wire.isUnderWay(name, thing) return varn.MsgManager:Instance():isUnderWay(ids[name], thing) end

-- A button that asks for something rests until that has been dealt with, so nothing is asked for twice. A drag is no tap.
function wire.onTap(button, name, message)
    button:onClick(function()
        if not varn.DisplayUtil.ClickCheck(button, DRAG_POINTS) then return end
        varn.AudioManager.playConfirmBtn()
        wire.send(name, message)
    end)
    button:restWhile(function() return wire.isUnderWay(name) end)
end

function wire.on(name, answer)
    local id = assert(ids[name], name)
    names[id] = name
    listen(id, answer)
end

on("socketMsg", function(id, body)
    if not names[id] then return false end
    learn()
    local message, fault = protobuf.decode(PACKAGE .. names[id], body)
    if not message then return print(names[id] .. ": " .. fault) end
    tell(id, message)
end)

return wire
