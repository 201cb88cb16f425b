-- Battles, scouted cities and replays wait in the core's store until the scripts let them in.
local on = require "on"
local BATTLE_INFO, FORTRESS_VIEW = 1361, 4313

on("socketMsg", function(id)
    local store = varn.MsgStoreManager:Instance()
    if id == BATTLE_INFO then store:doSCBattleInfo()
    elseif id == FORTRESS_VIEW then store:doSCViewFortress() end
end)

on("enterReport", function() varn.MsgStoreManager:Instance():doReportByteArray() end)
